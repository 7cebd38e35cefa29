/*
 * Lets the player pick a gun and hands the choice to a waiting coroutine. Show creates the
 * completion source, gives a copy to the window and returns its task; Confirm completes it with
 * the selected id. Tapping an icon only moves the selection, so nothing is final before Confirm.
 */
#include "game/screens/city/ui_change_gun.h"

#include "game/meta/progression/endless_system.h"
#include "game/meta/progression/gun_system.h"
#include "game/screens/city/ui_gun_icon.h"
#include "game/screens/city/ui_gun_info.h"
#include "game/shell/g.h"
#include "game/ui/model/ui_manager.h"
#include "game/ui/model/ui_text.h"
#include "game/ui/widgets/ui_tips.h"

#include <algorithm>

using namespace engine;

WINDOW(UIChangeGun, "UI/Lobby/UIChangeGun")

Task<int> UIChangeGun::Show(int defaultId, bool beforeBattle, bool fromEndless) {
  const CompletionSource<int> answer;
  G::UIManager->ShowWindow<UIChangeGun>(UILayer::viewTop, defaultId, beforeBattle, fromEndless, answer);
  return answer.task();
}

void UIChangeGun::Bind() {
  PopupWindow::Bind();
  findButton("Bg/BtnInfo")->clicks.add([this] { UIGunInfo::Show(m_curSelectId); });
  findButton("Bg/BtnOk")->clicks.add([this] { Confirm(); });
}

void UIChangeGun::OnAwake(int defaultId, bool beforeBattle, bool fromEndless, const CompletionSource<int>& answer) {
  m_answer = answer;
  findText("Bg/Top/Text_Title")->setText(beforeBattle ? G::R("选择枪械") : G::R("更换枪械"));
  findButton("Bg/BtnOk")->setText(G::R("确定"));
  m_fromEndless = fromEndless;
  const Ref<UIElement> content = findObject("Bg/ScrollView/Viewport/Content");
  std::vector<int> guns;
  for (const auto& gun : GunSystem::GetAllActiveGuns()) guns.push_back(gun->itemId);
  const auto firstFree = std::ranges::find_if(guns, [this](int gun) { return !IsTaken(gun); });
  // Starts on a gun that can be confirmed: if 11 is the default but taken, and 12 is free, 12 is
  // selected. If all are taken, the default stays and Confirm refuses it.
  m_curSelectId = IsTaken(defaultId) && firstFree != guns.end() ? *firstFree : defaultId;
  m_list.Fill(content, guns, [=, this](int id) {
    const auto icon = UIGunIcon::Create(
        content->node, id, [this](int tapped) { DoSelect(tapped); }, fromEndless);
    if (icon) icon->SetSelected(id == m_curSelectId);
    return icon;
  });
}

bool UIChangeGun::IsTaken(int gunItemId) const { return m_fromEndless && EndlessSystem::GetGunOwner(gunItemId) > 0; }

void UIChangeGun::DoSelect(int gunItemId) {
  m_curSelectId = gunItemId;
  // Goes through all icons, so the former selection is cleared without being remembered.
  for (const auto& icon : m_list.Entries<UIGunIcon>()) icon->SetSelected(icon->GunItemId == gunItemId);
}

void UIChangeGun::Confirm() {
  // Checked here and not in DoSelect, so a taken gun can still be selected and viewed with
  // BtnInfo.
  if (IsTaken(m_curSelectId)) return UITips::Show(G::R("该枪械已被其他英雄使用"));
  // Closed first, so the waiting code continues with this window out of the way. m_answer is still
  // used afterwards, so the object must survive close().
  close();
  m_answer.set(m_curSelectId);
}
