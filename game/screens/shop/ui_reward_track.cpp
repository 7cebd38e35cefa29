/*
 * Implements the parts that reward tracks share, while derived classes supply cells, progress,
 * offers and claims through virtual methods. A derived window calls Init once its own widgets are
 * found, then Fill to create the rows. Afterwards state is never stored here: the Refresh methods
 * ask the derived class again. RefreshButtons covers the buttons around the track, Refresh a
 * single level, and RefreshAll both.
 */
#include "game/screens/shop/ui_reward_track.h"

#include "engine/base/text.h"
#include "game/meta/data/items_tables.h"
#include "game/shell/dbg.h"
#include "game/shell/g.h"
#include "game/shell/ui_sound.h"
#include "game/ui/model/ui_text.h"
#include "game/ui/motion/tween_helper.h"
#include "game/ui/widgets/ui_currency.h"
#include "game/ui/widgets/ui_reward_icon.h"
#include "game/ui/widgets/ui_reward_panel.h"
#include "game/ui/widgets/ui_tips.h"

using namespace engine;

namespace {

constexpr int kColumns = 3;
constexpr float kIconSize = 136, kGrowTime = 0.4f;

} // namespace

// ---- one level

void UIRewardTrackItem::Bind() {
  m_txtLevel = findText("LevelBg/Text_Num");
  m_slider = findSlider("Slider");
  m_rewardGrid = findObject("RewardGrid");
}

void UIRewardTrackItem::OnAwake(int level) {
  Id = level;
  m_txtLevel->setText(toText(level));
  // Creates the icons in column order, because Refresh uses the column number as the index into
  // m_rewardItems. They have to exist before it is called.
  for (int column = 0; column < kColumns; ++column) {
    const Cell cell = GetCell(column);
    const auto icon = UIRewardIcon::Create(m_rewardGrid->node, cell.reward);
    icon->root->node.setSize({kIconSize, kIconSize});
    if (cell.rarity > 0) icon->SetRarity(cell.rarity);
    m_rewardItems.push_back(icon);
  }
  Refresh();
  // Refresh has already set the final value, which becomes the target of the animation. For a
  // target of 0.6, a progress of 0.5 sets the slider to 0.3.
  const auto grow = [slider = m_slider, to = m_slider->value](float progress) { slider->set(to * progress); };
  if (m_slider->value > 0) play(m_slider->node, {{.seconds = kGrowTime, .step = grow}});
}

void UIRewardTrackItem::Refresh() {
  const float progress = GetProgress();
  // The last level returns exactly kNoNextItem, so comparing floats is reliable here. It has no
  // next level to lead to, and its slider is hidden.
  m_slider->SetActive(progress != kNoNextItem);
  m_slider->set(progress);
  for (int column = 0; column < kColumns; ++column) {
    const Cell cell = GetCell(column);
    const auto& icon = m_rewardItems[column];
    icon->SetRed(cell.canGet);
    icon->SetLock(!cell.isUnlocked);
    icon->SetGet(cell.hasGet);
    // Without a claimable reward an empty handler is set, so the claim handler is gone after a
    // successful claim.
    icon->SetOnClick(cell.canGet ? Handler<>([this, column] { OnClick(column); }) : Handler<>());
  }
}

void UIRewardTrackItem::OnClick(int column) {
  const RpcResult result = Claim(column);
  if (result.Ret != 1)
    return Dbg::LogError(formatText("{0}: claiming the reward failed, ret:{1} (expected 1)", name, result.Ret));
  UIRewardPanel::Show(result.Rewards);
  Refresh();
}

// ---- the window

void UIRewardTrack::Bind() {
  m_columns = {Column{findButton("Mid/BtnFund1"), findObject("Mid/Bg/C/Title")},
               Column{findButton("Mid/BtnFund2"), findObject("Mid/Bg/D/Title")}};
  m_grid = findObject("Mid/ScrollView/Viewport/Content");
  m_red = findObject("Bottom/BtnClaim/RedPoint");
  m_currency = bindWidget<UICurrency>("Currency");
  findButton("Bottom/BtnBack")->clicks.add([this] { close(); });
  findButton("Bottom/BtnClaim")->clicks.add([this] {
    const RpcResult result = ClaimAll();
    // Any result other than 1 is shown as having nothing to claim.
    if (result.Ret != 1) return UITips::Show(G::R("没有奖励可以领取"));
    UIRewardPanel::Show(result.Rewards);
    RefreshAll();
  });
  // m_columns holds just the paid columns, so index 0 stands for column 1 and index 1 for column
  // 2.
  for (int i = 0; i < 2; ++i) m_columns[i].button->clicks.add([this, i] { OnClickOffer(i + 1); });
}

void UIRewardTrack::Init(EModule module, std::string_view desc) {
  m_module = module;
  const ItemsDeploy* item = ItemsDeploy::GetDeploy(static_cast<int>(module));
  findText("Top2/Title")->setText(item ? item->GetName() : "");
  findText("Top2/Desc")->setText(desc);
  findText("Mid/Bg/A/Title/Txt")->setText(G::R("等级"));
  findText("Mid/Bg/B/Title/Txt")->setText(G::R("免费"));
  findButton("Bottom/BtnClaim")->setText(G::R("一键领取"));
  for (const char* column : {"Mid/Bg/C/Title/Txt", "Mid/Bg/D/Title/Txt"}) findText(column)->setText(G::R("已激活"));
  m_currency->refresh({{static_cast<int>(EValueType::Diamond)}});
  // Calls the override of the derived class, so the members it uses must be set before Init.
  RefreshButtons();
  GameEventCenter::Add(GameEvent::RefreshRedTip, this, &UIRewardTrack::OnRefreshRedTip);
  UISound::Play(EUISound::OpenView);
}

void UIRewardTrack::OnRefreshRedTip(EModule module) {
  // The event is sent for other modules too, and those don't concern this track.
  if (module == m_module) RefreshButtons();
}

void UIRewardTrack::RefreshButtons() {
  m_red->SetActive(NeedRedTips());
  for (int i = 0; i < 2; ++i) {
    const Offer offer = GetOffer(i + 1);
    // The title and the buy button take turns: an unlocked column shows its title, a locked one
    // the button with the price.
    m_columns[i].title->SetActive(offer.isUnlocked);
    m_columns[i].button->SetActive(!offer.isUnlocked);
    if (!offer.isUnlocked) m_columns[i].button->setText(offer.price);
  }
}

void UIRewardTrack::RefreshAll() {
  RefreshButtons();
  for (const auto& row : m_rows.Entries<UIRewardTrackItem>()) row->Refresh();
}
