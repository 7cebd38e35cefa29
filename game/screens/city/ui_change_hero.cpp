/*
 * Lets the player pick a hero and hands the choice to a waiting coroutine. Show packs the display
 * options into flags, passes a copy of the completion source to the window and returns its task.
 * DoSelect moves the selection, and BtnOk completes the task with it.
 */
#include "game/screens/city/ui_change_hero.h"

#include "game/meta/progression/hero_system.h"
#include "game/screens/city/ui_hero_icon.h"
#include "game/screens/city/ui_hero_info.h"
#include "game/shell/g.h"
#include "game/ui/model/ui_manager.h"
#include "game/ui/model/ui_text.h"

using namespace engine;

WINDOW(UIChangeHero, "UI/Lobby/UIChangeHero")

Task<int> UIChangeHero::Show(int defaultId, bool beforeBattle, bool fromExpedition, bool fromEndless) {
  // The flags are independent bits, so both can be set; 0 gives plain icons.
  const int iconFlags = (fromExpedition ? UIHeroIcon::Weak : 0) | (fromEndless ? UIHeroIcon::Endless : 0);
  const CompletionSource<int> answer;
  G::UIManager->ShowWindow<UIChangeHero>(UILayer::viewTop, defaultId, beforeBattle, iconFlags, answer);
  return answer.task();
}

void UIChangeHero::Bind() {
  PopupWindow::Bind();
  findButton("Bg/BtnInfo")->clicks.add([this] { UIHeroInfo::Show(m_curSelectId); });
  findButton("Bg/BtnOk")->clicks.add([this] {
    // No hero is refused here, since the flags affect only the icons. The window closes before the
    // answer is set, so the waiting code finds it closed.
    close();
    m_answer.set(m_curSelectId);
  });
}

void UIChangeHero::OnAwake(int defaultId, bool beforeBattle, int iconFlags, const CompletionSource<int>& answer) {
  m_answer = answer;
  findText("Bg/Top/Text_Title")->setText(beforeBattle ? G::R("选择出战英雄") : G::R("更换英雄"));
  findButton("Bg/BtnOk")->setText(G::R("确定"));
  // Taken over unchecked: if the id is not among the active heroes, no icon is marked, yet BtnOk
  // would still return it.
  m_curSelectId = defaultId;
  const Ref<UIElement> content = findObject("Bg/ScrollView/Viewport/Content");
  std::vector<int> heroes;
  for (const auto& hero : HeroSystem::GetAllActiveHeroes()) heroes.push_back(hero->itemId);
  m_list.Fill(content, heroes, [=, this](int id) {
    const auto icon = UIHeroIcon::Create(
        content->node, id, [this](int tapped) { DoSelect(tapped); }, iconFlags);
    // Create may return null, which is passed on to the list as it is.
    if (icon) icon->SetSelected(id == m_curSelectId);
    return icon;
  });
}

void UIChangeHero::DoSelect(int heroItemId) {
  m_curSelectId = heroItemId;
  for (const auto& icon : m_list.Entries<UIHeroIcon>()) icon->SetSelected(icon->ItemId == heroItemId);
}
