// Benchmarks whole frames of a crowded battle against a plain loop over the same number of records.
#include "bench/goals.h"
#include "tests/game/combat/arena.h"

#include "game/combat/actors/bullets.h"

#include <map>
#include <memory>

using namespace Combat;

namespace {

// A hero with many buffs, surrounded by monsters. Every second monster burns, and there is a flying bullet for every
// four monsters.
struct Crowd : Arena {
  Entity player;
  int bulletCount;

  explicit Crowd(int monsterCount) : bulletCount(monsterCount / 4) {
    config().BulletConfig.add({.Id = kBullet,
                               .ResourceId = kResource,
                               .Scale = 0.5f,
                               .Dist = 20,
                               .Velocity = 6,
                               .PenetratingCount = 20,
                               .DamageFactor = 1});
    player = addHero(vec3(0), 0, 1e6f);
    for (int i = 0; i < monsterCount; ++i) {
      const float angle = static_cast<float>(i) * 2.399963f, distance = 0.6f * std::sqrt(static_cast<float>(i) + 4);
      const Entity created =
          addMonster({distance * std::cos(angle), distance * std::sin(angle), 0}, 1e6f, ECreatureType::Small, kWalker);
      if (i % 2 == 0)
        world.append(created, BuffDotDamage{.BuffId = int(::BuffType::FireDot),
                                            .Interval = 0.5f,
                                            .Damage = 1,
                                            .Attacker = player,
                                            .BuffType = ::BuffType::FireDot});
    }
    for (int i = 0; i < 100; ++i)
      addModifier(player, {.BuffType = ::BuffType(i % 90 + 1), .AddFactor = 0.01f, .CheckInt1 = i});
    runSeconds(3);
  }

  void frame() {
    Random& random = singleton<RandomSeeds>();
    for (int i = count<BulletProperties>(); i < bulletCount; ++i) {
      const float angle = random.unit() * 6.2831853f;
      sendRequest(BulletCreateBuffer{.BulletId = kBullet,
                                     .Direction = {std::cos(angle), std::sin(angle), 0},
                                     .ParentCreature = player,
                                     .AtkValue = {1, 0, ETeamId::Player}});
    }
    runFrames();
    // Clears the requests to show something, because this battle has no views that would read and clear them.
    world.each<Present<List<HybridEvent>>, Present<List<CreateDamageNumberBuffer>>>([](auto& events, auto& numbers) {
      events.clear();
      numbers.clear();
    });
  }
};

void battle(benchmark::State& state) {
  static std::map<int64_t, std::unique_ptr<Crowd>> crowds;
  std::unique_ptr<Crowd>& crowd = crowds[state.range(0)];
  if (!crowd) crowd = std::make_unique<Crowd>(static_cast<int>(state.range(0)));
  for (auto _ : state) crowd->frame();
}
BENCHMARK(battle)->Arg(250)->Arg(1000)->Arg(2000)->Arg(4000);

// Baseline: moves and ages the same number of plain records.
void bare(benchmark::State& state) {
  struct Plain {
    vec3 position{0}, velocity{1, 2, 0};
    float life = 100, timer = 0;
  };
  std::vector<Plain> records(static_cast<std::size_t>(state.range(0)));
  for (auto _ : state) {
    for (Plain& record : records) {
      record.position += record.velocity * 0.016f;
      record.timer += 0.016f;
      if (record.timer > 1) record.life -= record.timer = 0.5f;
    }
    benchmark::DoNotOptimize(records.data());
    benchmark::ClobberMemory();
  }
}
BENCHMARK(bare)->Arg(2000);

} // namespace

// The second goal allows 2 ms for a frame: 1000 times the baseline `bare`, which takes 2 µs on the project's machine.
GOALS({"twice-the-crowd", "battle/4000", "battle/2000", 2.2}, {"crowd-of-2000", "battle/2000", "bare/2000", 1000})
