// Advances the battle clock, stops animations while the battle is paused, and counts down the pause of the monsters.
#include "game/combat/monsters/monsters.h"
#include "game/combat/presentation/views.h"
#include "game/combat/world/battle.h"
#include "game/combat/world/creature.h"
#include "game/combat/world/requests.h"
#include "game/combat/world/systems.h"

namespace Combat {
namespace {

// Turns one-shot pause and unpause tags into changes of the animation factor FpsFactor, the light
// and the sound. The pause of the whole battle (InPause) and that of the monsters (InMonsterPause)
// share this factor, so endPause checks InMonsterPause before it lets monsters move. Each run
// moves the clock first, then handles the battle's tags, then the monsters' tags, and last the
// timer, whose expiry sets a tag for the next run.
void advanceClock(GlobalTime& time, const GlobalData& mission, float delta) {
  if (time.InPause) return;
  time.Time += delta;
  const bool waitsForBoss = mission.TimePauseBoss && mission.CurrBossCount > 0;
  // Time runs on while a boss holds up MissionTime. With a delta of 0.02 and a TimeFactor of 1.5,
  // Time gains 0.02 and MissionTime 0.03; a factor of 0 or less counts as 1.
  if (!waitsForBoss) time.MissionTime += delta * (time.TimeFactor > 0 ? time.TimeFactor : 1);
}

void stopMonsters(World& world) {
  world.each<MonsterProperties, MatCommon>([](MonsterProperties&, MatCommon& view) { view.FpsFactor = 0; });
}

// Lets all monsters move again, except those that are frozen by a buff.
void resumeMonsters(World& world) {
  world.each<MonsterProperties, MatCommon, CreatureProperties>(
      [](MonsterProperties&, MatCommon& view, CreatureProperties& creature) {
        if (!creature.InFreeze) view.FpsFactor = 1;
      });
}

void beginPause(World& world) {
  world.each<MatCommon>([](MatCommon& view) { view.FpsFactor = 0; });
  world.each<PlayerProperties, CreatureProperties>(
      [](PlayerProperties&, CreatureProperties& hero) { hero.InMove = false; });
}

void endPause(World& world) {
  // Monsters are left out because their own pause may still be running; in that case they stay at
  // 0 until endMonsterPause.
  world.each<MatCommon, Not<MonsterProperties>>([](MatCommon& view) { view.FpsFactor = 1; });
  if (!world.singleton<GlobalMonsterPause>()->InMonsterPause) resumeMonsters(world);
}

void beginMonsterPause(World& world, int sound) {
  stopMonsters(world);
  world.initEnd.append(LocalPlayer(world), HybridEvent{EHybridEvent::SetGlobalLight, 0.87f, 0.41f, 0.51f, 1});
  Request(world, PlaySoundBuffer{.PauseBgm = true});
  Request(world, PlaySoundBuffer{.SoundId = sound, .IsLoop = true});
}

void endMonsterPause(World& world, int sound) {
  resumeMonsters(world);
  world.initEnd.append(LocalPlayer(world), HybridEvent{EHybridEvent::ResetGlobalLight});
  // The loop is stopped by its id, so SoundId must not change between the start and the end of the
  // pause.
  Request(world, PlaySoundBuffer{.SoundId = sound, .IsStop = true});
  Request(world, PlaySoundBuffer{.ResumeBgm = true});
}

} // namespace

void GlobalPauseSystem::run(World& world) {
  const float delta = FrameDelta(world);
  GlobalTime& time = *world.singleton<GlobalTime>();
  advanceClock(time, *world.singleton<GlobalData>(), delta);
  // Reading the tag also clears it, so one request takes effect once.
  if (std::exchange(time.PauseTag, false)) beginPause(world);
  // If the battle was paused again in the same frame, it stays paused.
  if (std::exchange(time.UnpauseTag, false) && !time.InPause) endPause(world);

  GlobalMonsterPause& monsterPause = *world.singleton<GlobalMonsterPause>();
  if (std::exchange(monsterPause.PauseMonsterTag, false)) beginMonsterPause(world, monsterPause.SoundId);
  if (std::exchange(monsterPause.UnpauseMonsterTag, false)) endMonsterPause(world, monsterPause.SoundId);
  // The monsters' timer stands still while the whole battle is paused.
  if (!monsterPause.InMonsterPause || time.InPause) return;
  monsterPause.Timer += delta;
  if (monsterPause.Timer > monsterPause.ContTime) {
    monsterPause.InMonsterPause = false;
    // The tags were already handled above, so the monsters resume in the next run.
    monsterPause.UnpauseMonsterTag = true;
  }
}

} // namespace Combat
