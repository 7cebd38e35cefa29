// What an item does for the hero who has picked it up.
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

// A hero and what he has picked up in this frame.
struct Haul {
  World& world;
  Entity hero;
  const CreatureProperties& creature;
  vec3 position;
  PickupSkillTag skill; // the one that he has on loan
  int hp = 0, gold = 0, exp = 0;

  float factor(BuffType type) const { return BuffHelper::GetBuffResult(world, hero, type).AddFactor; }
  void notify(EEventCommand command, double param1 = 0, double param2 = 0) const {
    world.frameEnd.append(hero, UIUpdateBuffer{command, param1, param2});
  }
  void trigger(const SkillTriggerData& event) const { SkillHelper::DoSkillTrigger(world, hero, event); }
};

void lendSkill(Haul& haul, const PickupBuffer& item) {
  const int skillId = toInt(item.Param1);
  if (skillId <= 0) return;
  SkillHelper::RemoveSkill(haul.world, haul.hero, haul.skill.SkillId);
  SkillHelper::AddSkill(haul.world, haul.hero, skillId, haul.creature.AtkValue, haul.position);
  haul.skill = {.SkillId = skillId, .ContTime = static_cast<float>(item.Param2)};
  haul.world.frameEnd.put(haul.hero, haul.skill);
}

void lendGun(const Haul& haul, const PickupBuffer& item) {
  const int gunId = toInt(item.Param1);
  if (gunId <= 0) return;
  haul.world.frameEnd.append(haul.hero,
                             CreatureEvents{.Type = ECreatureEvent::ChangeGun, .Param1 = static_cast<float>(gunId)});
  haul.world.frameEnd.put(haul.hero, PickupGunTag{.GunId = gunId, .ContTime = static_cast<float>(item.Param2)});
}

void removeArrows(const Haul& haul, int itemId) {
  auto* arrows = haul.world.get<List<PlayerMapItemInfo>>(haul.hero);
  for (std::size_t i = arrows ? arrows->size() : 0; i-- > 0;)
    if ((*arrows)[i].DropItemId == itemId) {
      arrows->removeAt(i);
      haul.notify(EEventCommand::PickupMapItem, itemId);
    }
}

void apply(Haul& haul, const PickupBuffer& item) {
  switch (item.Action) {
  case EDropItemAction::None:
  case EDropItemAction::AddSkillUI: return;
  case EDropItemAction::AddHp: haul.hp += toInt(item.Param1); return;
  case EDropItemAction::AddGold: haul.gold += toInt(item.Param1); return;
  case EDropItemAction::AddExp: haul.exp += toInt(item.Param1); return;
  case EDropItemAction::Magnet:
    return haul.world.frameEnd.put(haul.hero, PickupMagnetTag{static_cast<float>(item.Param1)});
  case EDropItemAction::CastSkill: return lendSkill(haul, item);
  case EDropItemAction::ChangeGun: return lendGun(haul, item);
  case EDropItemAction::DailyBox1: return haul.notify(EEventCommand::DailyBox1);
  case EDropItemAction::DailyBox2: return haul.notify(EEventCommand::DailyBox2);
  case EDropItemAction::DailyBox3: return haul.notify(EEventCommand::DailyBox3);
  }
  log(Log::Error, formatText("PlayerPickupJob error, 不存在的action:{0}", static_cast<int>(item.Action)));
}

void heal(const Haul& haul) {
  if (haul.hp < 1) return;
  const float more = haul.factor(BuffType::PickHpCount);
  const int hearts = more > 0 ? toInt(static_cast<float>(haul.hp) + more) : haul.hp;
  haul.world.frameEnd.append(haul.hero,
                             CreatureEvents{.Type = ECreatureEvent::Cure, .Param2 = static_cast<float>(hearts)});
  const bool wasWhole = haul.creature.CurHp >= haul.creature.MaxHp;
  for (int i = 0; i < hearts; ++i) haul.trigger({.Type = ESkillTrigger::OnPickHp, .BoolValue1 = wasWhole});
  haul.notify(EEventCommand::PickupHpItem);
}

void earnGold(const Haul& haul) {
  if (haul.gold < 1) return;
  float more = haul.factor(BuffType::GoldFactor);
  if (const float byLostHp = haul.factor(BuffType::GoldFactorByLostHp); byLostHp != 0)
    more += (haul.creature.MaxHp - haul.creature.CurHp) * byLostHp;
  haul.trigger({.Type = ESkillTrigger::OnPickupGold});
  haul.notify(EEventCommand::AddGold, toInt(BuffHelper::CalcFactor(static_cast<float>(haul.gold), more)), haul.gold);
}

void earnExp(const Haul& haul) {
  if (haul.exp < 1) return;
  haul.trigger({.Type = ESkillTrigger::OnPickupExp});
  haul.notify(EEventCommand::AddExp,
              toInt(BuffHelper::CalcFactor(static_cast<float>(haul.exp), haul.factor(BuffType::AddExpFactor))),
              haul.exp);
}

} // namespace

void PlayerPickupSystem::run(World& world) {
  world.each<List<PickupBuffer>, PlayerProperties, CreatureProperties, LocalTransform>(
      [&](Entity hero, List<PickupBuffer>& items, const PlayerProperties&, const CreatureProperties& creature,
          const LocalTransform& transform) {
        if (creature.InDead) return; // they wait for him
        Haul haul{world, hero, creature, transform.position, {}};
        if (world.isEnabled<PickupSkillTag>(hero)) haul.skill = *world.get<PickupSkillTag>(hero);
        for (const PickupBuffer& item : items) {
          removeArrows(haul, item.DropItemId);
          apply(haul, item);
        }
        heal(haul);
        earnGold(haul);
        earnExp(haul);
        items.clear();
        world.setEnabled<List<PickupBuffer>>(hero, false);
      });
}

void PlayerPickupGunSystem::run(World& world) {
  world.each<PickupGunTag, CreatureProperties>([&](Entity hero, PickupGunTag& gun, const CreatureProperties& creature) {
    if (creature.InDead) return;
    gun.Timer += FrameDelta(world);
    if (gun.Timer <= gun.ContTime) return;
    world.frameEnd.setEnabled<PickupGunTag>(hero, false);
    world.frameEnd.append(hero, CreatureEvents{.Type = ECreatureEvent::ChangeGun,
                                               .Param1 = static_cast<float>(creature.DefaultGunId),
                                               .Param2 = 1});
  });
}

void PlayerPickupSkillSystem::run(World& world) {
  world.each<PickupSkillTag>([&](Entity hero, PickupSkillTag& skill) {
    skill.Timer += FrameDelta(world);
    if (skill.Timer <= skill.ContTime) return;
    SkillHelper::RemoveSkill(world, hero, skill.SkillId);
    world.frameEnd.setEnabled<PickupSkillTag>(hero, false);
  });
}

} // namespace Combat
