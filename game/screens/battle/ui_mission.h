// The head-up display of a battle: level and hearts, the night on its way to the morning, kills and gold, what the mode
// and the hero's skills have besides. The battle's scene tells it everything. It writes once a frame what has changed,
// since fifty monsters may die at once.
#pragma once

#include "game/ui/model/ui_object.h"

#include <array>
#include <optional>

struct SceneFight;
struct SkillDebrisData;
struct UIHeart;
struct UIMissionSkillStatus;

struct UIMission : UIObject {
  static std::shared_ptr<UIMission> Show(const std::shared_ptr<SceneFight>& fight);

  void UpdateGold(int gold);                                    // picked up so far
  void UpdateKillCount(int count);                              // so far
  void UpdateExp(int level, float progress, int cur, int need); // cur and need are shown when both are above 0
  void UpdateMissionTimer(float curTime, float totalTime, bool showTimer); // the slime hunt counts down
  void UpdateTimerEndless(float curTime, float totalTime);
  void UpdateHp(int curr, int max, int extra);
  void UpdateShield(float cur, float max, float timer); // seconds until it is back
  void UpdateManualShield(int curShield, int maxShield, int curHp);
  void DoShieldTimerEffect();
  void ActiveFireKill();
  void ActiveBloodKill();
  void UpdateFireKillTxt(int cur, int max);
  void UpdateBloodKillTxt(int cur, int max);
  void AddHeroSkillStatusIcon(int skillId); // one more of it
  void UpdateSkillDebrisIcon(int skillId, const SkillDebrisData& data);

  void Bind() override;
  void OnAwake(const std::shared_ptr<SceneFight>& fight);
  void OnUpdate(float dt) override;
};
