// Sets up a battle from the lobby's parameters and the table rows of its mission and scene.
#include "engine/base/log.h"
#include "engine/base/maths.h"
#include "game/combat/monsters/spawn_tables.h"
#include "game/combat/world/battle.h"
#include "game/combat/world/systems.h"
#include "game/shell/battle_tables.h"
#include "game/shell/data_transfer.h"
#include "game/shell/x_game_setting.h"

#include <algorithm>
#include <string>

namespace Combat {
namespace {

// Saved fights are read from files, so their numbers are limited to what a battle can handle.
constexpr int kMaxSavedNumber = 1'000'000'000;
// Limit for all saved groups together, not for each one.
constexpr int kMaxSavedMonsters = 1000;

// Negative numbers become 0.
int clampSaved(int number) { return std::clamp(number, 0, kMaxSavedNumber); }

// The numbers that go through clampSaved() come from the saved state. The rest is taken over as it
// is, apart from the map limits.
GlobalData missionData(const MissionParam& param, const MissionDeploy& mission, const SceneDeploy& scene) {
  GlobalData data;
  data.MissionId = param.MissionId;
  data.TemplateId = mission.TemplateId;
  data.PoolId = mission.PoolId;
  data.EliteWordCount = mission.EliteWordCount;
  data.StartExp = clampSaved(param.StartExp);
  data.StartGold = clampSaved(param.StartGold);
  data.StartDropExp = clampSaved(param.StartDropExp);
  data.StartDropGold = clampSaved(param.StartDropGold);
  // A negative limit is stored as 0.
  data.MapWidthLimit = std::max(scene.WidthLimit, 0);
  data.MapHeightLimit = std::max(scene.HeightLimit, 0);
  data.MapChunkSize = scene.MapChunkSize;
  data.CityLevel = param.CityLevel;
  data.Type = param.Type;
  data.PlayerProps = param.PlayerProps;
  data.MonsterProps = param.MonsterProps;
  data.IsResume = param.IsResume;
  data.TimePauseBoss = mission.TimePauseBoss;
  data.KillBoss = clampSaved(param.StartKillBoss);
  return data;
}

// A `start` above 0 means that the battle continues from a saved moment.
GlobalTime initialClock(const MissionParam& param, int totalTime) {
  const float start = std::clamp(param.StartSec, 0.0f, 1e6f);
  GlobalTime time;
  time.Time = start;
  // The mission time stays at least one second below the total, so that a resumed battle doesn't
  // begin at its end. With a start of 700 and a total of 600 it becomes 599, while Time remains
  // 700.
  time.MissionTime = start > 0 ? std::min(start, float(totalTime - 1)) : 0;
  time.TotalTime = totalTime;
  time.TimeFactor = param.TimeFactor;
  // A new battle waits until second 30. One resumed at second 120 waits until 135, which gives the
  // player 15 seconds.
  time.DynamicSpawnStartTime = start > 0 ? start + 15 : 30;
  return time;
}

void addHeroes(World& world, const std::vector<HeroData>& heroes) {
  for (const HeroData& hero : heroes)
    world.initEnd.append(GlobalEntity(world),
                         InitCharacters{hero.HeroId, hero.GunId, hero.Props, hero.Sacrifice, hero.Weak});
}

// Groups are served in their saved order until the limit is used up. Invalid entries are logged
// and don't stop the battle from starting.
void addSavedMonsters(World& world, const std::vector<EnemyInfo>& enemies) {
  int remaining = kMaxSavedMonsters;
  for (const EnemyInfo& enemy : enemies) {
    // `remaining` never becomes negative, which keeps the bounds of clamp valid. Two groups of 600
    // become 600 and 400, and later groups get 0.
    const int count = std::clamp(enemy.Count, 0, remaining);
    // A number from a file can be cast to the enum without naming one of its values. Such a type
    // has no name and is rejected.
    const bool isKnownType = !enumName(enemy.Type).empty();
    if (!isKnownType || count != enemy.Count)
      log(Log::Error, "The saved fight has an invalid monster count or type: " + std::to_string(enemy.Count) +
                          " monsters " + std::to_string(enemy.Id) + " of type " + std::to_string(int(enemy.Type)));
    // A group that was only shortened is still added with its reduced count.
    if (!isKnownType || count == 0) continue;
    world.initEnd.append(GlobalEntity(world), StartMonsters{enemy.Id, enemy.Type, count, enemy.HpFac});
    remaining -= count;
  }
}

} // namespace

void GlobalInitialSystem::run(World& world) {
  const MissionParam& param = DataTransfer::Params;
  const Entity global = GlobalEntity(world);
  CommandBuffer& changes = world.initEnd;
  // Dropped before the checks, so the setup is not requested again after a failure either.
  changes.drop<GlobalInitTag>(global);

  const MissionDeploy* mission = MissionDeploy::GetDeploy(param.MissionId);
  const SceneDeploy* scene = SceneDeploy::GetDeploy(param.SceneId);
  // The later steps rely on both rows and on a positive chunk size, so this check must come before
  // them. On failure the global entity gets GlobalInitFailed instead of GlobalInitialized.
  if (!mission || !scene || !(scene->MapChunkSize > 0) || mission->SpawnTimeline.empty()) {
    log(Log::Error, "Mission " + std::to_string(param.MissionId) + " in scene " + std::to_string(param.SceneId) +
                        " can't begin: a row, the mission's timeline or the scene's MapChunkSize is missing");
    changes.put(global, GlobalInitFailed{});
    return;
  }
  const std::vector<const SpawnTimelineDeploy*> timeline = mission->GetSpawnTimeLine();
  // The mission can name a timeline for which no rows are found. The battle then lasts one second
  // and aims at no experience, and back() isn't called on an empty vector.
  const int totalTime = timeline.empty() ? 1 : timeline.back()->Sec;
  const int wantedExp = timeline.empty() ? 0 : DataTransfer::GetLevelExp(timeline.back()->Level);
  // A bonus of 0.2 turns 1000 gold into 1200. Zero or a negative bonus leaves the amount
  // unchanged.
  const float goldFactor = param.PlayerProps.GoldFac > 0 ? 1 + param.PlayerProps.GoldFac : 1;
  const float gold = param.TotalDropGold * goldFactor;
  const GlobalData data = missionData(param, *mission, *scene);

  // The length of the first frame seeds the random source.
  changes.put(global, RandomSeeds{Random::seeded(uint32_t(toInt(FrameDelta(world) * 10'000'000.0f)))});
  changes.put(global, data);
  changes.put(global, MapGenerateSystem::CreateMap(*scene));
  changes.put(global, initialClock(param, totalTime));
  // The amounts already dropped start from the limited values in `data`, not from the raw
  // parameters.
  changes.put(global, DynamicExpData{.TotalExp = wantedExp, .TotalDropExp = data.StartExp});
  changes.put(global, DynamicGoldData{.TotalGold = gold, .TotalDropGold = data.StartGold});
  changes.put(global, GlobalMonsterPause{});
  // Added in a disabled state. CreateMonster enables it when a boss appears.
  changes.put(global, GlobalClearMonsterTag{}, false);
  changes.put(global, InputProperties{});
  changes.put(global, SettingData{.EffectAlpha = XGameSetting::EffectAlpha,
                                  .BanHurtNumber = XGameSetting::BanHurtNumber,
                                  .LowEffect = XGameSetting::LowEffect});
  changes.put(global, SpawnTimelineInitTag{});
  changes.put(global, GlobalInitialized{});
  addHeroes(world, param.Heroes);
  addSavedMonsters(world, param.StartEnemies);

  // Receives the gold with the player's bonus included, the same total as in DynamicGoldData.
  CacheHelper::RebuildTimelineTab(world, timeline, gold, param);
  CacheHelper::RebuildSpawnPool(world, param);
  CacheHelper::RebuildSpawnTemplate(world);
}

} // namespace Combat
