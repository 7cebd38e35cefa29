// Sets up new monsters: health bar, buffs, drops, skills, affixes, and the shield that some missions give to monsters.
#include "engine/base/maths.h"
#include "engine/ecs/transform.h"
#include "game/combat/actors/buff_helper.h"
#include "game/combat/actors/states.h"
#include "game/combat/hero/skills/skill_helper.h"
#include "game/combat/monsters/monsters.h"
#include "game/combat/monsters/systems.h"
#include "game/combat/world/battle.h"
#include "game/combat/world/cache_helper.h"
#include "game/combat/world/requests.h"

namespace Combat {
namespace {

// Sets up each monster that carries MonsterInitTag, once. run removes the tag, looks up the config
// row and hands a NewMonster to setUpMonster, which adds the health bar, type buffs and drops,
// skills, affixes and shield in turn. Random drops and affixes draw from the shared RandomSeeds.
// The drops gathered here as MonsterDropInfo are read by MonsterBeforeDestroySystem when the
// monster dies.
constexpr int kDailyBoxBaseId = 20; // the three bosses of the daily challenge drop the items 21 to 23

// Context for the helpers. It borrows the world and the creature, so it must not outlive the
// callback that builds it.
struct NewMonster {
  World& world;
  Entity entity;
  const CreatureProperties& creature;
  vec3 position;
};

void addSkill(const NewMonster& monster, int skillId) {
  SkillHelper::AddSkill(monster.world, monster.entity, skillId, monster.creature.AtkValue, monster.position);
}

void addDrop(const NewMonster& monster, const DropItemConfig& item, int count) {
  // The two flags matter at death: createDrops hands out only entries that are neither experience
  // nor gold.
  monster.world.initEnd.append(
      monster.entity,
      MonsterDropInfo{item.Action == EDropItemAction::AddExp, item.Action == EDropItemAction::AddGold, item.Id, count});
}

// Adds at most one of the drops, chosen at random by weight.
void addRandomDrop(const NewMonster& monster, const std::vector<DropInfo>& drops) {
  if (drops.empty()) return;
  float total = 0;
  for (const DropInfo& drop : drops) total += drop.Prob;
  // The weights need not add up to 1. Weights 1 and 3 give a total of 4; a unit value of 0.5 rolls
  // 2, which lies in the second drop's range from 1 to 4.
  const float roll = total * monster.world.singleton<RandomSeeds>()->unit();
  float start = 0;
  for (const DropInfo& drop : drops) {
    const float end = start + drop.Prob;
    // The ranges exclude their end, so neighbours never overlap and a drop of weight 0 cannot be
    // chosen.
    if (roll >= start && roll < end) {
      const DropItemConfig* item = CacheHelper::GetDropItemConfig(monster.world, drop.DropItemId);
      // A magnet is useless if the mission drops no experience.
      const bool isUselessMagnet =
          item && item->Action == EDropItemAction::Magnet && monster.world.singleton<DynamicExpData>()->TotalExp < 1;
      // An unknown item or a useless magnet still uses up the draw; no other drop is chosen
      // instead.
      if (item && !isUselessMagnet) addDrop(monster, *item, drop.Count);
      return;
    }
    start = end;
  }
}

void addTypeBuffsAndDrops(const NewMonster& monster) {
  for (const MonsterTypeConfig& row : monster.world.singleton<CacheProperties>()->MonsterTypeConfig) {
    // The loop does not stop at a match, so several rows for one type would all apply.
    if (row.Id != monster.creature.Type) continue;
    for (const int buffId : row.addBuffs)
      BuffHelper::AppendCreateBuffData(monster.world, buffId, monster.entity, monster.entity, -1);
    // Two independent draws, so a row can yield two items.
    addRandomDrop(monster, row.Drop1);
    addRandomDrop(monster, row.Drop2);
  }
}

// ---- Affixes. The names of the first three are shown below the monster.

struct AffixLabels {
  // Slots without an affix stay 0 and are sent to the view like that.
  float ids[3]{};
  int count = 0;
  void add(int id) {
    // Further ids are ignored for display only; the callers still add their skills.
    if (count < 3) ids[count++] = static_cast<float>(id);
  }
};

void showAffixNames(const NewMonster& monster, const AffixLabels& labels) {
  monster.world.initEnd.append(
      monster.entity, HybridEvent{EHybridEvent::CreateMonsterHud, labels.ids[0], labels.ids[1], labels.ids[2]});
}

// Gives a summon the affixes of its master. The summon gets no MonsterWordBuffer entries of its
// own here, and without a list on the master nothing is shown.
void inheritAffixes(const NewMonster& summon, Entity master) {
  const auto* affixes = summon.world.get<List<MonsterWordBuffer>>(master);
  if (!affixes) return;
  AffixLabels labels;
  for (const MonsterWordBuffer& affix : *affixes) {
    // The name is shown even if the row withholds its skill from summons.
    labels.add(affix.Value);
    const MonsterWordConfig* row = CacheHelper::GetMonsterWordConfig(summon.world, affix.Value);
    if (row && !row->DisableInSummonSelf) addSkill(summon, row->SkillId);
  }
  showAffixNames(summon, labels);
}

void addRandomAffixes(const NewMonster& monster, int count) {
  World& world = monster.world;
  FrameList<const MonsterWordConfig*> candidates =
      CacheHelper::GetMonsterWordList(world, world.singleton<GlobalData>()->CityLevel, monster.creature.Type);
  AffixLabels labels;
  // Ends early when the candidates run out, so a monster can get fewer affixes than count.
  for (int i = 0; i < count && !candidates.empty(); ++i) {
    const std::size_t pickedIndex = world.singleton<RandomSeeds>()->index(static_cast<uint32_t>(candidates.size()));
    const MonsterWordConfig& affix = *candidates[pickedIndex];
    // The affix reference stays valid, because the list holds pointers to the rows and only the
    // pointer is removed.
    candidates.removeAt(pickedIndex);
    // Affixes of one group above 0 exclude each other. If the first of the groups 2, 0, 2, 3 is
    // picked, 0 and 3 remain. Going backwards keeps a removal from skipping an entry.
    for (std::size_t j = candidates.size(); affix.Group > 0 && j-- > 0;)
      if (candidates[j]->Group == affix.Group) candidates.removeAt(j);
    labels.add(affix.Id);
    addSkill(monster, affix.SkillId);
    // Stored so that inheritAffixes can pass the affix on to this monster's summons.
    world.initEnd.append(monster.entity, MonsterWordBuffer{affix.Id});
  }
  showAffixNames(monster, labels);
}

// Returns a buff of the hero. The mission's modifiers are stored as buffs of the hero, even if they affect monsters.
BuffResult heroBuff(World& world, BuffType type) { return BuffHelper::GetBuffResult(world, LocalPlayer(world), type); }

void addAffixes(const NewMonster& monster) {
  const ECreatureType type = monster.creature.Type;
  int count = 0;
  if (type == ECreatureType::Elite) {
    count = monster.world.singleton<GlobalData>()->EliteWordCount;
  } else if (type == ECreatureType::Boss) {
    const float affixCount = heroBuff(monster.world, BuffType::MissionBuff_BossWord).AddFactor;
    // Without this mission buff a boss gets no affixes, not even those of a master.
    if (!(affixCount > 0)) return;
    count = toInt(affixCount);
  } else {
    return;
  }
  // A summon takes its master's affixes whatever the count is; the count applies only to monsters
  // without a master.
  if (const SummonParent* parent = monster.world.get<SummonParent>(monster.entity))
    inheritAffixes(monster, parent->Value);
  else if (count > 0) addRandomAffixes(monster, count);
}

void addShield(const NewMonster& monster) {
  const CreatureProperties& creature = monster.creature;
  // Bosses and the remaining types of the monster team do get the shield.
  if (creature.AtkValue.Team != ETeamId::Monster || creature.Type == ECreatureType::Elite ||
      creature.Type == ECreatureType::Fence)
    return;
  const BuffResult shield = heroBuff(monster.world, BuffType::MissionBuff_MonsterShield);
  if (!shield.HasMatch) return;
  CreatureEvents event{ECreatureEvent::AddShield};
  event.Param1 = shield.AddValue;
  event.Param2 = shield.AddFactor;
  event.Param3 = std::trunc(shield.Param1);
  monster.world.initEnd.append(monster.entity, event);
}

void setUpMonster(const NewMonster& monster, const MonsterProperties& properties, const MonsterConfig& row) {
  World& world = monster.world;
  const ECreatureType type = monster.creature.Type;
  if ((type == ECreatureType::Elite || type == ECreatureType::Boss) && !row.BanHpBar)
    world.initEnd.append(GlobalEntity(world), ProgressBarCreateBuffer{monster.position, 1, monster.entity});
  addTypeBuffsAndDrops(monster);
  // Other DailyBossId values add no box; id 2, for instance, leads to item 22.
  if (world.singleton<GlobalData>()->Type == EChallengeType::Daily && properties.DailyBossId >= 1 &&
      properties.DailyBossId <= 3)
    if (const DropItemConfig* box = CacheHelper::GetDropItemConfig(world, kDailyBoxBaseId + properties.DailyBossId))
      addDrop(monster, *box, 1);
  for (const int skillId : {row.Skill1, row.Skill2, row.Skill3}) addSkill(monster, skillId);
  addAffixes(monster);
  addShield(monster);
}

} // namespace

void MonsterInitialSystem::run(World& world) {
  world.each<MonsterInitTag, CreatureProperties, MonsterProperties, LocalTransform>(
      [&](Entity entity, const CreatureProperties& creature, const MonsterProperties& properties,
          const LocalTransform& transform) {
        // Dropped before the lookup, so a monster without a config row is not tried again on each
        // run.
        world.initEnd.drop<MonsterInitTag>(entity);
        if (const MonsterConfig* row = CacheHelper::GetMonsterConfig(world, properties.Id))
          setUpMonster({world, entity, creature, transform.position}, properties, *row);
      });
}

} // namespace Combat
