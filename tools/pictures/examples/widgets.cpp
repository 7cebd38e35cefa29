// Examples of windows that all areas of the game use.
#include "tools/pictures/examples/examples.h"

#include "game/shell/g.h"
#include "game/ui/widgets/ui_dialog.h"
#include "game/ui/widgets/ui_floating_tips.h"
#include "game/ui/widgets/ui_gallery.h"
#include "game/ui/widgets/ui_reward_panel.h"
#include "game/ui/widgets/ui_tips.h"

EXAMPLE("UIGallery", [] { UIGallery::Toggle(); })
EXAMPLE("UIGallery 2", [] { UIGallery::Toggle(1); })
EXAMPLE("UIGallery 3", [] { UIGallery::Toggle(2); })
EXAMPLE("UIDialog", [] { UIDialog::Choose(G::R("是否继续进行未结束的战斗?")); })
EXAMPLE("UIDialog, leaving a fight", [] { UIDialog::Show(G::R("退出会失去当前进度和奖励, 是否继续?")); })
EXAMPLE("UIDialogCost", [] { UIDialogCost::Show(4, 300, G::R("消耗钻石提升到下一等级?")); })
EXAMPLE("UITips", [] { UITips::Show(G::R("体力不足"), 9); })
EXAMPLE("UITips long", [] {
  // The text is long enough to test wrapping. Only this example passes true as the third argument.
  UITips::Show(G::R("当等级达到{0}后,每获得{1}点经验就可以开启一次宝箱, 有几率获得英雄卡片, 枪械图纸以及芯片"), 9,
               true);
})
EXAMPLE("UIFloatingTips", [] { UIFloatingTips::Show(G::R("熬夜攒下来的本事。")); })
EXAMPLE("UIFloatingTipsRewards", [] { UIFloatingTipsRewards::Show({{0, 2, 500}, {0, 4, 10}, {0, 10, 3}}); })
EXAMPLE("UIRewardPanel short", [] { UIRewardPanel::Show({{1, 2, 1200}, {2, 4, 30}}); })
EXAMPLE("UIRewardPanel new", [] {
  // Seven entries, against two in the short example, show how the panel arranges more of them. The
  // first numbers count up from 1.
  UIRewardPanel::Show({{1, 102, 1}, {2, 133, 1}, {3, 713, 1}, {4, 735, 1}, {5, 744, 1}, {6, 743, 1}, {7, 733, 1}});
})
EXAMPLE("UIRewardPanel chips", [] {
  // All six entries share 23 as their second number and differ in the fourth, which the other
  // lists leave out.
  UIRewardPanel::Show({{1, 23, 1, 41}, {2, 23, 1, 42}, {3, 23, 1, 43}, {4, 23, 1, 44}, {5, 23, 1, 23}, {6, 23, 1, 24}});
})
EXAMPLE("UIRewardPanel", [] { UIRewardPanel::Show({{1, 2, 1200}, {2, 4, 30}, {3, 10, 8}, {4, 5, 1}, {5, 6, 2}}); })
