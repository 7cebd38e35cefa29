/*
 * Presents a new hero or gun, or a hero's new star if `star` is above 0. Show queues the window
 * and finishes only when `closed` is set, so callers can wait for the player. OnAwake fills the
 * common parts and leaves the rest to ShowNew or ShowStar. PlayEntrance must come last, because it
 * animates only the sections that these have left active.
 */
#include "game/screens/city/ui_reward_hero_gun.h"

#include "engine/base/text.h"
#include "game/meta/data/hero_tables.h"
#include "game/meta/data/items_tables.h"
#include "game/meta/progression/hero_system.h"
#include "game/screens/city/gun_stats.h"
#include "game/screens/city/ui_hero_skill_icon.h"
#include "game/screens/city/ui_hero_star_label.h"
#include "game/shell/battle_tables.h"
#include "game/shell/g.h"
#include "game/shell/hook.h"
#include "game/shell/ui_sound.h"
#include "game/ui/formats/ui_helper.h"
#include "game/ui/model/ui_image.h"
#include "game/ui/model/ui_manager.h"
#include "game/ui/model/ui_screens.h"
#include "game/ui/model/ui_text.h"
#include "game/ui/motion/tween_helper.h"
#include "game/ui/motion/ui_ani_helper.h"
#include "game/ui/widgets/ui_star.h"

using namespace engine;

WINDOW(UIRewardHeroGun, "UI/Lobby/UIRewardHeroGun")

HOOK(UIScreens::RewardHeroGun, UIRewardHeroGun::Show)

Task<> UIRewardHeroGun::Show(int itemId, bool isFirst, int star) {
  const CompletionSource<> closed;
  G::UIManager->AddToQueue(
      [=]() -> Task<> {
        // If no window opens, the signal is set here; otherwise the queue entry and the caller
        // would wait for a window that never comes.
        if (!G::UIManager->ShowWindow<UIRewardHeroGun>(UILayer::viewTop, itemId, star, closed)) closed.set();
        co_await closed;
      },
      isFirst);
  co_await closed;
}

void UIRewardHeroGun::Bind() {
  findButton("BtnOk")->clicks.add([this] { close(); });
}

void UIRewardHeroGun::OnAwake(int itemId, int star, const CompletionSource<>& closed) {
  m_closed = closed;
  findButton("BtnOk")->setText(G::R("继续"));
  // The id must have a row in the item table.
  const ItemsDeploy& item = *ItemsDeploy::GetDeploy(itemId);
  const bool isGun = item.category == EItemCategory::Gun;
  findText("HeroName")->setText(item.GetName());
  findButton("BtnInfo")->clicks.set([=] { (isGun ? UIScreens::GunInfo : UIScreens::HeroInfo)(itemId); });
  findObject("modelIcon")->SetActive(isGun);
  if (isGun) UIHelper::SetItemIcon(findImage("modelIcon"), &item);
  else UIHelper::CreateHeroModel(itemId, findRect("modelSlot"));
  // PlayEntrance reveals this node, so it must be the one filled above: the icon for a gun, the
  // model slot for a hero.
  m_figure = findRect(isGun ? "modelIcon" : "modelSlot");
  findObject("HeroStar")->SetActive(star > 0);
  findObject("Skill")->SetActive(!isGun && star <= 0);
  if (star > 0) ShowStar(itemId, star);
  else ShowNew(itemId);
  PlayEntrance(star);
}

void UIRewardHeroGun::ShowNew(int itemId) {
  const ItemsDeploy& item = *ItemsDeploy::GetDeploy(itemId);
  const bool isGun = item.category == EItemCategory::Gun;
  findText("Title/Text_Title")->setText(isGun ? G::R("获得新枪械") : G::R("获得新英雄"));
  const std::string bonus = isGun ? GunStats::OwnershipBonus(itemId) : HeroSystem::GetUnlockAttrStr(itemId);
  findObject("UnlockAttr")->SetActive(!bonus.empty());
  findText("UnlockAttr/Name")->setText(G::R("解锁奖励"));
  findText("UnlockAttr/Desc")->setText(bonus);
  const CharacterDeploy* hero = isGun ? nullptr : item.GetHeroDeploy();
  // The skill shown is the one the hero has at star 1. Guns, and heroes without such a row, end up
  // with null, which hides the section.
  const HeroSkillDeploy* skill = hero ? HeroSkillDeploy::GetDeploy(hero->star1) : nullptr;
  findObject("Skill")->SetActive(skill != nullptr);
  if (!skill) return;
  findImage("Skill/UIHeroSkillIcon/Bg/SkillIcon")->SetSprite(skill->Icon);
  findText("Skill/Name")->setText(G::R(skill->Name));
  findButton("Skill/UIHeroSkillIcon/Bg")->clicks.set([=] { UIHeroSkillIcon::ShowDetails(*skill); });
}

void UIRewardHeroGun::ShowStar(int heroItemId, int star) {
  const auto maxLevelAt = [](int atStar) {
    const HeroStarUpDeploy* row = HeroStarUpDeploy::GetDeploy(atStar);
    // A star without a row shows "/" as its maximum level.
    return row ? toText(row->maxLevel) : "/";
  };
  findText("Title/Text_Title")->setText(G::R("升星成功"));
  findObject("UnlockAttr")->SetActive(false);
  // Starts with the old number of stars, so that PlayEntrance can add the new one: for star 3, two
  // are shown at first.
  findUIStar("HeroStar/Star")->SetStar(star - 1);
  // The comparison is left out if the new star does not raise the maximum level.
  findObject("HeroStar/MaxLabel")->SetActive(maxLevelAt(star) != maxLevelAt(star - 1));
  findText("HeroStar/MaxLabel/Title")->setText(G::R("最大等级"));
  findText("HeroStar/MaxLabel/Left")->setText(maxLevelAt(star - 1));
  findText("HeroStar/MaxLabel/Right")->setText(maxLevelAt(star));
  findText("HeroStar/Title2")->setText(G::R("激活新特性"));
  if (const CharacterDeploy* hero = ItemsDeploy::GetDeploy(heroItemId)->GetHeroDeploy())
    UIHeroStarLabel::Create(findRect("HeroStar/Vert"), hero->GetStarSkill(star), star);
}

// Opening animation: a flash reveals the figure. Then its name, the texts below it and the new star appear one after
// another.
Task<> UIRewardHeroGun::PlayEntrance(int star) {
  // For a new star with three active sections, the name appears after 0.15 + 0.2 = 0.35 s, the
  // sections at 0.45, 0.55 and 0.65 s, and the star at 0.85 s.
  constexpr float kDarkTime = 0.15f, kFlashTime = 0.3f, kStepDelay = 0.2f, kSectionInterval = 0.1f;
  const Node door = findRect("Door"), flash = findRect("Flash"), name = findRect("HeroName");
  std::vector<Node> sections;
  // The order of the paths is the order of appearance. Inactive sections are left out, so they
  // cause no pause.
  for (const char* path : {"UnlockAttr", "Skill", "HeroStar/MaxLabel", "HeroStar/Title2", "HeroStar/Vert"})
    if (const Node section = findRect(path); section.active()) sections.push_back(section);
  std::vector<Node> hiddenNodes = sections;
  hiddenNodes.insert(hiddenNodes.end(), {door, m_figure, name});
  // Everything is made transparent before the first wait, so nothing is visible ahead of the
  // flash.
  for (const Node node : hiddenNodes) node.setOpacity(0);
  UISound::Play(EUISound::NewGunHero);
  co_await waitReal(kDarkTime);
  // The player can close the window during a wait, so this check follows each one before nodes are
  // touched again.
  if (disposed) co_return;

  for (const Node node : {door, m_figure}) node.setOpacity(1);
  flash.setActive(true);
  TweenHelper::DoFade(flash, 0, kFlashTime);
  UIAniHelper::PlayEffect("RewardEffect", findRect("effectSlot"));
  // The figure may have a scale of its own, so the animation is relative to it: from 0.84 to 1.2
  // for a scale of 1.2. The Back curve overshoots before it settles.
  const float size = m_figure.localScale().x;
  m_figure.setLocalScale(0.7f * size);
  TweenHelper::DoScale(m_figure, size, kFlashTime, {.ease = {Curve::Back, Side::Out}});
  co_await waitReal(kStepDelay);
  if (disposed) co_return;

  name.setOpacity(1);
  UIAniHelper::doStampBack(name);
  for (const Node section : sections) {
    co_await waitReal(kSectionInterval);
    if (disposed) co_return;
    section.setOpacity(1);
    UIAniHelper::DoScaleOpen(section);
  }
  if (star <= 0) co_return;
  co_await waitReal(kStepDelay);
  if (disposed) co_return;
  const Ref<UIStar> stars = findUIStar("HeroStar/Star");
  stars->SetStar(star);
  // Star 3 is element 2. If the template has fewer star objects than `star`, the stamp is skipped,
  // which keeps the index in range.
  if (star <= static_cast<int>(stars->stars.size()))
    UIAniHelper::doStampBack(stars->stars[static_cast<std::size_t>(star - 1)]);
}
