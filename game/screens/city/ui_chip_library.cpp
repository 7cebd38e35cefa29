/*
 * Shows the catalog of chip effects with tabs that filter it by rarity. Bind collects the tabs,
 * OnAwake labels them and gives each a handler, and RefreshList does the filtering, sorting and
 * filling. The index of a tab is also the rarity it stands for, with 0 for all, so the order of
 * the tabs in the layout matters.
 */
#include "game/screens/city/ui_chip_library.h"

#include "engine/base/text.h"
#include "game/meta/data/powerup_tables.h"
#include "game/meta/progression/chip_system.h"
#include "game/shell/g.h"
#include "game/shell/ui_sound.h"
#include "game/ui/formats/ui_color_helper.h"
#include "game/ui/model/ui_manager.h"
#include "game/ui/model/ui_text.h"
#include "game/ui/widgets/ui_chip_icon.h"
#include "game/ui/widgets/ui_tab_day.h"

#include <algorithm>
#include <tuple>

using namespace engine;

WINDOW(UIChipLibrary, "UI/Lobby/UIChipLibrary")

namespace {
constexpr int kTabs = 6; // "all" and five rarities
}

void UIChipLibrary::Show() { G::UIManager->ShowWindow<UIChipLibrary>(UILayer::view); }

void UIChipLibrary::Bind() {
  m_grid = findObject("Scroll View/Viewport/Grid");
  findButton("Bottom/BtnBack")->clicks.add([this] { close(); });
  for (int i = 0; i < kTabs; ++i) m_tabs.push_back(bindWidget<UITabDay>(formatText("Tabs/Tab{0}", i)));
}

void UIChipLibrary::OnAwake() {
  // Counts the rows of the table, whether the player has activated them or not.
  const int all = ChipListDeploy::GetTable().Count();
  findText("Top/Title")->setText(G::R("芯片图鉴"));
  findText("TotalBg/Total")->setText(formatText(G::R("已激活: {0}/{1}"), ChipSystem::GetActiveLibCount(), all));
  for (int i = 0; i < kTabs; ++i)
    m_tabs[static_cast<std::size_t>(i)]->Refresh(i == 0 ? G::R("全部") : UIColorHelper::GetRarityName(i),
                                                 [this, i] { RefreshList(i); });
  // RefreshList ignores the rarity already shown, so m_rarity must start with something other than
  // 0 for this call to fill the list.
  RefreshList(0);
  UISound::Play(EUISound::OpenView);
}

void UIChipLibrary::RefreshList(int rarity) {
  // Tapping the selected tab again doesn't rebuild the list.
  if (rarity == m_rarity) return;
  m_rarity = rarity;
  for (int i = 0; i < kTabs; ++i) m_tabs[static_cast<std::size_t>(i)]->SetSelected(i == rarity);
  // Each row of ChipListDeploy describes one effect that a chip can have.
  std::vector<const ChipListDeploy*> effects = ChipListDeploy::GetDeployList(rarity);
  // The negated rarity puts the highest first, and ids break ties: rarity 3 with id 8, rarity 5
  // with id 2 and rarity 3 with id 4 come out as 2, 4, 8.
  std::ranges::sort(effects, {}, [](const ChipListDeploy* effect) { return std::tuple(-effect->Rarity, effect->id); });
  m_list.Fill(m_grid, effects,
              [this](const ChipListDeploy* effect) { return UIChipIcon::CreateLib(m_grid->node, effect->id); },
              {.waitTime = 10, .animatedCount = 25});
}
