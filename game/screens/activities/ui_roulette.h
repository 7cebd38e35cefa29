// Wheel of fortune: one spin for each ad, and a box after enough spins on a day.
#pragma once

#include "game/meta/data/player_data.h"
#include "game/ui/model/ui_object.h"

#include <array>

struct IconHintAni;

struct UIRoulette : UIObject {
  static void Show();

  void Bind() override;
  void OnAwake();
  void OnUpdate(float deltaTime) override;

private:
  struct SlotInfo {
    Node node;
    std::shared_ptr<RouletteCache> Cache; // the prize in this slot
    std::shared_ptr<UIObject> icon;
  };
  void Refresh();      // updates the spin button and the number of spins left
  void RefreshItems(); // places the prizes on the wheel at random
  void RefreshIfPrizesChanged();
  void RefreshBox();
  void OnClickBox();
  Task<> Spin();
  // Turns the wheel until `slot` is at the top.
  Task<> SpinCoroutine(int slot);

  std::array<SlotInfo, 8> m_rewardSlots;
  Records<RouletteCache> m_prizes; // prizes currently on the wheel
  float m_updateTimer = 0;
  bool m_busy = false;
  Node m_wheel;
  Ref<UIButton> m_btnSpin, m_btnBack;
  Ref<IconHintAni> m_boxHint;
};
