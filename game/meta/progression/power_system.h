// The player's stamina, which comes back with time.
#pragma once

struct PowerSystem {
  static void OnUpdate(float dt);
  static void RefreshPower(); // gives what has come back since the last time
  static int GetMaxPower();

private:
  static void TryRefreshDailyBuy();
  static inline float _deltaTime = 0;
};
