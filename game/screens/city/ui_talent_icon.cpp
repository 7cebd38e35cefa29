/*
 * Draws one talent as a card, in one of two modes. In the talent panel, Refresh shows the reached
 * level or the lock, and runs again on OnTalentChange. In the choice, OnAwake only stores the id,
 * and UITalentChoose then calls RefreshFake for passing talents, RefreshFakeToResult for the
 * card's own, and AddBtnListener last. Both modes draw name, icon and background through
 * ShowNameAndIcon.
 */
#include "game/screens/city/ui_talent_icon.h"

#include "engine/base/text.h"
#include "game/meta/data/powerup_tables.h"
#include "game/meta/progression/talent_system.h"
#include "game/shell/g.h"
#include "game/shell/ui_sound.h"
#include "game/ui/formats/ui_helper.h"
#include "game/ui/model/ui_image.h"
#include "game/ui/model/ui_manager.h"
#include "game/ui/model/ui_text.h"
#include "game/ui/widgets/ui_floating_tips.h"

using namespace engine;

WINDOW(UITalentIcon, "UI/Comps/UITalentIcon")

namespace {
// The bonus grows linearly: a levelValue of 0.05 at 3 levels hands 0.15 to toPercent.
std::string bonusText(const TalentDeploy& talent, int levels) {
  return formatText(G::R(talent.desc), UIHelper::toPercent(talent.levelValue * static_cast<float>(levels)));
}
} // namespace

std::shared_ptr<UITalentIcon> UITalentIcon::Create(Node parent, ETalentId id, bool fromChoose) {
  return G::UIManager->ShowWidget<UITalentIcon>(parent, id, fromChoose);
}

void UITalentIcon::Bind() {
  m_btn = findButton("");
  m_yellow = findObject("yellow");
  m_normal = findObject("normal");
  m_lockRoot = findObject("lock");
  m_icon = findImage("content/Icon");
  m_txtName = findText("content/name");
  m_txtLv = findText("content/lv");
  m_txtValue = findText("content/value");
  m_txtLock = findText("lock/txt");
}

void UITalentIcon::OnAwake(ETalentId id, bool fromChoose) {
  TalentId = id;
  // An icon for the choice is filled by UITalentChoose.
  if (fromChoose) return;
  Refresh();
  // Cards of the choice return before this, so a talent change can't replace their one-level bonus
  // with the reached level.
  GameEventCenter::Add(GameEvent::OnTalentChange, this, &UITalentIcon::OnTalentChange);
}

void UITalentIcon::ShowNameAndIcon(const TalentDeploy& talent) {
  m_lockRoot->SetActive(false);
  // Rarity 1 shows m_normal, rarity 2 shows m_yellow.
  m_yellow->SetActive(talent.rarity > 1);
  m_normal->SetActive(talent.rarity < 2);
  m_icon->SetSprite(talent.icon);
  m_txtName->setText(G::R(talent.name));
}

void UITalentIcon::Refresh() {
  const TalentDeploy* talent = TalentDeploy::GetDeploy(TalentId);
  if (!talent) return;
  const int total = TalentSystem::GetTotalLevel(), level = TalentSystem::GetTalentLevel(TalentId);
  ShowNameAndIcon(*talent);
  // The lock depends on the levels of all talents together: with unlockLevel 10 and a total of 7,
  // the card shows (7/10). It must come after ShowNameAndIcon, which hides the lock and turns a
  // background on.
  if (total < talent->unlockLevel) {
    m_lockRoot->SetActive(true);
    m_yellow->SetActive(false);
    m_normal->SetActive(false);
    // Drops the bonus tip that an earlier refresh may have set while the talent was unlocked.
    m_btn->clicks.set({});
    return m_txtLock->setText(formatText(G::R("累计强化{0}次后解锁"), talent->unlockLevel) +
                              formatText("\n\n({0}/{1})", total, talent->unlockLevel));
  }
  const std::string bonus = bonusText(*talent, level);
  m_txtLv->setText(formatText(G::R("{0}级"), level));
  m_txtValue->setText(bonus);
  // The handler holds its own copy of the text, since the local string is gone by the time of a
  // click.
  m_btn->clicks.set([=] { UIFloatingTips::Show(bonus); });
}

// ---- choice between random talents

void UITalentIcon::RefreshFake(const TalentDeploy& passing) {
  ShowNameAndIcon(passing);
  m_txtLv->setText("");
  m_txtValue->setText("");
}

void UITalentIcon::RefreshFakeToResult() {
  const TalentDeploy* talent = TalentDeploy::GetDeploy(TalentId);
  if (!talent) return;
  RefreshFake(*talent);
  m_txtValue->setText(bonusText(*talent, 1));
  UISound::Play(EUISound::TalentResult);
}

void UITalentIcon::AddBtnListener(Handler<> onClick) { m_btn->clicks.set(std::move(onClick)); }
