/*
 * Turns the loaded tables into the records of CacheProperties and publishes them on one singleton
 * entity. Build runs one copy function per group of tables; these use copyColumns for fields whose
 * names match a column, then fill nested, renamed or combined fields by hand. Everything is
 * gathered in a local object, and the entity is created only after the last table has been copied.
 * Invalid data raises std::runtime_error, which Build reports and turns into false, while a
 * mismatch between record and row types raises std::logic_error, which it lets through.
 */
#include "game/combat/world/cache_initial_system.h"

#include "engine/base/text.h"
#include "game/combat/world/cache_helper.h"
#include "game/shell/battle_tables.h"

#include <stdexcept>

namespace Combat {
namespace {

// Copies table columns to the fields of the same name. With `RequireAll`, a field without a column is an error. It is
// false for records that combine the columns of two tables.
template<class Record, class Row, bool RequireAll = true> void copyColumns(const Row& row, Record& record) {
  // One field to copy: its byte offsets in the row and in the record, and a function that knows
  // its type.
  struct Copy {
    std::size_t from, to;
    void (*assign)(void* to, const void* from);
  };
  // Names are matched once for each combination of template arguments, on the first call; later
  // rows only replay the plan. If the matching throws, the static stays uninitialized and the next
  // call tries again.
  static const std::vector<Copy> copies = [] {
    std::vector<Copy> plan;
    Record sample;
    forEachField(sample, [&]<class T>(std::string_view name, T& field) {
      for (const RowColumns::Column& column : columnsOf<Row>().columns) {
        // A record's `Id` also accepts a column named `id`; other names must match exactly,
        // including case.
        if (column.name != name && !(name == "Id" && column.name == "id")) continue;
        // The reader function identifies the column's type. The casts in `assign` are valid only
        // because of this check.
        if (column.read != &readField<T>) throw std::logic_error(formatText("column {0} has another type", name));
        // The offset measured in `sample` holds for every Record. Assigning through T instead of
        // copying bytes lets a field such as a vector copy its contents properly.
        plan.push_back({column.offset, std::size_t(reinterpret_cast<char*>(&field) - reinterpret_cast<char*>(&sample)),
                        [](void* to, const void* from) { *static_cast<T*>(to) = *static_cast<const T*>(from); }});
        return;
      }
      if (RequireAll) throw std::logic_error(formatText("no column {0} in {1}", name, Row::TableName));
    });
    return plan;
  }();
  for (const Copy& copy : copies)
    copy.assign(reinterpret_cast<char*>(&record) + copy.to, reinterpret_cast<const char*>(&row) + copy.from);
}
template<class Record, class Row> Record recordFrom(const Row& row) {
  Record record;
  copyColumns(row, record);
  return record;
}

template<class Row> const TableT<Row>& table() {
  const TableT<Row>& rows = Row::GetTable();
  if (!rows.Loaded()) throw std::runtime_error(formatText("table {0} is missing", Row::TableName));
  return rows;
}

template<class Record, class Row> void copyAll(Rows<Record>& records) {
  for (const Row& row : table<Row>()) records.add(recordFrom<Record>(row));
}

void copyHeroes(CacheProperties& cache) {
  const CharacterCommonDeploy* common = table<CharacterCommonDeploy>().GetSection(1);
  if (!common) throw std::runtime_error("table CharacterCommon has no row 1");
  for (const CharacterDeploy& row : table<CharacterDeploy>()) {
    PlayerConfig hero;
    // The order matters: the hero's own row is copied second, so its value wins where both tables
    // have a column for the field.
    copyColumns<PlayerConfig, CharacterCommonDeploy, false>(*common, hero);
    copyColumns<PlayerConfig, CharacterDeploy, false>(row, hero);
    cache.PlayerConfig.add(std::move(hero));
  }
}

std::vector<DropInfo> readDrops(const MonsterTypeDeploy& row, const std::vector<std::vector<int>>& column) {
  std::vector<DropInfo> drops;
  for (const std::vector<int>& drop : column) {
    // Elements after the third are ignored. For example, 12, 50, 3 gives item 12 with weight 50
    // and count 3.
    if (drop.size() < 3)
      throw std::runtime_error(
          formatText("table MonsterType, row {0}: a drop needs item, weight and count", enumName(row.id)));
    drops.push_back({drop[0], static_cast<float>(drop[1]), drop[2]});
  }
  return drops;
}

void copyMonsters(CacheProperties& cache) {
  for (const MonsterTypeDeploy& row : table<MonsterTypeDeploy>())
    cache.MonsterTypeConfig.add({true, row.id, readDrops(row, row.Drop1), readDrops(row, row.Drop2), row.addBuffs});
  for (const MonsterDeploy& row : table<MonsterDeploy>()) {
    MonsterConfig monster = recordFrom<MonsterConfig>(row);
    monster.CollisionHitSound = CacheHelper::CreateRandomArray(row.CollisionHitSound);
    monster.DieSound = CacheHelper::CreateRandomArray(row.DieSound);
    // Attack and Move aren't in the FIELDS of MonsterConfig, so they are read separately from the
    // same row, which needs a column for each of their listed fields.
    monster.Attack = recordFrom<MonsterAttackConfig>(row);
    monster.Move = recordFrom<MonsterMoveConfig>(row);
    cache.MonsterConfig.add(std::move(monster));
  }
}

void copyGuns(CacheProperties& cache) {
  for (const GunDeploy& row : table<GunDeploy>()) {
    GunConfig gun = recordFrom<GunConfig>(row);
    gun.ShootSound = CacheHelper::CreateRandomArray(row.ShootSound);
    gun.ReloadSound = CacheHelper::CreateRandomArray(row.ReloadSound);
    cache.GunConfig.add(std::move(gun));
  }
}

// Returns whether the bullet would split endlessly, because the chain of SplitBulletId leads back to it.
bool splitsForever(const BulletDeploy& bullet) {
  const BulletDeploy* current = &bullet;
  // The step limit ends the walk when it enters a cycle that doesn't contain this bullet. With 1
  // -> 2 -> 3 -> 2, bullet 1 gives false, whereas 2 and 3 give true.
  for (int steps = table<BulletDeploy>().Count(); steps >= 0 && current && current->SplitBulletId > 0; --steps) {
    if (current->SplitBulletId == bullet.id) return true;
    current = table<BulletDeploy>().GetSection(current->SplitBulletId);
  }
  return false;
}

void copyBullets(CacheProperties& cache) {
  for (const BulletDeploy& row : table<BulletDeploy>()) {
    BulletConfig bullet = recordFrom<BulletConfig>(row);
    // The check follows the table's rows, not the finished records, so cutting one bullet doesn't
    // hide the cycle from the next. With 1 -> 2 -> 1, both lose their SplitBulletId.
    if (splitsForever(row)) {
      TableDatabase::Report(
          formatText("table Bullet, row {0}: SplitBulletId leads back to this bullet, splitting it only once", row.id));
      bullet.SplitBulletId = 0; // breaks the endless cycle of splits
    }
    cache.BulletConfig.add(std::move(bullet));
  }
}

void copySkills(CacheProperties& cache) {
  for (const SkillDeploy& row : table<SkillDeploy>()) {
    SkillConfig skill = recordFrom<SkillConfig>(row);
    // The braces fill the members by position, so the values must keep the order of the fields in
    // the config structs.
    skill.Trigger = {row.TriggerMethod, row.TriggerParam1, row.TriggerParam2, row.TriggerParam3, row.TriggerParam4,
                     row.TriggerParam5, row.TriggerParam6, row.TriggerParam7, row.TriggerParam8};
    skill.Target = {row.TargetMethod, row.TargetParam1, row.TargetParam2, row.TargetParam3, row.TargetParam4};
    skill.Cast = {row.CastMethod, row.CastParam1, row.CastParam2, row.CastParam3};
// Pastes the action's number into the column names: ACTION(2) reads End_2 and then End_2_Param1 to
// End_2_Param8.
#define ACTION(n)                                                                                                      \
  {row.End_##n,          row.End_##n##_Param1, row.End_##n##_Param2, row.End_##n##_Param3, row.End_##n##_Param4,       \
   row.End_##n##_Param5, row.End_##n##_Param6, row.End_##n##_Param7, row.End_##n##_Param8}
    skill.End1 = ACTION(1);
    skill.End2 = ACTION(2);
    skill.End3 = ACTION(3);
    skill.End4 = ACTION(4);
    skill.End5 = ACTION(5);
    skill.End6 = ACTION(6);
#undef ACTION
    cache.SkillConfig.add(std::move(skill));
  }
}

void copyRest(CacheProperties& cache) {
  for (const DropItemDeploy& row : table<DropItemDeploy>()) {
    DropItemConfig item = recordFrom<DropItemConfig>(row);
    item.PickupSound = row.PickSound;
    cache.DropItemConfig.add(std::move(item));
  }
  for (const ResourceDeploy& row : table<ResourceDeploy>()) cache.ResourceConfig.add({row.id, row.Scale()});
  // These records need no step by hand, because each of their listed fields must have a column of
  // the same name.
  copyAll<SpawnParamConfig, SpawnTimelineParam>(cache.SpawnParamConfig);
  copyAll<MissionTemplateConfig, MissionTemplateDeploy>(cache.MissionTemplateConfig);
  copyAll<BulletBehaviourConfig, BulletBehaviourDeploy>(cache.BulletBehaviourConfig);
  copyAll<MonsterWordConfig, MonsterWordDeploy>(cache.MonsterWordConfig);
  copyAll<BuffConfig, BuffDeploy>(cache.BuffConfig);
}

// Converts capital letters to cells of the glyph sheet, in which "A" is cell 16.
IntRandomArr glyphCells(std::string_view capitals) {
  std::vector<int> cells;
  // "M" is 12 letters after "A", so it becomes cell 28, and "MISS" gives 28, 24, 34, 34. The
  // formula holds only for A to Z.
  for (const char letter : capitals) cells.push_back(16 + (letter - 'A'));
  return CacheHelper::CreateRandomArray(cells);
}

} // namespace

bool CacheInitialSystem::Build(World& world) {
  // The entity exists only after a complete build, so finding it means that nothing is left to do.
  if (world.singletonEntity<CacheProperties>()) return true;
  CacheProperties cache;
  cache.NumberIndexCache = {glyphCells("MISS"), glyphCells("MELT")};
  try {
    copyHeroes(cache);
    copyMonsters(cache);
    copyGuns(cache);
    copyBullets(cache);
    copySkills(cache);
    copyRest(cache);
  } catch (const std::runtime_error& error) {
    TableDatabase::Report(formatText("The battle's configuration can't be built: {0}", error.what()));
    return false;
  }
  Prototype prototype;
  prototype.put(std::move(cache));
  // Tables of the mission, filled again for every battle.
  prototype.put<List<TimelineTable>>();
  prototype.put<List<SpawnPoolConfig>>();
  prototype.put<List<SpawnTemplateConfig>>();
  world.create(prototype);
  return true;
}

} // namespace Combat
