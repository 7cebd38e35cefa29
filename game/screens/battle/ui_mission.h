// Head-up display of a battle: level, health, progress of the mission, kills and gold, and values that only some modes
// and skills have. The battle may report new values many times per frame, for example when fifty monsters die; each
// part is updated at most once per frame.
#pragma once

#include "engine/scene/tween.h"
#include "game/ui/model/ui_object.h"

#include <optional>

struct SceneFight;
struct SkillDebrisData; // shards collected for a skill
struct UIHeart;
struct UIMissionSkillStatus; // icon and count of a skill

struct UIMission : UIObject {
  static std::shared_ptr<UIMission> Show(const std::shared_ptr<SceneFight>& fight);

  void UpdateGold(int gold) { m_gold.latest = gold; }             // total collected in this battle
  void UpdateKillCount(int count) { m_killCount.latest = count; } // total of this battle
  // Experience is shown only if `cur` and `need` are above 0.
  void UpdateExp(int level, float progress, int cur, int need);
  // `showTimer` shows a countdown instead of the progress bar.
  void UpdateMissionTimer(float curTime, float totalTime, bool showTimer);
  void UpdateTimerEndless(float curTime, float totalTime); // clock and progress of an endless run
  void UpdateHp(int curr, int max, int extra) { m_hp.latest = {curr, max, extra}; }
  void UpdateShield(float cur, float max, float timer); // `timer`: seconds until a broken shield is restored
  // Shows the button that restores a broken shield for one heart, if the hero has more than one.
  void UpdateManualShield(int curShield, int maxShield, int curHp);
  void DoShieldTimerEffect(); // flashes the time until the shield is restored
  // Kill counters of two skills, shown as "cur/max". Each skill takes effect when its counter reaches `max`.
  void ActiveFireKill() { m_fireKill->SetActive(true); }
  void ActiveBloodKill() { m_bloodKill->SetActive(true); }
  void UpdateFireKillTxt(int cur, int max) { m_fireKills.latest = {cur, max}; }
  void UpdateBloodKillTxt(int cur, int max) { m_bloodKills.latest = {cur, max}; }
  void AddHeroSkillStatusIcon(int skillId); // adds the skill's icon, or 1 to the number on it
  void UpdateSkillDebrisIcon(int skillId, const SkillDebrisData& data); // shards collected for the skill

  void Bind() override;
  void OnAwake(const std::shared_ptr<SceneFight>& fight);
  void OnUpdate(float dt) override;

private:
  // The latest value reported by the battle, and the value on display. takeChange returns a new value once, then null
  // until the next change.
  template<class T> struct DisplayedValue {
    std::optional<T> latest, shown;
    const T* takeChange() { return latest == shown ? nullptr : &*(shown = latest); }
  };
  struct Hp {
    int curr = 0, max = 0, extra = 0;
    bool operator==(const Hp&) const = default;
  };
  struct Count {
    int cur = 0, max = 0;
    bool operator==(const Count&) const = default;
  };
  struct Clock {
    int seconds = 0;
    const char* format = "mm:ss";
    bool operator==(const Clock&) const = default;
  };

  void ShowName(const SceneFight& fight);
  void ShowWeakness(float weakness);
  void ShowHearts(const Hp& hp);
  void KeepHeartsTogether() const;
  std::shared_ptr<UIMissionSkillStatus> FindStatusIcon(int skillId) const;

  std::weak_ptr<SceneFight> m_sceneFight;
  DisplayedValue<int> m_gold, m_killCount;
  DisplayedValue<int> m_levelNumber;
  DisplayedValue<Count> m_exp;
  DisplayedValue<Hp> m_hp;
  DisplayedValue<Clock> m_clock;
  DisplayedValue<int> m_shieldTenths; // tenths of a second until the shield is restored
  std::string m_secondsFormat;        // translated format "{0}s"
  DisplayedValue<Count> m_fireKills, m_bloodKills;
  std::vector<std::shared_ptr<UIHeart>> _hpIcons;
  std::vector<std::shared_ptr<UIMissionSkillStatus>> m_skillStatusIcons;
  engine::Tween m_shieldTint; // colour animation of m_txtShield

  Ref<UIText> m_missionName, m_txtLevel, m_txtExp, m_txtKills, m_txtGold, m_txtTime, m_txtShield, m_txtFireKill,
      m_txtBloodKill;
  Ref<UISlider> m_level, m_waveSlider; // progress to the next level, and of the mission
  Ref<UIHorizontalLayoutGroup> m_hearts;
  // m_shieldWhole and m_shieldBreak are the icons of an intact and a broken shield. m_skillStatus contains the skill
  // icons.
  Ref<UIElement> m_shield, m_shieldWhole, m_shieldBreak, m_fireKill, m_bloodKill, m_skillStatus;
  Ref<UIButton> m_btnManualShield;
};
