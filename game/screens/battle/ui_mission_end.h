// The end of a night: what was won, and the ways on.
#pragma once

#include "game/meta/data/item_struct.h"
#include "game/ui/model/ui_object.h"

#include <vector>

enum class EChallengeType : int;
enum class UIMissionEndRet : int;
struct SceneFight;

struct UIMissionEnd : UIObject {
  static Task<UIMissionEndRet> Show(bool isWin, EChallengeType type, const std::shared_ptr<SceneFight>& fight,
                                    const std::vector<ItemStruct>& rewards);

  void Bind() override;
};
