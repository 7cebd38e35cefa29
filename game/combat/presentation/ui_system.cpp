// The only connection between the battle and the screens. In each frame it sends the battle's events, updates the data
// for the screens, and then executes the commands of the screens.
#include "engine/base/log.h"
#include "engine/base/maths.h"
#include "engine/base/text.h"
#include "engine/ecs/transform.h"
#include "game/combat/actors/buffs.h"
#include "game/combat/actors/states.h"
#include "game/combat/hero/drops.h"
#include "game/combat/hero/skills/skill_helper.h"
#include "game/combat/monsters/monsters.h"
#include "game/combat/presentation/systems.h"
#include "game/combat/world/battle.h"
#include "game/combat/world/cache_helper.h"
#include "game/combat/world/creature_helper.h"
#include "game/combat/world/requests.h"
#include "game/shell/data_transfer.h"
#include "game/shell/math_helper.h"

#include <algorithm>
#include <utility>

namespace Combat {
namespace {

// ---- to the screens

void send(EEventCommand command, float param1 = 0, float param2 = 0, float param3 = 0) {
  DataTransfer::ToLobbyEvents.push_back({command, param1, param2, param3});
}

// Looks through everything that still waits in the queue, so it also finds an event queued in an
// earlier frame or earlier in the same loop of sendEvents.
bool isQueued(EEventCommand command) {
  return std::ranges::any_of(DataTransfer::ToLobbyEvents,
                             [&](const EventData& event) { return event.Command == command; });
}

// Sends the events to the screens, newest first. Skips Dead if such an event is already queued.
void sendEvents(World& world, List<UIUpdateBuffer>& events) {
  // The test reads `i` before lowering it, so the unsigned index never wraps below 0 inside the
  // body. With three events the body sees 2, 1 and 0; with an empty list it doesn't run.
  for (std::size_t i = events.size(); i-- > 0;) {
    const UIUpdateBuffer& event = events[i];
    // The amount in Param2 is taken off the uncollected total before syncBattleState copies that
    // total in the same run, so the screens get the event and the reduced total together.
    if (event.Type == EEventCommand::AddExp) world.singleton<DynamicExpData>()->Uncollected -= toInt(event.Param2);
    if (event.Type == EEventCommand::AddGold) world.singleton<DynamicGoldData>()->Uncollected -= toInt(event.Param2);
    if (event.Type == EEventCommand::Dead && isQueued(event.Type)) continue;
    DataTransfer::ToLobbyEvents.push_back({event.Type, static_cast<float>(event.Param1),
                                           static_cast<float>(event.Param2), static_cast<float>(event.Param3),
                                           static_cast<float>(event.Param4)});
  }
  // Without this, the next frame would send the same events again and subtract their amounts a
  // second time.
  events.clear();
}

// Sends the values in every run, whether or not they have changed. The components are used without
// a null check, so the hero must have both CreatureProperties and LocalPlayerTag.
void sendStatus(World& world, Entity hero) {
  const GlobalTime& time = *world.singleton<GlobalTime>();
  const CreatureProperties& creature = *world.get<CreatureProperties>(hero);
  const LocalPlayerTag& player = *world.get<LocalPlayerTag>(hero);
  const Shield& shield = creature.Shield;
  const vec3 forward = creature.FaceForward;
  const float dpsTime = time.Time - player.DpsStartTime;
  send(EEventCommand::SyncGlobalTime, time.MissionTime, static_cast<float>(time.TotalTime),
       static_cast<float>(world.singleton<GlobalData>()->CurrBossCount));
  send(EEventCommand::SyncPlayerHp, creature.CurHp, creature.MaxHp, creature.ExtraHp);
  send(EEventCommand::SyncPlayerForward, forward.x, forward.y, forward.z);
  // The average since DpsStartTime: 1200 damage in 8 seconds gives 150. ClearPlayerDps sets the
  // start to the current time, so the elapsed time can be 0, and the test then sends 0 instead of
  // dividing by it.
  send(EEventCommand::SyncPlayerDps, dpsTime > 0 ? player.DpsTotalDamage / dpsTime : 0);
  // The third value is the part of the cooldown that is left: a cooldown of 10 with the timer at 4
  // sends 6.
  send(EEventCommand::SyncPlayerShield, shield.Value, shield.MaxValue,
       CreatureHelper::GetShieldCoolDown(world, hero) - shield.RecoveryTimer);
}

void copyAttributes(const PlayerAttrCache& from, const List<PlayerSummonAttrCache>& summons) {
  AttrCache& to = DataTransfer::AttrCache;
  to.Element = from.ElementDamage;
  to.Gun = from.GunDamage;
  to.Range = from.RangeDamage;
  to.ReloadTime = from.ReloadTime;
  to.ShootRate = from.ShootRate;
  to.MoveSpeed = from.MoveSpeed;
  to.ViewRange = from.ViewRange;
  to.PickRange = from.PickRange;
  to.SplitCount = from.SplitCount;
  to.PeneCount = from.PeneCount;
  to.BounceCount = from.BounceCount;
  to.GoldFactor = from.GoldFactor;
  to.FireDamage = from.FireDamage;
  to.FireInterval = from.FireInterval;
  to.IceTime = from.IceTime;
  to.SummonAtkSpeed = from.SummonAtkSpeed;
  to.CurseDamage = from.CurseDamage;
  to.GunCrit = from.GunCrit;
  to.GunCritDmg = from.GunCritDmg;
  to.SummonCrit = from.SummonCrit;
  to.SummonCritDmg = from.SummonCritDmg;
  // Stored by monster id, so if two entries share an id, the later one counts.
  for (const PlayerSummonAttrCache& summon : summons) to.Summons[summon.MonsterId] = static_cast<float>(summon.Damage);
}

// Overwrites the shared state instead of queuing it, so a screen that reads it sees the state of
// the latest run. It has to follow sendEvents, which lowers the uncollected totals copied here.
void syncBattleState(World& world, Entity hero) {
  // Rebuilt from the hero's list each time, so an item that has left the list also loses its
  // arrow.
  DataTransfer::DropItemArrows.clear();
  for (const PlayerMapItemInfo& item : *world.get<List<PlayerMapItemInfo>>(hero))
    DataTransfer::DropItemArrows.push_back({item.DropItemId, item.Pos});
  const GlobalTime& time = *world.singleton<GlobalTime>();
  const GlobalData& data = *world.singleton<GlobalData>();
  DataTransfer::PlayerPos = world.get<LocalTransform>(hero)->position;
  DataTransfer::InPause = time.InPause;
  DataTransfer::TotalTime = static_cast<float>(time.TotalTime);
  DataTransfer::MissionTime = time.MissionTime;
  DataTransfer::Time = time.Time;
  const DynamicExpData& exp = *world.singleton<DynamicExpData>();
  const DynamicGoldData& gold = *world.singleton<DynamicGoldData>();
  DataTransfer::TotalDropExp = exp.TotalDropExp;
  DataTransfer::TotalDropGold = gold.TotalDropGold;
  DataTransfer::UncollectedExp = exp.Uncollected;
  DataTransfer::UncollectedGold = gold.Uncollected;
  DataTransfer::KillBoss = data.KillBoss;
  DataTransfer::EliteCount = data.CurrEliteCount;
  DataTransfer::BossCount = data.CurrBossCount;
  copyAttributes(*world.get<PlayerAttrCache>(hero), *world.get<List<PlayerSummonAttrCache>>(hero));
}

// ---- from the screens

void listEnemies(World& world) {
  // Answers RequestMonsters with one group for each combination of id, type and hit point factor.
  // Three monsters with the same id and type, two with factor 1 and one with factor 1.5, give two
  // groups with counts 2 and 1.
  std::vector<EnemyInfo>& groups = DataTransfer::RuntimeEnemies;
  groups.clear();
  world.each<MonsterProperties, CreatureProperties>(
      [&](const MonsterProperties& monster, const CreatureProperties& creature) {
        const ECreatureType type = creature.Type;
        // Dead creatures, those on the player's team, boxes and fences don't count as enemies.
        if (creature.InDead || creature.AtkValue.Team == ETeamId::Player || type == ECreatureType::Box ||
            type == ECreatureType::Fence)
          return;
        auto group = std::ranges::find_if(groups, [&](const EnemyInfo& group) {
          return group.Id == monster.Id && group.Type == type && !MathHelper::floatNotEqual(group.HpFac, monster.HpFac);
        });
        // `insert` may move the vector's storage, so the iterator it returns has to replace the
        // old one. A new group starts at 0 because the next line counts the monster in both cases.
        if (group == groups.end()) group = groups.insert(group, {monster.Id, type, 0, monster.HpFac});
        ++group->Count;
      });
}

// Leaves out skills that were added by other skills.
void listSkills(World& world) {
  DataTransfer::RuntimeSkills.clear();
  world.each<PlayerProperties, List<SkillEntities>>(
      [&](const PlayerProperties& hero, const List<SkillEntities>& skills) {
        for (const SkillEntities& entry : skills) {
          // An entry may point to an entity that has no SkillTag; it is then left out.
          const SkillTag* skill = world.get<SkillTag>(entry.Value);
          if (skill && !skill->StartInfo.IsFromSkill && !skill->StartInfo.IsBindSkill)
            DataTransfer::RuntimeSkills.push_back({hero.Id, skill->Id});
        }
      });
}

void listBuffs(World& world) {
  // Covers every hero and pairs each buff with the hero's id. Buffs aren't filtered by origin as
  // skills are, and two entries with the same buff id are listed twice.
  DataTransfer::RuntimeBuffs.clear();
  world.each<PlayerProperties, List<BuffEntities>>([&](const PlayerProperties& hero, const List<BuffEntities>& buffs) {
    for (const BuffEntities& entry : buffs)
      if (const BuffProperties* buff = world.get<BuffProperties>(entry.Value))
        DataTransfer::RuntimeBuffs.push_back({hero.Id, buff->BuffId});
  });
}

// Returns the first hero with this id, or a null entity, which the callers must test for. The
// callback keeps running after a match, so `!found` prevents a later hero from replacing the
// first.
Entity findHero(World& world, int id) {
  Entity found;
  world.each<PlayerProperties>([&](Entity entity, const PlayerProperties& hero) {
    if (!found && hero.Id == id) found = entity;
  });
  return found;
}

void playChoiceEffect(World& world, Entity hero, int rarity) {
  constexpr int kDefaultEffect = 156, kFirstRarityEffect = 157;
  // Rarities 2, 3 and 4 map to effects 157, 158 and 159: for 3, 157 + 3 - 2 = 158. Any other
  // rarity gets 156.
  const int effect = rarity >= 2 && rarity <= 4 ? kFirstRarityEffect + rarity - 2 : kDefaultEffect;
  Request(world, EffectCreateBuffer{.ResourceId = effect, .Parent = hero});
}

// `quiet` omits the effect and the sound. Used for levels that the player had already reached before resuming the
// fight.
void celebrateLevel(World& world, Entity hero, bool quiet) {
  // Has to come before the test of `quiet`, so that skills which react to a new level also run for
  // levels reached earlier.
  SkillHelper::DoSkillTrigger(world, hero, {.Type = ESkillTrigger::OnLevelUp});
  if (quiet) return;
  const PlayerConfig* config = CacheHelper::GetPlayerConfig(world, world.get<PlayerProperties>(hero)->Id);
  if (!config) return;
  if (config->UpgradeEffect > 0)
    Request(world, EffectCreateBuffer{.ResourceId = config->UpgradeEffect, .Parent = hero});
  if (config->UpgradeSound > 0) Request(world, PlaySoundBuffer{config->UpgradeSound});
}

void spawnTestMonster(World& world, vec3 position, const EventData& event) {
  const auto type = static_cast<ECreatureType>(toInt(event.Param2));
  // The type arrives as a plain number. A number without a named constant has an empty name and is
  // refused here, before it can reach the request.
  if (enumName(type).empty())
    return log(Log::Error, formatText("Can't add a monster: unknown creature type {0}", toInt(event.Param2)));
  // A hit point factor of 0 or below is replaced by 1, while 2.5 is kept.
  Request(world, CreateMonsterBuffer{.MonsterId = toInt(event.Param1),
                                     .BornPos = position + kBossOffset,
                                     .Type = type,
                                     .HpFac = event.Param3 > 0 ? event.Param3 : 1,
                                     .BTest = true});
}

// Besides the lasting state, sets only the tag for the chosen direction. The other tag keeps its
// value.
void pause(GlobalTime& time, bool paused) {
  time.InPause = paused;
  (paused ? time.PauseTag : time.UnpauseTag) = true;
}

// The meaning of the parameters depends on the command. They are converted to integers once here,
// and commands that need fractions read the event itself.
void handleCommand(World& world, Entity hero, const EventData& event) {
  const int param1 = toInt(event.Param1), param2 = toInt(event.Param2);
  const auto isOne = [](float number) { return toInt(number) == 1; };
  CreatureProperties& creature = *world.get<CreatureProperties>(hero);
  const vec3 position = world.get<LocalTransform>(hero)->position;
  GlobalTime& time = *world.singleton<GlobalTime>();
  const auto queueEvent = [&](const CreatureEvents& creatureEvent) { world.frameEnd.append(hero, creatureEvent); };

  switch (event.Command) {
  case EEventCommand::Pause: return pause(time, true);
  case EEventCommand::Unpause: return pause(time, false);
  case EEventCommand::ResetHp:
    return queueEvent({ECreatureEvent::ResetHp, {}, event.Param1, event.Param2, event.Param3});
  case EEventCommand::AddDropItem:
    // Param2 is the distance in front of the hero: 3 puts the item three units along the direction
    // he faces, 0 at his own position.
    return Request(world, DropItemCreateBuffer{.DropItemId = param1,
                                               .Pos = position + creature.FaceForward * event.Param2,
                                               .Count = 1,
                                               .RandomRange = 0.2f});
  case EEventCommand::AddSkill:
    // The hero who learns the skill is found by the id in param2, but the attack values and the
    // position come from the hero passed to this function. An unknown id makes the command do
    // nothing.
    if (const Entity learner = findHero(world, param2))
      SkillHelper::AddSkill(world, learner, param1, creature.AtkValue, position);
    return;
  case EEventCommand::RemoveSkill:
    if (const Entity skillOwner = findHero(world, param2)) SkillHelper::RemoveSkill(world, skillOwner, param1);
    return;
  case EEventCommand::Revive: return world.frameEnd.put(hero, EnterReviveTag{param1});
  case EEventCommand::OnSelectSkill: return playChoiceEffect(world, hero, param1);
  case EEventCommand::ClickSkillJoystick:
    return SkillHelper::DoSkillTrigger(world, hero, {.Type = ESkillTrigger::PressKey});
  case EEventCommand::UpgradeLevel: return celebrateLevel(world, hero, isOne(event.Param1));
  // Writes the hit points directly instead of queuing an event as ResetHp does. The maximum is
  // kept at 1 or more, so a param2 of 0 gives 1.
  case EEventCommand::ResumeFightHp:
    creature.CurHp = static_cast<float>(param1);
    creature.MaxHp = static_cast<float>(std::max(param2, 1));
    creature.ExtraHp = static_cast<float>(toInt(event.Param3));
    return;
  // Replaces the whole component, so the damage total returns to its default together with the new
  // start time. Keeping the old total would distort the next average.
  case EEventCommand::ClearPlayerDps: *world.get<LocalPlayerTag>(hero) = {.DpsStartTime = time.Time}; return;
  case EEventCommand::RequestMonsters: return listEnemies(world);
  case EEventCommand::ManualShield: return queueEvent({ECreatureEvent::ManualShield});
  case EEventCommand::ChangeGun: return queueEvent({ECreatureEvent::ChangeGun, {}, static_cast<float>(param1)});
  case EEventCommand::RequestSkillList: return listSkills(world);
  case EEventCommand::RequestBuffList: return listBuffs(world);
  case EEventCommand::AddMonster: return spawnTestMonster(world, position, event);
  case EEventCommand::SettingChange: {
    SettingData& setting = *world.singleton<SettingData>();
    setting.BanHurtNumber = isOne(event.Param1);
    setting.EffectAlpha = isOne(event.Param2);
    setting.LowEffect = isOne(event.Param4);
    return;
  }
  // Commands without a case are ignored. The same enum also names the events that go to the
  // screens.
  default: return;
  }
}

} // namespace

void InitFailedSystem::run(World& world) {
  // `exchange` sets the flag and returns its old value, so the event is sent in the first run
  // only.
  if (!std::exchange(world.singleton<GlobalInitFailed>()->Reported, true)) send(EEventCommand::InitFailed);
}

void UISystem::run(World& world) {
  const Entity hero = LocalPlayer(world);
  // Events and state go out before the commands are handled, so a change made by a command, such
  // as a pause, shows in the copied state only in the next run. The lists that the screens request
  // are filled at once.
  sendEvents(world, *world.get<List<UIUpdateBuffer>>(hero));
  sendStatus(world, hero);
  syncBattleState(world, hero);
  // The loop holds references into this queue, so a handler must not add to it. Clearing it
  // afterwards makes each command run once.
  for (const EventData& event : DataTransfer::ToBattleEvents) handleCommand(world, hero, event);
  DataTransfer::ToBattleEvents.clear();
}

} // namespace Combat
