/*
 * Answers questions about a creature's buffs and changes them, without keeping state of its own.
 * Modifier queries go through eachRow(), which follows an index kept on the creature if its list
 * is long and scans the list otherwise; queries for the buffs themselves go through anyBuff().
 * Adding takes two steps: AppendCreateBuffData() files a request, and AddBuff() later checks it,
 * then stacks, restarts or creates the buff. Removals are queued for the end of the frame, so
 * queries still find the buff until then.
 */
#include "game/combat/actors/buff_helper.h"

#include "game/combat/monsters/monsters.h"
#include "game/combat/world/battle.h"
#include "game/combat/world/cache_helper.h"
#include "game/combat/world/creature_helper.h"
#include "game/combat/world/factory_helper.h"

#include <algorithm>

namespace Combat {
namespace {

// A zero or false condition in the row means that there is none. A row with CheckInt1 = 7 needs
// checkInt 7, so the default filter rejects it.
bool matches(const BuffData& row, const BuffFilter& filter) {
  if (row.NeedBool && !filter.hasBool) return false;
  if (row.CheckInt1 != 0 && row.CheckInt1 != filter.checkInt) return false;
  if (row.CheckInt2 != 0 && row.CheckInt2 != filter.checkInt2) return false;
  if (filter.isSummon && !row.ContainSummons) return false;
  // Both limits are inclusive: NeedLessLimit 3 accepts 3 and rejects 4.
  if (row.NeedLessLimit > 0 && filter.lessLimitCheck > row.NeedLessLimit) return false;
  return !(row.NeedMaxLimit > 0 && filter.maxLimitCheck < row.NeedMaxLimit);
}

// Returns the type's index in BuffRowIndex::First. Ordinary types are below 100, the statuses start at 1001.
std::size_t typeSlot(::BuffType type) {
  const int value = static_cast<int>(type);
  // Closes the gap between the two ranges to keep the array small: 57 stays 57, and 1001 becomes
  // 101.
  return static_cast<std::size_t>(value > 1000 ? value - 1000 + 100 : value);
}

// Returns the creature's BuffRowIndex, rebuilt if outdated. Returns null for short lists, which are faster to scan.
const BuffRowIndex* rowIndexOf(World& world, Entity creature, const List<BuffData>& rows) {
  // Row numbers have 16 bits and start at 1, because 0 marks the end of a chain. This limits the
  // length of an indexed list.
  BuffRowIndex* const index = rows.size() > 8 && rows.size() < 0xffff ? world.get<BuffRowIndex>(creature) : nullptr;
  // Only the number of rows is compared, so a change that keeps the count does not cause a
  // rebuild.
  if (index == nullptr || index->Rows == rows.size()) return index;
  *index = {.Rows = static_cast<uint32_t>(rows.size())};
  // The number of the latest row of each type, which lets a new row be linked to the end of its
  // chain without walking it.
  uint16_t last[std::extent_v<decltype(BuffRowIndex::First)>]{};
  for (const BuffData& row : rows) {
    const std::size_t type = typeSlot(row.BuffType);
    index->Next.push(0);
    // Rows of types 5, 7, 5 give First[5] = 1, First[7] = 2 and Next = {3, 0, 0}.
    const uint16_t rowNumber = static_cast<uint16_t>(index->Next.size());
    (last[type] == 0 ? index->First[type] : index->Next[last[type] - 1u]) = rowNumber;
    last[type] = rowNumber;
  }
  return index;
}

// Visits the creature's modifiers of one type in order.
template<class Visit> void eachRow(World& world, Entity creature, ::BuffType type, Visit&& visit) {
  // Both paths below visit the rows in list order. `visit` must not add or remove rows, since it
  // gets references into this list.
  const auto* const rows = world.get<List<BuffData>>(creature);
  if (rows == nullptr || rows->empty()) return;
  if (const BuffRowIndex* const index = rowIndexOf(world, creature, *rows)) {
    for (uint16_t rowNumber = index->First[typeSlot(type)]; rowNumber != 0; rowNumber = index->Next[rowNumber - 1u])
      visit((*rows)[rowNumber - 1u]);
    return;
  }
  for (const BuffData& row : *rows)
    if (row.BuffType == type) visit(row);
}

// Calls visit(buff entity, its properties) for the creature's buffs, the oldest first, until visit returns true.
template<class Visit> bool anyBuff(World& world, Entity creature, Visit&& visit) {
  // Entries whose entity has no BuffProperties are skipped. A visitor that returns false each time
  // sees all the others.
  const auto* const buffs = world.get<List<BuffEntities>>(creature);
  if (buffs == nullptr) return false;
  for (const BuffEntities& entry : *buffs)
    if (const BuffProperties* const buff = world.get<BuffProperties>(entry.Value))
      if (visit(entry.Value, *buff)) return true;
  return false;
}

void queueRemove(World& world, Entity buff) { world.frameEnd.append(buff, BuffUpdateBuffer{EBuffUpdate::Remove}); }

} // namespace

BuffResult BuffHelper::GetBuffResult(World& world, Entity creature, ::BuffType type, const BuffFilter& filter) {
  BuffResult result;
  eachRow(world, creature, type, [&](const BuffData& row) {
    if (!matches(row, filter)) return;
    // Factors are added, not multiplied: rows of 0.2 and 0.3 give 0.5, with which CalcFactor()
    // turns 100 into 150, not 156.
    result.AddFactor += row.AddFactor;
    result.AddValue += row.AddValue;
    result.Param1 = row.FloatParam;
    result.HasMatch = true;
  });
  return result;
}

FrameList<const BuffData*> BuffHelper::GetRows(World& world, Entity creature, ::BuffType type) {
  FrameList<const BuffData*> found;
  // The pointers lead into the creature's list and are valid only until it changes.
  eachRow(world, creature, type, [&](const BuffData& row) { found.push(&row); });
  return found;
}

FrameList<BuffAppendInfo> BuffHelper::GetBuffAppend(World& world, Entity creature, ::BuffType type,
                                                    int bulletOrMonsterId, bool useParentAtk) {
  FrameList<BuffAppendInfo> list;
  const auto* const rows = world.get<List<BuffAppendData>>(creature);
  if (rows == nullptr) return list;
  for (const BuffAppendData& row : *rows) {
    // useParentAtk admits the rows with UseParentAtk in addition to the others, not instead of
    // them.
    if (row.BuffType != type || (row.UseParentAtk && !useParentAtk)) continue;
    if (row.CheckInt1 != 0 && row.CheckInt1 != bulletOrMonsterId) continue;
    // An id of 0 or below is an empty slot. Duplicates are kept.
    for (const int id : {row.Append1, row.Append2, row.Append3, row.Append4})
      if (id > 0) list.push({id, row.Param1});
  }
  return list;
}

float BuffHelper::GetElementDamage(World& world, Entity creature, Entity enemy, int bulletId) {
  float factor = 0;
  eachRow(world, creature, ::BuffType::ElementDamage, [&](const BuffData& row) {
    if (row.CheckInt1 != 0 && row.CheckInt1 != bulletId) return;
    // CheckInt2 is a buff id that the enemy must have here, not a value to compare with a filter,
    // so matches() can't be used.
    if (row.CheckInt2 <= 0 || CheckHasBuffId(world, row.CheckInt2, enemy)) factor += row.AddFactor;
  });
  return factor;
}

float BuffHelper::GetBuffDamageByEnemyBuffType(World& world, EDamageFrom from, int fromParam, Entity attacker,
                                               Entity hitCreature) {
  const bool bySummon = world.get<SummonParent>(attacker) != nullptr;
  float factor = 0;
  // The modifiers are the owner's, also when a summon attacks. For this type NeedBool marks the
  // rows that apply to summons too.
  eachRow(world, CreatureHelper::OwnerOf(world, attacker), ::BuffType::DamageByEnemyBuff, [&](const BuffData& row) {
    if (bySummon && !row.NeedBool) return;
    if (from == EDamageFrom::SkillBullet && !row.InfluenceSkill) return;
    const auto status = static_cast<::BuffType>(row.CheckInt1);
    if (!CheckHasBuffType(world, status, hitCreature)) return;
    if (from == EDamageFrom::Buff) { // a status does not strengthen its own damage over time
      // For damage by a buff, fromParam is the buff's id. If it has no config, the bonus counts.
      const BuffConfig* const config = CacheHelper::GetBuffConfig(world, fromParam);
      if (config != nullptr && config->BuffType == status) return;
    }
    factor += row.AddFactor;
  });
  return factor;
}

float BuffHelper::GetSummonAtkSpeedFactor(World& world, Entity summon) {
  const SummonParent* const parent = world.get<SummonParent>(summon);
  if (parent == nullptr) return 0;
  const auto* const summons = world.get<List<SummonEntities>>(parent->Value);
  const float count = summons != nullptr ? static_cast<float>(summons->size()) : 0;
  const BuffFilter filter{.checkInt = parent->SelfSummonId, .lessLimitCheck = count};
  // With 3 summons, a fixed 0.2 and 0.1 per summon give 0.2 + 3 * 0.1 = 0.5. The filter also lets
  // a row apply to one kind of summon or up to a certain number of them.
  return GetBuffResult(world, parent->Value, ::BuffType::SummonEntitiesAttackSpeed, filter).AddFactor +
         count * GetBuffResult(world, parent->Value, ::BuffType::SummonEntitiesAttackSpeedByCount, filter).AddFactor;
}

bool BuffHelper::CheckHasBuffType(World& world, ::BuffType type, Entity creature) {
  return anyBuff(world, creature, [&](Entity, const BuffProperties& buff) { return buff.BuffType == type; });
}

bool BuffHelper::CheckHasBuffId(World& world, int buffId, Entity creature) {
  return anyBuff(world, creature, [&](Entity, const BuffProperties& buff) { return buff.BuffId == buffId; });
}

int BuffHelper::GetBuffLayer(World& world, int buffId, Entity creature) {
  int layers = 0;
  anyBuff(world, creature, [&](Entity, const BuffProperties& buff) {
    // Layers are summed over all entities with this id, so the visit goes on after a match.
    if (buff.BuffId == buffId) layers += buff.Layer;
    return false;
  });
  return layers;
}

float BuffHelper::GetLeftTime(World& world, int buffId, Entity creature) {
  const GlobalTime* const clock = world.singleton<GlobalTime>();
  float secondsLeft = 0;
  anyBuff(world, creature, [&](Entity entity, const BuffProperties& buff) {
    if (buff.BuffId != buffId) return false;
    const BuffTimeProperty* const time = world.get<BuffTimeProperty>(entity);
    // The oldest buff with this id decides. Started at 10 for 5 seconds, it has 3 left at 12, and
    // never less than 0.
    if (clock != nullptr && time != nullptr)
      secondsLeft = std::max(0.0f, time->StartTime + time->ContTime - clock->Time);
    return true;
  });
  return secondsLeft;
}

void BuffHelper::AppendCreateBuffData(World& world, int buffId, Entity creature, Entity attacker, float contTime) {
  Request(world, CreateBuffData{creature, buffId, attacker, contTime});
}

void BuffHelper::CheckSummonEntitiesAppendBuff(World& world, Entity attacker, Entity hitCreature) {
  const SummonParent* const parent = world.get<SummonParent>(attacker);
  if (parent == nullptr) return;
  const auto addedBuffs =
      GetBuffAppend(world, parent->Value, ::BuffType::AppendBuffToSummonAttack, parent->SelfSummonId);
  // The master, not the summon, is passed on as the attacker.
  for (const BuffAppendInfo& buff : addedBuffs) AppendCreateBuffData(world, buff.Id, hitCreature, parent->Value);
}

void BuffHelper::AddBuff(World& world, const CreateBuffData& request) {
  const BuffConfig* const config = CacheHelper::GetBuffConfig(world, request.BuffId);
  const CreatureProperties* const creature = world.get<CreatureProperties>(request.Master);
  // These checks belong here and not with the request, because the creature can die in between.
  if (config == nullptr || creature == nullptr || creature->InDead || creature->DisableBuff) return;

  // The status type is compared with CheckInt1 of the blocking rows: a row with 0 there blocks
  // every type, another only its own.
  const BuffFilter ofThisType{.checkInt = static_cast<int>(config->BuffType)};
  const Entity hero = LocalPlayer(world);
  // This row on the local player stops the buff for whichever creature the request names.
  if (HasRow(world, hero, ::BuffType::MissionBuff_DisableBuff, ofThisType)) return;
  if (HasRow(world, request.Master, ::BuffType::ImmuneBuffType, ofThisType)) return;

  if (config->IsDebuff == 1) {
    const BuffResult cooldown = GetBuffResult(world, request.Master, ::BuffType::DebuffCd);
    if (cooldown.HasMatch && cooldown.AddValue > 0) {
      if (const auto* const cooldowns = world.get<List<DebuffCd>>(request.Master))
        for (const DebuffCd& entry : *cooldowns)
          if (entry.BuffId == request.BuffId) return;
      // Reached only if no cool-down for this id is listed. While one is, requests return above,
      // so the debuff gains no layers and its time is not restarted either.
      world.initEnd.append(request.Master, DebuffCd{request.BuffId, cooldown.AddValue});
    }
  }

  const bool hasBuff = anyBuff(world, request.Master, [&](Entity entity, const BuffProperties& buff) {
    if (buff.BuffId != request.BuffId) return false;
    // With LayerLimit 3, a buff at layer 1 or 2 gains a layer. At 3 its time starts again, unless
    // BanOverlap forbids it or its time component is disabled. In either case the request's
    // attacker and duration are not used.
    if (buff.Layer < config->LayerLimit) world.initEnd.append(entity, BuffUpdateBuffer{EBuffUpdate::Overlap});
    else if (!config->BanOverlap && world.isEnabled<BuffTimeProperty>(entity))
      world.get<BuffTimeProperty>(entity)->StartTime = world.singleton<GlobalTime>()->Time;
    return true;
  });
  // A creature that has the buff gets no second entity for it, even if nothing was changed above.
  if (!hasBuff) FactoryHelper::CreateBuff(world, request);
}

void BuffHelper::RemoveAllBuff(World& world, Entity creature) {
  anyBuff(world, creature, [&](Entity entity, const BuffProperties&) {
    // Only queues the removal, so the list does not change while it is visited.
    queueRemove(world, entity);
    return false;
  });
}

void BuffHelper::RemoveBuffById(World& world, int buffId, Entity creature) {
  anyBuff(world, creature, [&](Entity entity, const BuffProperties& buff) {
    // Returning false after a match lets the visit reach further buffs with the same id.
    if (buff.BuffId == buffId) queueRemove(world, entity);
    return false;
  });
}

void BuffHelper::RemoveBuffByType(World& world, ::BuffType type, Entity creature) {
  anyBuff(world, creature, [&](Entity entity, const BuffProperties& buff) {
    // Buffs with different ids can share a type, and all of them are removed.
    if (buff.BuffType == type) queueRemove(world, entity);
    return false;
  });
}

} // namespace Combat
