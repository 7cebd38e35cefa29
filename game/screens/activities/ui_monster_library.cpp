/*
 * Shows the monsters of one tab in pages of cards and claims the kill rewards in one request.
 * Control runs downwards: SwitchTo loads the ids of a tab and rebuilds the page buttons, then
 * ShowPage cuts out one page of ids and fills the grid with cards. Each card reads its own state
 * from MonsterLibrarySystem in Refresh, so after a claim the cards are refreshed in place and the
 * grid is not rebuilt.
 */
#include "game/screens/activities/ui_monster_library.h"

#include "engine/base/text.h"
#include "game/meta/data/module.h"
#include "game/meta/data/stage_tables.h"
#include "game/meta/progression/monster_library_system.h"
#include "game/screens/city/city_modules.h"
#include "game/shell/battle_tables.h"
#include "game/ui/formats/ui_helper.h"
#include "game/ui/model/ui_text.h"
#include "game/ui/widgets/ui_btn_page.h"
#include "game/ui/widgets/ui_currency.h"
#include "game/ui/widgets/ui_monster_model.h"
#include "game/ui/widgets/ui_reward_panel.h"
#include "game/ui/widgets/ui_tab_bottom.h"
#include "game/ui/widgets/ui_tips.h"

#include <algorithm>

using namespace engine;

WINDOW(UIMonsterLibrary, "UI/Lobby/UIMonsterLibrary")
WINDOW(UIMonsterLibIcon, "UI/Comps/UIMonsterLibIcon")
CITY_WINDOW(MonsterLibrary, UIMonsterLibrary::Show)

// ---- one monster

std::shared_ptr<UIMonsterLibIcon> UIMonsterLibIcon::Create(Node parent, int monsterId) {
  return G::UIManager->ShowWidget<UIMonsterLibIcon>(parent, monsterId);
}

void UIMonsterLibIcon::OnAwake(int monsterId) {
  m_monsterId = monsterId;
  Refresh();
}

void UIMonsterLibIcon::Refresh() {
  const MonsterDeploy* monster = MonsterDeploy::GetDeploy(m_monsterId);
  const MonsterCardRewardDeploy* card = monster ? MonsterCardRewardDeploy::GetDeploy(monster->libType) : nullptr;
  // A monster without a row, or without a reward row for its libType, leaves the card as it is.
  if (!card) return;
  const int kills = MonsterLibrarySystem::GetMonsterKillCount(m_monsterId);
  const bool locked = !MonsterLibrarySystem::CheckMonsterCardUnlock(m_monsterId);
  // A claimed card shows its kill count; an unclaimed one shows the diamonds and the progress bar
  // instead.
  const bool claimed = MonsterLibrarySystem::HasGetReward(m_monsterId);
  findObject("Lock")->SetActive(locked);
  findObject("Kills")->SetActive(claimed);
  findText("Kills")->setText(formatText(G::R("已击杀:{0}"), UIHelper::doTransNumTo_K_M(kills)));
  findObject("Reward")->SetActive(!claimed);
  findText("Reward/Text")->setText(UIHelper::doTransNumTo_K_M(card->diamond));
  findSlider("Slider")->SetActive(!claimed);
  // The divisor is at least 1, so a needCount of 0 cannot divide by zero. The bar stops at full:
  // 75 kills of 50 give 1.5, cut to 1, while the text below still shows 75/50.
  findSlider("Slider")->set(
      std::min(static_cast<float>(kills) / static_cast<float>(std::max(card->needCount, 1)), 1.0f));
  findText("Slider/Mask/txt")
      ->setText(formatText("{0}/{1}", UIHelper::doTransNumTo_K_M(kills), UIHelper::doTransNumTo_K_M(card->needCount)));

  // The model is rebuilt just when the lock state changes. m_model is tested too, because m_locked
  // starts as false and would match an unlocked monster before its first model exists.
  if (m_model && locked == m_locked) return;
  m_locked = locked;
  m_model.destroy();
  m_model = UIMonsterModel::Create(m_monsterId, findRect("ModelSlot"));
  const Ref<UIMonsterModel> model = m_model.get<UIMonsterModel>();
  if (!model) return;
  model->HideShadow();
  if (locked) model->SetLock();
  else if (monster->libType == static_cast<int>(UIMonsterLibrary::ETab::Boss)) model->SetBoss();
}

// ---- the window

void UIMonsterLibrary::Show() { G::UIManager->ShowWindow<UIMonsterLibrary>(UILayer::view); }

void UIMonsterLibrary::Bind() {
  m_grid = findObject("Grid");
  m_tabNormal = bindWidget<UITabBottom>("Bottom/Tabs/Tab1");
  m_tabBoss = bindWidget<UITabBottom>("Bottom/Tabs/Tab2");
  findButton("Bottom/BtnBack")->clicks.add([this] { close(); });
  findButton("Bottom/Button_Claim")->clicks.add([this] { ClaimAll(); });
}

void UIMonsterLibrary::OnAwake() {
  m_tabNormal->Refresh(G::R("普通"), [this] { SwitchTo(ETab::Normal); });
  m_tabBoss->Refresh(G::R("Boss"), [this] { SwitchTo(ETab::Boss); });
  bindWidget<UICurrency>("Currency")->refresh({{int(EValueType::Diamond)}});
  SwitchTo(ETab::Normal);
  GameEventCenter::Add(GameEvent::RefreshRedTip, this, &UIMonsterLibrary::OnRefreshRedTip);
}

void UIMonsterLibrary::SwitchTo(ETab tab) {
  if (tab == m_curTab) return;
  m_curTab = tab;
  // Without this reset, ShowPage(0) would return early when page 0 was also open on the previous
  // tab, and the old cards would stay.
  m_curPage = -1;
  m_tabNormal->SetIsOn(tab == ETab::Normal);
  m_tabBoss->SetIsOn(tab == ETab::Boss);
  m_monsterIds = MonsterDeploy::GetMonsterIdByLibType(static_cast<int>(tab));
  for (const auto& page : m_pageItems) page->close();
  m_pageItems.clear();
  // Rounds up: 33 monsters give 48 / 16 = 3 pages, 32 give 47 / 16 = 2, and none give 0.
  const int pageCount = (static_cast<int>(m_monsterIds.size()) + PAGE_COUNT - 1) / PAGE_COUNT;
  for (int page = 0; page < pageCount; ++page)
    m_pageItems.push_back(UIBtnPage::Create(findRect("PagesGrid"), page, [this](int chosen) { ShowPage(chosen); }));
  RefreshRedDot();
  ShowPage(0);
}

void UIMonsterLibrary::ShowPage(int page) {
  if (page == m_curPage) return;
  m_curPage = page;
  for (std::size_t i = 0; i < m_pageItems.size(); ++i) m_pageItems[i]->SetSelect(static_cast<int>(i) == page);
  // Both ends are clamped to the list. With 33 monsters, page 2 starts at 32 and takes min(16, 1)
  // = 1 id; an empty tab gives an empty range for page 0.
  const auto pageBegin = m_monsterIds.begin() + std::min<std::ptrdiff_t>(page * PAGE_COUNT, std::ssize(m_monsterIds));
  const auto pageEnd = pageBegin + std::min<std::ptrdiff_t>(PAGE_COUNT, m_monsterIds.end() - pageBegin);
  m_cards.Fill(m_grid, std::vector<int>(pageBegin, pageEnd),
               [this](int id) { return UIMonsterLibIcon::Create(m_grid->node, id); },
               {.waitTime = 4, .animatedCount = PAGE_COUNT});
}

void UIMonsterLibrary::ClaimAll() {
  const RpcResult result = MonsterLibrarySystem::RpcGetAllMonsterCardReward();
  if (result.Ret != 1) return UITips::Show(G::R("没有奖励可以领取"));
  UIRewardPanel::Show(result.Rewards);
  for (const auto& card : m_cards.Entries<UIMonsterLibIcon>()) card->Refresh();
}

// ClaimAll does not call this; the dot follows a tab switch or a RefreshRedTip event for this
// module.
void UIMonsterLibrary::RefreshRedDot() {
  findObject("Bottom/Button_Claim/red")->SetActive(MonsterLibrarySystem::NeedRedTips());
}
void UIMonsterLibrary::OnRefreshRedTip(EModule module) {
  if (module == EModule::MonsterLibrary) RefreshRedDot();
}
