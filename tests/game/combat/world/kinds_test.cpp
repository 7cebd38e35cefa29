// Tests that a single file can add a skill action, a buff and a movement mode, and that tables can then use them by
// name.
#include "engine/base/log.h"
#include "game/combat/actors/buff_types.h"
#include "game/combat/hero/skills/actions.h"
#include "game/combat/monsters/movement.h"
#include "game/combat/world/cache_helper.h"
#include "tests/game/combat/hero/skill_fixture.h"

using namespace Combat;

namespace {

// The cells after the action's name fill the fields in the order given to FIELDS: {Yawn, 3, 1}
// means a Length of 3 and a Volume of 1. The 2 in the fault points at the second of them, Volume.
struct Yawn {
  float Length = 0;
  int Volume = 0;
  FIELDS(Yawn, Length, Volume)
  Fault Check() const { return Volume > 0 ? Fault{} : Fault{2, "must be above 0"}; }
};
// Takes Length from the target's hit points. A Volume above 9 is still valid for Check() but logs
// an error, which gives the test of error messages something to provoke.
void act(const ActionContext& c, const Yawn& p) {
  if (p.Volume > 9) log(Log::Error, "too loud");
  creature(c, c.target)->CurHp -= p.Length;
}
ACTION(Yawn)

struct Sleepy {
  // Takes up the first parameter of the row, so that AddFactor is read from Param2.
  Unused First;
  float AddFactor = 0;
  FIELDS(Sleepy, First, AddFactor)
};
BUFF(Sleepy)

struct Sleepwalk {
  float Speed = 0;
  FIELDS(Sleepwalk, Speed)
};
// The state that a monster carries while it moves in this mode. begin() fills it from the table
// parameters, and walk() reads it in later frames.
struct SleepwalkMove {
  float Speed = 0;
};
void begin(const MoveInit& monster, const Sleepwalk& p) { monster.put(SleepwalkMove{p.Speed}); }
// Multiplying by dt makes Speed a distance per second, whatever the frame length.
void walk(MoveContext& monster, SleepwalkMove& mode) {
  monster.moveTo(monster.position + vec3(0, mode.Speed * monster.dt, 0));
}
// The system given here calls walk() for the monsters that have a SleepwalkMove, so begin() has to
// put that component on a monster before it can move.
MOVE(Sleepwalk, [](World& world) { moveMonsters<SleepwalkMove>(world, walk); })

template<class Enum> Enum enumeratorNamed(std::string_view cell) {
  // A name that isn't registered makes the test fail but doesn't stop it; it goes on with the
  // enumerator of value 0.
  const std::optional<Enum> member = enumFrom<Enum>(cell);
  EXPECT_TRUE(member) << cell;
  return member.value_or(Enum{});
}

TEST(KindRegistry, RegistersSkillAction) {
  SkillFixture s;
  s.giveSkill(s.enemy, {.Target = {ESkillTarget::Self}, .End1 = {enumeratorNamed<ESkillAction>("Yawn"), 3, 1}});
  s.runFrames(SkillFixture::kToAction);
  // The skill belongs to the enemy and targets its owner, so the enemy itself loses the Length of
  // 3, from 20 to 17.
  EXPECT_EQ(s.creature(s.enemy).CurHp, 17);
}

TEST(KindRegistry, RegistersBuff) {
  Arena arena;
  const Entity hero = arena.addHero();
  const auto sleepy = enumeratorNamed<::BuffType>("Sleepy");
  arena.config().BuffConfig.add({.Id = 7, .Duration = 1, .LayerLimit = 1, .BuffType = sleepy, .Param2 = 0.5f});
  arena.requestBuff(hero, 7);
  // The request has to be turned into a buff before there is a result to read, so a few frames run
  // first.
  arena.runFrames(3);
  EXPECT_EQ(BuffHelper::GetBuffResult(arena.world, hero, sleepy).AddFactor, 0.5f);
  // Waits a little longer than the duration of 1 second. After that, no buff of this type may
  // match.
  arena.runSeconds(1.1f);
  EXPECT_FALSE(BuffHelper::GetBuffResult(arena.world, hero, sleepy).HasMatch);
}

TEST(KindRegistry, RegistersMovement) {
  Arena arena;
  arena.addHero();
  arena.config().MonsterConfig.add(
      {.Id = 7,
       .Scale = 1,
       .Move = {.MoveMode = enumeratorNamed<EMonsterMoveMode>("Sleepwalk"), .MoveParam1 = 2},
       .HpFac = 1,
       .AtkFac = 1,
       .ResId = Arena::kResource});
  const Entity monster = arena.addMonster({5, 0, 0}, 100, ECreatureType::Small, 7);
  const float before = arena.position(monster).y;
  arena.runSeconds(1);
  // Speed 2 for 1 second gives a distance of 2. The tolerance leaves room for a few frames without
  // movement.
  EXPECT_NEAR(arena.position(monster).y - before, 2, 0.2f);
}

// Looks up each enumerator of the table type in the registry, so one that was declared without an
// implementation is reported by name. The enumerator "None" is exempt by default.
template<class Kinds, class Enum> void expectAllRegistered(std::string_view skipped = "None") {
  for (const Member& member : membersOf(Enum{}))
    EXPECT_TRUE(member.name == skipped || Kinds::find(static_cast<Enum>(member.value)))
        << member.name << " is not registered";
}

TEST(KindRegistry, CoversEveryTableEnumerator) {
  expectAllRegistered<ActionKinds, ESkillAction>();
  expectAllRegistered<BuffKinds, ::BuffType>();
  expectAllRegistered<MoveKinds, EMonsterMoveMode>();
}

TEST(KindRegistry, ErrorsNameRowAndAction) {
  std::string reported;
  // Keeps only the latest error. The sink refers to a local variable and is therefore removed
  // before the test ends.
  const int sink = addLogSink([&](Log level, std::string_view line) {
    if (level == Log::Error) reported = line;
  });
  SkillFixture s;
  // A Length of 0 leaves the hit points alone, and a Volume of 10 passes Check() but is too loud
  // for act(). The action logs just "too loud"; the table, row and action in the expected text are
  // added around it.
  s.giveSkill(s.enemy, {.Target = {ESkillTarget::Self}, .End1 = {enumeratorNamed<ESkillAction>("Yawn"), 0, 10}});
  s.runFrames(SkillFixture::kToAction);
  removeLogSink(sink);
  EXPECT_EQ(reported, "too loud (Skill, row 1, Yawn)");
}

} // namespace
