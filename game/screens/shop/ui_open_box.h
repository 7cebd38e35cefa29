// Plays the opening of a box, then lists its contents in a reward panel.
#pragma once

#include "game/meta/data/item_struct.h"
#include "game/ui/model/ui_object.h"

#include <string>
#include <vector>

struct UIOpenBox : UIObject {
  // `templateUrl` is the template of the opening effect.
  static void Show(const std::vector<ItemStruct>& rewards, const std::string& templateUrl);

  void Bind() override;
  void OnAwake(const std::vector<ItemStruct>& rewards, const std::string& templateUrl);
  void OnDispose() override;

private:
  Task<> Play();
  void StopLoop(); // stops the looping sound
  void Finish();

  std::vector<ItemStruct> m_rewards;
  double m_openedAt = 0;
  bool m_soundLooping = false, m_finished = false;
};
