// Result of a battle: shows the rewards, then buttons to double them, to leave or to continue.
#pragma once

#include "game/meta/data/item_struct.h"
#include "game/ui/model/list_fill.h"

#include <vector>

enum class EChallengeType : int;
enum class UIMissionEndRet : int;
struct SceneFight;

struct UIMissionEnd : UIObject {
  static Task<UIMissionEndRet> Show(bool isWin, EChallengeType type, const std::shared_ptr<SceneFight>& fight,
                                    const std::vector<ItemStruct>& rewards);

  void Bind() override;
  void OnAwake(bool isWin, EChallengeType type, const std::shared_ptr<SceneFight>& fight,
               const std::vector<ItemStruct>& rewards, const CompletionSource<UIMissionEndRet>& result);
  void OnDispose() override;

private:
  Task<> ShowRewards(std::vector<ItemStruct> rewards);
  Task<> DoubleReward();
  Task<> ContinueEndless();

  bool m_isWin = false;
  EChallengeType m_type{};
  bool m_clickAd = false;         // rewards were doubled for an ad
  bool m_endlessContinue = false; // the next stage of the endless mode has begun
  CompletionSource<UIMissionEndRet> m_result;
  ListFill m_rewardIcons;
  Ref<UIElement> m_rewardGrid;
  // m_btnAttr shows the hero's attributes. m_btnMidSave leaves the endless mode and keeps the progress.
  Ref<UIButton> m_btnAdDouble, m_btnBack, m_btnAttr, m_btnMidSave, m_btnContinue;
};
