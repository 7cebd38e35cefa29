// Applies the effects of collected items to the hero.
#include "engine/base/log.h"
#include "engine/base/maths.h"
#include "engine/base/text.h"
#include "engine/ecs/transform.h"
#include "game/combat/actors/buff_helper.h"
#include "game/combat/actors/states.h"
#include "game/combat/hero/drops.h"
#include "game/combat/hero/hero_systems.h"
#include "game/combat/hero/skills/skill_helper.h"
#include "game/combat/world/battle.h"
#include "game/shell/data_transfer.h"

namespace Combat {
namespace {

// A hero, and the totals of the items collected in this frame.
struct PickupContext {
  // Applies the items that a hero has collected and ends temporary guns and skills when their time
  // is up. PlayerPickupSystem builds a PickupContext for each living hero and passes it through
  // apply for every item: hit points, gold and experience are only added up there, other actions
  // take effect or are queued directly. heal, earnGold and earnExp then settle the totals once.
  // The two timer systems work on the tags that the temporary items put on the hero.
  World& world;
  Entity hero;
  const CreatureProperties& creature;
  vec3 position;
  // Kept up to date while the items are applied, since the tag on the hero changes only at the end
  // of the frame.
  PickupSkillTag skill; // the temporary skill that the hero has now
  int hp = 0, gold = 0, exp = 0;

  float factor(BuffType type) const { return BuffHelper::GetBuffResult(world, hero, type).AddFactor; }
  void notify(EEventCommand command, double param1 = 0, double param2 = 0) const {
    world.frameEnd.append(hero, UIUpdateBuffer{command, param1, param2});
  }
  void trigger(const SkillTriggerData& event) const { SkillHelper::DoSkillTrigger(world, hero, event); }
};

void grantTemporarySkill(PickupContext& pickup, const PickupBuffer& item) {
  const int skillId = toInt(item.Param1);
  if (skillId <= 0) return;
  // The old temporary skill goes first, so that a hero has one at a time.
  SkillHelper::RemoveSkill(pickup.world, pickup.hero, pickup.skill.SkillId);
  SkillHelper::AddSkill(pickup.world, pickup.hero, skillId, pickup.creature.AtkValue, pickup.position);
  // Stored in the context too: if a second skill item follows in the same frame, it finds and
  // removes this skill.
  pickup.skill = {.SkillId = skillId, .ContTime = static_cast<float>(item.Param2)};
  pickup.world.frameEnd.put(pickup.hero, pickup.skill);
}

void grantTemporaryGun(const PickupContext& pickup, const PickupBuffer& item) {
  const int gunId = toInt(item.Param1);
  if (gunId <= 0) return;
  pickup.world.frameEnd.append(pickup.hero,
                               CreatureEvents{.Type = ECreatureEvent::ChangeGun, .Param1 = static_cast<float>(gunId)});
  // Replaces the tag of an earlier temporary gun, so the duration of the latest item counts.
  pickup.world.frameEnd.put(pickup.hero, PickupGunTag{.GunId = gunId, .ContTime = static_cast<float>(item.Param2)});
}

void removeArrows(const PickupContext& pickup, int itemId) {
  auto* arrows = pickup.world.get<List<PlayerMapItemInfo>>(pickup.hero);
  // Runs backward, so that removing an entry does not disturb those still to be visited. Without a
  // list, i starts at 0 and the loop body never runs.
  for (std::size_t i = arrows ? arrows->size() : 0; i-- > 0;)
    if ((*arrows)[i].DropItemId == itemId) {
      arrows->removeAt(i);
      pickup.notify(EEventCommand::PickupMapItem, itemId);
    }
}

void apply(PickupContext& pickup, const PickupBuffer& item) {
  switch (item.Action) {
  case EDropItemAction::None:
  case EDropItemAction::AddSkillUI: return;
  case EDropItemAction::AddHp: pickup.hp += toInt(item.Param1); return;
  case EDropItemAction::AddGold: pickup.gold += toInt(item.Param1); return;
  case EDropItemAction::AddExp: pickup.exp += toInt(item.Param1); return;
  case EDropItemAction::Magnet:
    return pickup.world.frameEnd.put(pickup.hero, PickupMagnetTag{static_cast<float>(item.Param1)});
  case EDropItemAction::CastSkill: return grantTemporarySkill(pickup, item);
  case EDropItemAction::ChangeGun: return grantTemporaryGun(pickup, item);
  case EDropItemAction::DailyBox1: return pickup.notify(EEventCommand::DailyBox1);
  case EDropItemAction::DailyBox2: return pickup.notify(EEventCommand::DailyBox2);
  case EDropItemAction::DailyBox3: return pickup.notify(EEventCommand::DailyBox3);
  }
  // Each known action returns above, so only values outside the listed ones get here.
  log(Log::Error, formatText("PlayerPickupJob error, 不存在的action:{0}", static_cast<int>(item.Action)));
}

void heal(const PickupContext& pickup) {
  if (pickup.hp < 1) return;
  // This bonus is a number of hearts to add, not a share: 2 collected plus a bonus of 1 gives 3.
  const float bonus = pickup.factor(BuffType::PickHpCount);
  const int hearts = bonus > 0 ? toInt(static_cast<float>(pickup.hp) + bonus) : pickup.hp;
  pickup.world.frameEnd.append(pickup.hero,
                               CreatureEvents{.Type = ECreatureEvent::Cure, .Param2 = static_cast<float>(hearts)});
  // The cure is only queued at this point, so this is the state before healing, and each trigger
  // below receives the same value. A hero with CurHp and MaxHp both 0 counts as full.
  const bool wasFull = pickup.creature.CurHp >= pickup.creature.MaxHp;
  // Skills are triggered once for each heart, bonus hearts included, whereas gold and experience
  // trigger once per frame.
  for (int i = 0; i < hearts; ++i) pickup.trigger({.Type = ESkillTrigger::OnPickHp, .BoolValue1 = wasFull});
  pickup.notify(EEventCommand::PickupHpItem);
}

void earnGold(const PickupContext& pickup) {
  if (pickup.gold < 1) return;
  float bonus = pickup.factor(BuffType::GoldFactor);
  // Adds a share for each lost hit point: 0.25 plus 2 lost points * 0.125 gives 0.5, so 10 gold
  // becomes 15.
  if (const float byLostHp = pickup.factor(BuffType::GoldFactorByLostHp); byLostHp != 0)
    bonus += (pickup.creature.MaxHp - pickup.creature.CurHp) * byLostHp;
  pickup.trigger({.Type = ESkillTrigger::OnPickupGold});
  // The UI gets both numbers, first the gold with the bonus, then the collected amount.
  pickup.notify(EEventCommand::AddGold, toInt(BuffHelper::CalcFactor(static_cast<float>(pickup.gold), bonus)),
                pickup.gold);
}

void earnExp(const PickupContext& pickup) {
  if (pickup.exp < 1) return;
  pickup.trigger({.Type = ESkillTrigger::OnPickupExp});
  // Sends the amount with and without the bonus, in the same order as for gold.
  pickup.notify(EEventCommand::AddExp,
                toInt(BuffHelper::CalcFactor(static_cast<float>(pickup.exp), pickup.factor(BuffType::AddExpFactor))),
                pickup.exp);
}

} // namespace

void PlayerPickupSystem::run(World& world) {
  world.each<List<PickupBuffer>, PlayerProperties, CreatureProperties, LocalTransform>(
      [&](Entity hero, List<PickupBuffer>& items, const PlayerProperties&, const CreatureProperties& creature,
          const LocalTransform& transform) {
        if (creature.InDead) return; // the items are applied after the revival
        PickupContext pickup{world, hero, creature, transform.position, {}};
        if (world.isEnabled<PickupSkillTag>(hero)) pickup.skill = *world.get<PickupSkillTag>(hero);
        for (const PickupBuffer& item : items) {
          removeArrows(pickup, item.DropItemId);
          apply(pickup, item);
        }
        // These come after the loop so that several items of one kind give a single UI entry with
        // their total.
        heal(pickup);
        earnGold(pickup);
        earnExp(pickup);
        // Reached only by living heroes. The list has to be emptied here, or the same items would
        // be applied again.
        items.clear();
        world.setEnabled<List<PickupBuffer>>(hero, false);
      });
}

void PlayerPickupGunSystem::run(World& world) {
  world.each<PickupGunTag, CreatureProperties>([&](Entity hero, PickupGunTag& gun, const CreatureProperties& creature) {
    // The time of a temporary gun stands still while the hero is dead.
    if (creature.InDead) return;
    gun.Timer += FrameDelta(world);
    if (gun.Timer <= gun.ContTime) return;
    world.frameEnd.setEnabled<PickupGunTag>(hero, false);
    // Goes back to the hero's default gun, not to the one held before the pickup.
    world.frameEnd.append(hero, CreatureEvents{.Type = ECreatureEvent::ChangeGun,
                                               .Param1 = static_cast<float>(creature.DefaultGunId),
                                               .Param2 = 1});
  });
}

void PlayerPickupSkillSystem::run(World& world) {
  world.each<PickupSkillTag>([&](Entity hero, PickupSkillTag& skill) {
    // Unlike the gun's timer, this one has no test for death and keeps counting.
    skill.Timer += FrameDelta(world);
    if (skill.Timer <= skill.ContTime) return;
    SkillHelper::RemoveSkill(world, hero, skill.SkillId);
    world.frameEnd.setEnabled<PickupSkillTag>(hero, false);
  });
}

} // namespace Combat
