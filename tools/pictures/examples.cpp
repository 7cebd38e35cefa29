/*
 * Maps names to functions that each open one window with fixed sample content. A caller looks up a
 * name and calls its function; nothing opens while the map is built.
 */
#include "tools/pictures/examples.h"

#include "game/shell/g.h"
#include "game/ui/model/ui_touch_manager.h"
#include "game/ui/widgets/ui_dialog.h"
#include "game/ui/widgets/ui_floating_tips.h"
#include "game/ui/widgets/ui_gallery.h"
#include "game/ui/widgets/ui_reward_panel.h"
#include "game/ui/widgets/ui_tips.h"

namespace pictures {

// The map is built on the first call and then shared, but the touch position is set again on each
// call.
const std::map<std::string, std::function<void()>>& examples() {
  UITouchManager::StartTouchPos = {540, 1000}; // bubbles open above it
  // The lambdas capture nothing, so G::R runs at each opening, not when the map is built.
  static const std::map<std::string, std::function<void()>> all{
      {"UIGallery", [] { UIGallery::Toggle(); }},
      {"UIGallery 2", [] { UIGallery::Toggle(1); }},
      {"UIGallery 3", [] { UIGallery::Toggle(2); }},
      {"UIDialog", [] { UIDialog::Show(G::R("是否继续进行未结束的战斗?")); }},
      {"UIDialogCost", [] { UIDialogCost::Show(4, 300, G::R("消耗钻石提升到下一等级?")); }},
      {"UITips", [] { UITips::Show(G::R("体力不足"), 9); }},
      {"UITips long",
       [] {
         UITips::Show(G::R("当等级达到{0}后,每获得{1}点经验就可以开启一次宝箱, 有几率获得英雄卡片, 枪械图纸以及芯片"),
                      9, true);
       }},
      {"UIFloatingTips", [] { UIFloatingTips::Show(G::R("熬夜攒下来的本事。")); }},
      {"UIFloatingTipsRewards",
       [] {
         UIFloatingTipsRewards::Show({{0, 2, 500}, {0, 4, 10}, {0, 10, 3}});
       }},
      {"UIRewardPanel short",
       [] {
         UIRewardPanel::Show({{1, 2, 1200}, {2, 4, 30}});
       }},
      {"UIRewardPanel",
       [] {
         // Five rewards, against two in the short example, to show a fuller panel.
         UIRewardPanel::Show({{1, 2, 1200}, {2, 4, 30}, {3, 10, 8}, {4, 5, 1}, {5, 6, 2}});
       }},
  };
  return all;
}

} // namespace pictures
