/*
 * Answers queries over the configuration tables: which rows match a condition, which single row
 * does, or which field of a row applies. Most queries scan the table anew on each call, either
 * through findRow, which stops at the first match, or through a filter that collects all matches.
 * Rows are handed out as pointers, not copies, so sorting a result leaves the table itself
 * untouched.
 */
#include "game/shell/battle_tables.h"

#include "engine/base/text.h"
#include "game/shell/dbg.h"
#include "game/shell/x_platform.h"

#include <algorithm>
#include <stdexcept>

using namespace engine;

namespace {

// With duplicates, the first row in table order wins; without a match the result is null, which
// callers must check.
template<class Row, class Predicate> const Row* findRow(Predicate matches) {
  for (const Row& row : Row::GetTable())
    if (matches(row)) return &row;
  return nullptr;
}

} // namespace

float MissionDeploy::GetCameraDist() const { return XPlatform::CheckIsTablet() ? CameraDist : CameraDistPad; }

std::vector<const SpawnTimelineDeploy*> MissionDeploy::GetSpawnTimeLine() const {
  std::vector<const SpawnTimelineDeploy*> rows;
  // Without this exit, a mission that has no timeline would ask for a table called just
  // "MonsterSpawn/".
  if (SpawnTimeline.empty()) return rows;
  for (const auto& row : TableDatabase::Load<SpawnTimelineDeploy>("MonsterSpawn/" + SpawnTimeline))
    rows.push_back(&row);
  // The order comes from id, not Sec, so ids must rise with time for each row to end where the
  // next begins.
  std::ranges::sort(rows, {}, &SpawnTimelineDeploy::id);
  return rows;
}

std::vector<const MapDeploy*> MapDeploy::GetByMapName(std::string_view mapName) {
  return Where([&](const MapDeploy& row) { return row.MapName == mapName; });
}

// Unknown modifier ids are skipped. Duplicates stay: lists {7} and {7, 9} give {7, 7, 9}.
std::vector<int> MissionWordDeploy::GetUselessSkills(const std::vector<int>& modifiers) {
  std::vector<int> skills;
  for (const int modifier : modifiers)
    if (const MissionWordDeploy* row = GetDeploy(modifier))
      skills.insert(skills.end(), row->Useless.begin(), row->Useless.end());
  return skills;
}

std::vector<const MissionWordDeploy*> MissionWordDeploy::GetDeployList(bool onlyDaily) {
  return Where([&](const MissionWordDeploy& row) { return row.AllowDaily || !onlyDaily; });
}

std::vector<int> MonsterDeploy::GetMonsterIdByLibType(int libType) {
  std::vector<int> ids;
  for (const MonsterDeploy& row : GetTable())
    if (row.libType == libType) ids.push_back(row.id);
  return ids;
}

int CharacterDeploy::GetStarSkill(int star) const {
  // The range check guards the index: star 1 reads element 0 and star 6 element 5, while 0 or 7
  // never reaches the vector.
  return star >= 1 && star <= 6 ? GetStarSkills()[static_cast<std::size_t>(star - 1)] : 0;
}

const CharacterDeploy* CharacterDeploy::GetDeployByDebrisId(int debrisId) {
  return findRow<CharacterDeploy>([&](const CharacterDeploy& row) { return row.debrisItemId == debrisId; });
}

// The reference points into this row, so it is valid only as long as the row is.
const std::vector<int>& SpawnMonsterPoolDeploy::GetByType(ESpawnPoolType type) const {
  switch (type) {
  case ESpawnPoolType::normal: return normal;
  case ESpawnPoolType::boss1: return boss1;
  case ESpawnPoolType::boss2: return boss2;
  case ESpawnPoolType::boss3: return boss3;
  case ESpawnPoolType::rush: return rush;
  case ESpawnPoolType::surround: return surround;
  case ESpawnPoolType::group: return group;
  case ESpawnPoolType::special1: return special1;
  case ESpawnPoolType::special2: return special2;
  case ESpawnPoolType::elite: return elite;
  case ESpawnPoolType::elite_boss: return elite_boss;
  case ESpawnPoolType::bomb: return bomb;
  case ESpawnPoolType::surround_shoot: return surround_shoot;
  case ESpawnPoolType::box: return box;
  }
  // Reached only by values without a case above, such as a number cast to the enum.
  throw std::out_of_range(formatText("type: {0}", static_cast<int>(type)));
}

const SkillSelectDeploy* SkillSelectDeploy::GetDeploy(int id) {
  // The qualifier is essential: an unqualified call would find this method again and recurse
  // endlessly.
  const SkillSelectDeploy* row = BaseDeploy::GetDeploy(id);
  if (!row) Dbg::LogError(formatText("get skillDeploy error, id:{0}", id));
  return row;
}

std::vector<const SkillSelectDeploy*> SkillSelectDeploy::GetDeployList(bool isFull) {
  // With isFull false the condition holds for every row, so the fallback skills are included too.
  return Where([&](const SkillSelectDeploy& row) { return row.IsFull || !isFull; });
}

std::vector<const SkillSelectDeploy*> SkillSelectDeploy::GetSkillClassList(int classId) {
  return Where([&](const SkillSelectDeploy& row) { return row.Class == classId; });
}

const LanguageTypeDeploy* LanguageTypeDeploy::GetDeployByBranch(std::string_view branch) {
  return findRow<LanguageTypeDeploy>([&](const LanguageTypeDeploy& row) { return row.branch == branch; });
}

std::vector<const LanguageTypeDeploy*> LanguageTypeDeploy::GetDeployList() {
  std::vector<const LanguageTypeDeploy*> rows = BaseDeploy::GetDeployList();
  // Being stable, the sort keeps languages with equal `sort` values in the order in which the base
  // method returned them.
  std::ranges::stable_sort(rows, {}, &LanguageTypeDeploy::sort);
  return rows;
}
