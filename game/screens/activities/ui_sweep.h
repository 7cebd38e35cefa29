// A broom instead of a fight: a mission that is passed pays at once.
#pragma once

enum class EDifficult : int;

struct UISweep {
  static void Show(int missionItemId, EDifficult difficult);
};
