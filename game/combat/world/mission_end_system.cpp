// Detects the victory, collects the drops, and reports the victory about 5 s later. PlayerDeadSystem handles defeat.
#include "engine/ecs/transform.h"
#include "game/combat/hero/drops.h"
#include "game/combat/monsters/monsters.h"
#include "game/combat/presentation/views.h"
#include "game/combat/world/battle.h"
#include "game/combat/world/cache_helper.h"
#include "game/combat/world/creature.h"
#include "game/combat/world/systems.h"
#include "game/shell/data_transfer.h"
#include "game/shell/math_helper.h"

namespace Combat {
namespace {

// Leads a won mission through the values 0 to 3 of MissionEndStep: running, won, drops collected,
// reported. Each run recounts bosses and elites first, because isWon relies on the counts. Small
// monsters are not killed here directly: MissionEndSystem enables GlobalClearMonsterTag, and
// MissionClearMonsterSystem uses the tag up and sends the monsters to their death.
void countBosses(World& world, GlobalData& mission) {
  // The counts are rebuilt from zero in each run. GlobalPauseSystem also reads CurrBossCount, to
  // hold up MissionTime during a boss fight.
  mission.CurrBossCount = mission.CurrEliteCount = 0;
  world.each<MonsterProperties, CreatureProperties>([&](MonsterProperties&, CreatureProperties& creature) {
    mission.CurrBossCount += creature.Type == ECreatureType::Boss;
    mission.CurrEliteCount += creature.Type == ECreatureType::Elite;
  });
}

// Slime missions are won by time alone and Daily missions by three boss kills. Others need the
// time, a boss kill and no boss or elite left; the kill is required because CurrBossCount is also
// 0 before the first boss appears.
bool isWon(const GlobalData& mission, const GlobalTime& time) {
  if (mission.Type == EChallengeType::Slime) return time.Time >= time.TotalTime;
  if (mission.Type == EChallengeType::Daily) return mission.KillBoss >= 3;
  const float factor = time.TimeFactor > 0 ? time.TimeFactor : 1;
  // Uses Time, not MissionTime, which may stand still during a boss fight. With a TotalTime of 300
  // and a factor of 2, the condition holds from Time 152.5.
  return time.Time * factor >= time.TotalTime + 5 && mission.KillBoss >= 1 && mission.CurrBossCount == 0 &&
         mission.CurrEliteCount == 0;
}

bool isAutoCollected(EDropItemAction action) {
  return action == EDropItemAction::AddGold || action == EDropItemAction::DailyBox1 ||
         action == EDropItemAction::DailyBox2 || action == EDropItemAction::DailyBox3;
}

void killSmallMonsters(World& world) { world.setEnabled<GlobalClearMonsterTag>(GlobalEntity(world), true); }

// Makes gold and daily boxes that are still on the ground fly to the hero.
void collectDrops(World& world) {
  world.each<DropItemProperties>([&](Entity item, DropItemProperties& properties) {
    const DropItemConfig* config = CacheHelper::GetDropItemConfig(world, properties.Id);
    if (!config || !isAutoCollected(config->Action)) return;
    // The changes are queued in frameEnd instead of being made while the items are being visited.
    world.frameEnd.setEnabled<DropItemIdleTag>(item, false);
    world.frameEnd.put(item, DropItemFlyTag{.Speed = config->Speed});
  });
}

} // namespace

void MissionEndSystem::run(World& world) {
  GlobalData& mission = *world.singleton<GlobalData>();
  countBosses(world, mission);
  // The timer restarts with each step, so the limits of 2 s and 3 s below add up to the whole
  // delay.
  const auto enterStep = [&](int step) {
    mission.MissionEndStep = step;
    mission.MissionEndTimer = 0;
  };
  // The victory is tested only in step 0, so it is announced once and a boss that appears later
  // can't undo it.
  if (mission.MissionEndStep == 0 && isWon(mission, *world.singleton<GlobalTime>())) {
    enterStep(1);
    world.frameEnd.append(LocalPlayer(world), HybridEvent{EHybridEvent::Sunrise});
    world.frameEnd.append(LocalPlayer(world),
                          UIUpdateBuffer{EEventCommand::BattleNotice, double(EBattleNotice::Sunrise)});
    killSmallMonsters(world);
  }
  if (mission.MissionEndStep != 1 && mission.MissionEndStep != 2) return;

  mission.MissionEndTimer += FrameDelta(world);
  if (mission.MissionEndStep == 1 && mission.MissionEndTimer > 2) {
    collectDrops(world);
    killSmallMonsters(world); // kills the monsters that were created after the victory
    enterStep(2);
  } else if (mission.MissionEndStep == 2 && mission.MissionEndTimer > 3) {
    world.frameEnd.append(LocalPlayer(world), UIUpdateBuffer{EEventCommand::MissionWin});
    // Step 3 matches no branch in later runs, so MissionWin is sent once.
    enterStep(3);
  }
}

void MissionClearMonsterSystem::run(World& world) {
  const Entity global = GlobalEntity(world);
  if (!world.isEnabled<GlobalClearMonsterTag>(global)) return;
  // Cleared before the kills, so one request clears the field once; requests made before this
  // system runs merge into one.
  world.setEnabled<GlobalClearMonsterTag>(global, false);
  const vec3 hero = world.get<LocalTransform>(LocalPlayer(world))->position;
  world.each<MonsterProperties, CreatureProperties, LocalTransform>(
      [&](Entity monster, MonsterProperties&, CreatureProperties& creature, LocalTransform& transform) {
        // Bosses and elites are spared, and so are small monsters that fight for another team.
        if (creature.Type != ECreatureType::Small || creature.AtkValue.Team != ETeamId::Monster) return;
        world.frameEnd.put(monster, EnterDieTag{.HitForward = MathHelper::GetForward(transform.position, hero)});
      });
}

} // namespace Combat
