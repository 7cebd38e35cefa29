#include "game/scenes/scene_fight.h"

#include "engine/base/maths.h"
#include "game/meta/data/items_tables.h"
#include "game/meta/data/powerup_tables.h"
#include "game/meta/progression/items_system.h"

#include <algorithm>

using namespace engine;

SceneFight::SceneFight(std::shared_ptr<FightStruct> fight, std::shared_ptr<FightTempData> statistics)
    : m_data(std::move(fight)), m_tempData(std::move(statistics)) {}

void SceneFight::OnInit() { DataTransfer::InFight = true; }
void SceneFight::OnUpdate(float) {}
void SceneFight::OnLeave() { DataTransfer::InFight = false; }
void SceneFight::OnEvent(const EventData&) {}

// ---- the fight, as windows show it

int SceneFight::SpendTime() const { return toInt(m_tempData->SpendTime); }

const FightChrData* SceneFight::CurrChr() const {
  const auto hero = std::ranges::find(m_data->ChrList, CurrChrId(), &FightChrData::ChrId);
  return hero == m_data->ChrList.end() ? nullptr : &*hero;
}

const std::vector<int>& SceneFight::curChrChips() const {
  static const std::vector<int> none;
  const FightChrData* hero = CurrChr();
  return hero ? hero->Chips : none;
}

float SceneFight::ChrWeak() const {
  const FightChrData* hero = CurrChr();
  return hero ? hero->Weak : 0;
}
int SceneFight::GetLogCurrWeakNess() const { return toInt(ChrWeak() * 100); }

RuntimeChr& SceneFight::GetRuntimeChr(int chrId) {
  auto& heroes = m_data->Runtime.RuntimeChr;
  const auto hero = std::ranges::find(heroes, chrId, &RuntimeChr::ChrId);
  return hero != heroes.end() ? *hero : heroes.emplace_back(RuntimeChr{.ChrId = CurrChrId()});
}

// ---- words

float SceneFight::GetSumWordParam(EWordKey key) const {
  float sum = 0;
  for (const int word : missionWords())
    if (const auto* row = MissionWordDeploy::GetDeploy(word); row && row->Key == key) sum += row->Param1;
  for (const int chip : curChrChips())
    if (const auto* row = ChipListDeploy::GetDeploy(chip); row && row->Key == key) sum += row->KeyParam;
  return sum;
}

std::vector<int> SceneFight::GetWordParamList(EWordKey key) const {
  std::vector<int> values;
  for (const int word : missionWords())
    if (const auto* row = MissionWordDeploy::GetDeploy(word); row && row->Key == key)
      values.push_back(toInt(row->Param1));
  for (const int chip : curChrChips())
    if (const auto* row = ChipListDeploy::GetDeploy(chip); row && row->Key == key)
      values.push_back(toInt(row->KeyParam));
  return values;
}

// ---- skills

const std::vector<const SkillSelectDeploy*>& SceneFight::allowSkills() {
  if (_allowSkills) return *_allowSkills;
  std::vector<int> classes;
  for (const auto& item : ItemsSystem::GetItemsByCategory(EItemCategory::SkillClass))
    if (const ItemsDeploy* row = ItemsDeploy::GetDeploy(item->itemId)) classes.push_back(row->tableId);
  _allowSkills = SkillSelectDeploy::Where(
      [&](const SkillSelectDeploy& row) { return row.Class <= 0 || std::ranges::count(classes, row.Class) > 0; });
  return *_allowSkills;
}
void SceneFight::AddExp(int) {}
void SceneFight::GmAddLevel() {}
void SceneFight::LearnNormalSkill(int, int) {}
bool SceneFight::CheckSkillLearned(int, int) const { return false; }
bool SceneFight::CheckSkillCanLearn(int, int) const { return true; }

// ---- what buttons do

void SceneFight::DoManualShield() {}
void SceneFight::OpenPause() {}
Task<> SceneFight::DoMissionEnd(float, bool) { co_return; }
