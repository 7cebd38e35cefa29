/*
 * Shows a skill icon with a counter that starts at 1. Create opens the widget under a parent node
 * and OnAwake fills it; after that, AddCount changes CurCount and rewrites the label from it.
 */
#include "game/screens/battle/ui_mission_skill_status.h"

#include "engine/base/text.h"
#include "game/shell/g.h"
#include "game/ui/model/ui_image.h"
#include "game/ui/model/ui_manager.h"
#include "game/ui/model/ui_text.h"

WINDOW(UIMissionSkillStatus, "UI/Battle/SkillStatus")

std::shared_ptr<UIMissionSkillStatus> UIMissionSkillStatus::Create(Node parent, int skillId, std::string_view icon) {
  return G::UIManager->ShowWidget<UIMissionSkillStatus>(parent, skillId, icon);
}

void UIMissionSkillStatus::Bind() {
  m_icon = findImage("Icon");
  m_txt = findText("txt");
}

void UIMissionSkillStatus::OnAwake(int skillId, std::string_view icon) {
  SkillId = skillId;
  m_icon->SetSprite(icon);
  // Adding 0 keeps CurCount at 1 and just writes the label, so a new icon reads "X1".
  AddCount(0);
}

void UIMissionSkillStatus::AddCount(int ct) {
  CurCount += ct;
  SetText("X" + engine::toText(CurCount));
}
void UIMissionSkillStatus::SetText(std::string_view txt) { m_txt->setText(txt); }
