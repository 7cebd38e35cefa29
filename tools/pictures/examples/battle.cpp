// What lies over a battle.
#include "game/screens/battle/ui_floating_skill_tips.h"
#include "game/screens/battle/ui_floating_skill_tree.h"
#include "tools/pictures/examples/examples.h"

EXAMPLE("UIFloatingSkillTips", [] { UIFloatingSkillTips::Show(2213); })
EXAMPLE("UIFloatingSkillTree", [] { UIFloatingSkillTree::Show(21); })
