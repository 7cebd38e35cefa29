/*
 * Runs one whole battle without the game's lobby and collects its result. The constructor turns
 * the options into mission parameters in the global `DataTransfer`, then opens the fight scene.
 * Each `step` advances the loop by one fixed frame, handles the events that the battle sent to the
 * lobby, and lets the bot steer unless a person plays. Answers such as learned skills, level-ups
 * and revival go back through `DataTransfer::ToBattleEvents`. Choices of skills wait in a queue,
 * and an open offer must be answered before the next one is made. Because `DataTransfer` is
 * shared, only one session may exist at a time.
 */
#include "tools/battle/session.h"

#include "engine/base/maths.h"
#include "engine/ecs/transform.h"
#include "engine/scene/loop.h"
#include "engine/scene/template.h"
#include "game/combat/monsters/monsters.h"
#include "game/combat/presentation/camera.h"
#include "game/combat/presentation/fight.h"
#include "game/combat/world/battle.h"
#include "game/combat/world/creature.h"
#include "game/combat/world/singletons.h"
#include "game/meta/data/challenge_tables.h"
#include "game/meta/data/hero_tables.h"
#include "game/meta/data/items_tables.h"
#include "game/meta/data/stage_tables.h"
#include "game/meta/progression/skill_select_helper.h"
#include "game/scenes/scene_fight.h"

#include <algorithm>
#include <bit>

using namespace engine;

namespace {

// Battle time advances by this step regardless of the real time that a frame takes, so
// `result_.seconds` counts simulated seconds.
constexpr float kFrame = 1 / 60.0f;
constexpr float kClassAttack = 10; // attack value of element, area and summon skills, before upgrades

// Returns the skills that level-ups can offer. Always includes those of class 0, which fill up offers with too few
// skills.
std::vector<const SkillSelectDeploy*> offeredSkills(std::vector<int> classes) {
  // Must be read before class 0 is added, because the list is never empty afterwards and the
  // initial classes would never be used.
  const bool classesGiven = !classes.empty();
  classes.push_back(0);
  if (!classesGiven)
    for (const ItemsInitDeploy& initialItem : ItemsInitDeploy::GetTable())
      if (const ItemsDeploy* item = ItemsDeploy::GetDeploy(initialItem.id);
          item && item->category == EItemCategory::SkillClass)
        classes.push_back(item->tableId);
  return SkillSelectDeploy::Where(
      [&](const SkillSelectDeploy& row) { return std::ranges::count(classes, row.Class) > 0; });
}

// Returns the hero and gun of the options, with the skills that the hero's stars unlock.
HeroData newHero(const BattleOptions& options) {
  HeroData hero{.HeroId = options.hero, .GunId = options.gun, .Skills = options.skills};
  // The rows of the hero and the gun are used without a check, so the caller must make sure that
  // they exist, as `main` does before it creates a session.
  const CharacterDeploy* character = CharacterDeploy::GetDeploy(options.hero);
  const GunDeploy* gun = GunDeploy::GetDeploy(options.gun);
  hero.Props.MoveSpeed = character->MoveSpeed;
  hero.Props.MaxHp = static_cast<float>(character->BaseHp);
  hero.Props.PickRange = character->PickupRadius;
  const int stars[] = {character->star1, character->star2, character->star3,
                       character->star4, character->star5, character->star6};
  // Each star adds its own bonus on top of the lower ones: with 3 stars, the rows of `star1`,
  // `star2` and `star3` apply. Values outside 1 to 6 are clamped, so 0 counts as 1.
  for (int i = 0; i < std::clamp(options.star, 1, 6); ++i) {
    const HeroSkillDeploy* star = HeroSkillDeploy::GetDeploy(stars[i]);
    if (star && star->SkillId > 0) hero.Skills.push_back(star->SkillId);
    // Stars that raise the attack are ignored, because `options.attack` includes them.
    else if (star && star->Type == EAttr::MaxHp) hero.Props.MaxHp += star->AddValue;
  }
  hero.Props.BulletAtk = gun->BaseAtk * options.attack;
  hero.Props.ElementAtk = hero.Props.RangeAtk = hero.Props.SummonAtk = kClassAttack * options.attack;
  return hero;
}

// Returns `count` different random elements.
std::vector<int> pickRandom(Random& random, std::vector<int> values, std::size_t count) {
  std::vector<int> picked;
  // Each picked element leaves the local copy, so no position is drawn twice. If there are fewer
  // than `count` values, the result has all of them in random order.
  while (picked.size() < count && !values.empty()) {
    const auto it = values.begin() + random.index(static_cast<uint32_t>(values.size()));
    picked.push_back(*it);
    values.erase(it);
  }
  return picked;
}

// Sets up the first level of a challenge that uses this mission. Returns false if there is none.
bool applyChallengeLevel(MissionParam& param, EChallengeType type) {
  const ChallengeDeploy* challenge = ChallengeDeploy::GetDeploy(type);
  if (!challenge) return false;
  for (const ChallengeListDeploy& level : challenge->GetMissionList()) {
    // Nothing is written to `param` before a level matches, so the caller can try one type of
    // challenge after the other.
    if (level.missionId != param.MissionId) continue;
    param.Type = type;
    param.MonsterProps.BaseHp = level.monsterHp;
    // Without a small monster in the row, the pool stays as it was.
    if (level.small > 0) param.NormalPool = {level.small, level.small2};
    param.Boss1 = level.boss;
    param.Special1 = level.special;
    param.Elite = level.elite;
    return true;
  }
  return false;
}

// Sets the challenge's type and monsters, if the mission belongs to a challenge.
void applyChallenge(MissionParam& param, Random random) {
  // The first match decides: slime hunt, daily, endless, then the challenges that have lists of
  // levels. `random` is a copy, so the draws here don't advance any other generator. Their order
  // matters, since another order would give other monsters for the same seed.
  const HuntingSlimeDeploy& slimes = HuntingSlimeDeploy::GetDeploy();
  if (slimes.missionId == param.MissionId) {
    param.Type = EChallengeType::Slime;
    param.MonsterProps.BaseHp = slimes.monsterHp;
  } else if (DailyChallengeDeploy::GetDeploy().missionId == param.MissionId) {
    param.Type = EChallengeType::Daily;
    param.NormalPool = pickRandom(random, DailyChallengeMonsterDeploy::GetNormal1(), 2);
    for (const int monster : pickRandom(random, DailyChallengeMonsterDeploy::GetNormal2(), 2))
      param.NormalPool.push_back(monster);
    const std::vector<int> bosses = pickRandom(random, DailyChallengeMonsterDeploy::GetBossList(), 3);
    // The bosses are set only as a full set of three. With a shorter list, the fields keep their
    // values.
    if (bosses.size() == 3) param.Boss1 = bosses[0], param.Boss2 = bosses[1], param.Boss3 = bosses[2];
  } else if (EndlessListDeploy::First([&](const EndlessListDeploy& row) { return row.missionId == param.MissionId; })) {
    param.Type = EChallengeType::Endless;
  } else {
    for (const EChallengeType type : {EChallengeType::Gold, EChallengeType::Book, EChallengeType::Expedition})
      if (applyChallengeLevel(param, type)) return;
  }
}

// Ids without a row are skipped, and an id that occurs twice counts twice. The sum is 0 if no
// modifier has the key, which callers use as "not active".
float sumOfModifierParams(const std::vector<int>& modifiers, EWordKey key) {
  float sum = 0;
  for (const int modifier : modifiers)
    if (const MissionWordDeploy* row = MissionWordDeploy::GetDeploy(modifier); row && row->Key == key)
      sum += row->Param1;
  return sum;
}

// `mission` may be null, as for missions of challenges, which then have no modifiers.
std::vector<int> modifiersOf(EDifficult difficult, const ItemsDeploy* mission) {
  const auto* row = mission ? MissionDifficultWordDeploy::GetDeploy(mission->id) : nullptr;
  if (!row || difficult == EDifficult::Normal) return {};
  return difficult == EDifficult::Hard ? row->hard : row->evil;
}

float hitPointsOf(EDifficult difficult, const MissionDeploy& mission) {
  if (difficult == EDifficult::Normal) return mission.Hp;
  return difficult == EDifficult::Hard ? mission.HpHard : mission.HpEvil;
}

// Also fills in `options.missionWords` if it is empty. The constructor therefore passes its own
// `options_`, from which level-ups and offers read the modifiers later.
MissionParam makeMissionParam(BattleOptions& options) {
  MissionParam param;
  const MissionDeploy* mission = MissionDeploy::GetDeploy(options.mission);
  param.MissionId = options.mission;
  param.SceneId = mission->SceneId;
  // Missions of challenges have neither a row in the table of items nor rewards. They drop as much gold as the first
  // mission.
  const ItemsDeploy* item = ItemsDeploy::GetDeployByTableId(EItemCategory::Mission, options.mission);
  // Must come before the fallback to the first mission, or a challenge would also get the
  // modifiers of that mission.
  if (options.missionWords.empty()) options.missionWords = modifiersOf(options.difficult, item);
  if (!item) item = ItemsDeploy::GetDeployByTableId(EItemCategory::Mission, 1);
  if (const MissionRewardDeploy* reward = item ? MissionRewardDeploy::GetDeploy(item->id) : nullptr)
    param.TotalDropGold = static_cast<float>(reward->pickGold);
  param.TimeFactor = sumOfModifierParams(options.missionWords, EWordKey::SetTimeFactor);
  param.CityLevel = 1;
  param.PlayerProps.UseChrId = options.hero;
  const float hitPoints = hitPointsOf(options.difficult, *mission);
  param.MonsterProps = {hitPoints, hitPoints / 2};
  param.Heroes = {newHero(options)};
  for (const int modifier : options.missionWords)
    if (const MissionWordDeploy* row = MissionWordDeploy::GetDeploy(modifier); row && row->SkillId > 0)
      param.LocalPlayerSkills.push_back(row->SkillId);
  // Must come after `MonsterProps` is set, because some challenges replace the base hit points of
  // the mission with their own.
  applyChallenge(param, Random::seeded(options.seed));
  return param;
}

// Returns a hash of all positions, hit points and the random state.
uint64_t hashOf(World& battle) {
  uint64_t hash = 14695981039346656037ull;
  // Takes 32-bit values only, since `std::bit_cast` needs equal sizes. The multiplication makes
  // the hash depend on the order of the values, so a different order of entities changes it too.
  const auto add = [&](auto value) { hash = (hash ^ std::bit_cast<uint32_t>(value)) * 1099511628211ull; };
  battle.each<Present<LocalTransform>>([&](const LocalTransform& transform) {
    add(transform.position.x), add(transform.position.y), add(transform.scale);
  });
  battle.each<Present<Combat::CreatureProperties>>(
      [&](const Combat::CreatureProperties& creature) { add(creature.CurHp); });
  if (const auto* random = battle.singleton<Combat::RandomSeeds>()) add(random->state);
  return hash;
}

// Returns the hero's level in a slime hunt, where it depends on kills instead of experience.
int slimeLevel(int kills) {
  // The first row that is reached wins, so the list must run from the highest `needCount` to the
  // lowest. With needs of 30, 10 and 0, 12 kills give the level of the second row.
  for (const HuntingSlimeExpDeploy* level : HuntingSlimeExpDeploy::GetDeployList())
    if (kills >= level->needCount) return level->id;
  return 1;
}

// Returns how many skill series the player gets before the battle. A series is one whole branch of a skill class.
int initialSeriesCount() {
  switch (DataTransfer::Params.Type) {
  case EChallengeType::Gold:
  case EChallengeType::Book: return 5;
  case EChallengeType::Daily: return 4;
  default: return 0;
  }
}

// Only queues the event, so events reach the queue in the order of the calls.
void sendToBattle(EEventCommand command, float param1 = 0, float param2 = 0) {
  DataTransfer::ToBattleEvents.push_back({command, param1, param2});
}

} // namespace

// The bot and the skill offers use separate generators with different seeds, so the number of
// draws by one doesn't shift the numbers of the other.
Session::Session(const BattleOptions& options)
    : options_(options), allowedSkills_(offeredSkills(options.classes)),
      bot_(Random::seeded(options.seed), options.practice), random_(Random::seeded(options.seed + 1)) {
  DataTransfer::Params = makeMissionParam(options_);
  runtime_.RuntimeChr = {{.ChrId = options.hero}};
  // Skills that level-ups could offer count as learned, so that they aren't offered again.
  for (const int skill : options.skills)
    if (SkillSelectDeploy::GetTable().GetSection(skill)) hero().List.push_back(skill);
  openScene("Scenes/FightScene");
  Loop::step(kFrame);
  Combat::MainCamera::Init(MissionDeploy::GetDeploy(options.mission)->GetCameraDist());
}

Session::~Session() {
  // The step of length 0 runs the loop once more after the scene is closed, without adding battle
  // time.
  closeScene();
  Loop::step(0);
}

BattleResult Session::play() {
  while (!isOver()) step();
  return result();
}

void Session::step() {
  World& battle = Combat::BattleWorld();
  Loop::step(kFrame);
  result_.seconds += kFrame;
  auto* random = battle.singleton<Combat::RandomSeeds>();
  // The seed is set once, in the first frame in which the singleton exists. `random` is tested
  // first, so that frames without it don't use up `seeded_`.
  if (random && !std::exchange(seeded_, true)) static_cast<Random&>(*random) = Random::seeded(options_.seed);
  // Takes the whole queue before handling it. An event that arrives meanwhile goes into the new,
  // empty queue and waits for the next step, instead of changing the list during the loop.
  for (const EventData& event : std::exchange(DataTransfer::ToLobbyEvents, {})) handleEvent(event);
  // Without a hero there is nobody to steer, and the clock of the bot stands still too.
  if (!Combat::LocalPlayer(battle)) return;
  recordHits(battle);
  if (!options_.byHand) bot_.steer(battle, kFrame);
}

BattleResult Session::result() {
  if (const auto* drops = Combat::BattleWorld().singleton<Combat::DynamicExpData>())
    result_.dropped = drops->TotalDropExp;
  // Stored as text, because many JSON readers keep numbers as doubles, which can't hold every
  // integer above 2^53.
  result_.hash = std::to_string(hashOf(Combat::BattleWorld()));
  return result_;
}

void Session::setByHand(bool byHand) {
  options_.byHand = byHand;
  if (byHand) return;
  // When the bot takes over, it must answer what was waiting for the person. Otherwise the battle
  // would stay paused at an open offer, or the hero would stay dead.
  if (!offer_.empty()) chooseSkill(bot_.chooseSkill(offer_, hero().List));
  if (awaitsRevive_) revive();
}

void Session::handleEvent(const EventData& event) {
  const int amount = toInt(event.Param1);
  switch (event.Command) {
  case EEventCommand::PlayerInited:
    if (const int series = initialSeriesCount()) return takeSkillSeries(series);
    // Later missions start with one extra choice between two skills. Challenges that start with
    // skill series have returned already and don't get it.
    if (options_.mission > 1) pendingChoices_.push_back({2, 1, true});
    return offerNext();
  case EEventCommand::DailyBox1:
  case EEventCommand::DailyBox2: return takeSkillSeries(1);
  case EEventCommand::AddGold: result_.gold += amount; break;
  case EEventCommand::AddExp: gainExperience(amount); break;
  case EEventCommand::KillCount:
    result_.kills += amount;
    if (DataTransfer::Params.Type == EChallengeType::Slime) reachLevel(slimeLevel(result_.kills));
    break;
  case EEventCommand::UI_GetSkillDebris: SkillSelectHelper::ActiveDebris(runtime_, amount, toInt(event.Param2)); break;
  case EEventCommand::SetSkillCd:
    skillCooldown_ = event.Param2 - event.Param1;
    if (!options_.byHand) fireSkill();
    break;
  case EEventCommand::Dead:
    // The first death, while `RevCt` is 0, waits for a revival. The increment makes the next death
    // final.
    awaitsRevive_ = runtime_.RevCt++ == 0;
    if (!awaitsRevive_) result_.result = "lost";
    else if (!options_.byHand) revive();
    break;
  case EEventCommand::MissionWin: result_.result = "won"; break;
  default: break;
  }
}

void Session::recordHits(World& battle) {
  const Entity self = Combat::LocalPlayer(battle);
  // The tag can be present but disabled, so only an enabled one counts as a hit. An attacker that
  // isn't a monster is recorded as 0.
  const auto* hit = battle.isEnabled<Combat::EnterHitTag>(self) ? battle.get<Combat::EnterHitTag>(self) : nullptr;
  if (!hit) return;
  const auto* monster = battle.get<Combat::MonsterProperties>(hit->Attacker);
  result_.hurtBy.push_back(monster ? monster->Id : 0);
}

void Session::fireSkill() {
  if (skillCooldown_ <= 0) sendToBattle(EEventCommand::ClickSkillJoystick);
}

void Session::revive() {
  awaitsRevive_ = false;
  result_.revived = true;
  sendToBattle(EEventCommand::Revive);
}

void Session::gainExperience(int amount) {
  result_.experience += amount;
  hero().Exp += amount;
  reachLevel(SceneFight::GetLevel(hero().Exp));
}

void Session::reachLevel(int newLevel) {
  // Updated on each call, even without a new level, so that a long wait that is still going on
  // counts too. It must come before `lastLevelTime_` is reset: after levels at 10 and 25 seconds,
  // the wait is 15, not 0.
  result_.longestWait = std::max(result_.longestWait, result_.seconds - lastLevelTime_);
  if (newLevel > result_.level) lastLevelTime_ = result_.seconds;
  // A jump over several levels is handled one by one. From level 3 to 5, the loop runs for 3 and
  // 4, and each sends its own upgrade and adds its own choices.
  for (int level = std::exchange(result_.level, newLevel); level < newLevel; ++level) {
    sendToBattle(EEventCommand::UpgradeLevel);
    // A modifier with a parameter of 1 gives two choices per level, each between three skills.
    const int picks = 1 + toInt(sumOfModifierParams(options_.missionWords, EWordKey::ExtraSkillSelect));
    pendingChoices_.insert(pendingChoices_.end(), picks, {3, level, false});
    offerNext();
  }
}

SkillOffer Session::makeSkillOffer() const {
  return {allowedSkills_,
          runtime_,
          options_.hero,
          sumOfModifierParams(options_.missionWords, EWordKey::DisableRange) > 0,
          sumOfModifierParams(options_.missionWords, EWordKey::DisableSummon) > 0,
          MissionWordDeploy::GetUselessSkills(options_.missionWords)};
}

// Offers skills for the next choice. The bot chooses immediately; for a person, the battle is paused.
void Session::offerNext() {
  // Does nothing while an offer is open; the remaining choices wait until `chooseSkill` calls this
  // method again. With the bot, that call is nested and works off the queue. The choice must
  // therefore leave the queue before it is offered.
  while (offer_.empty() && !pendingChoices_.empty()) {
    const Choice choice = pendingChoices_.front();
    pendingChoices_.erase(pendingChoices_.begin());
    const SkillOffer conditions = makeSkillOffer();
    offer_ = SkillSelectHelper::RandomSkill(random_, conditions, choice.count, choice.level, choice.beforeBattle);
    // A choice for which no skill is left is dropped, so it can't block those behind it.
    if (offer_.empty()) continue;
    if (options_.byHand) {
      pausedForChoice_ = true;
      return sendToBattle(EEventCommand::Pause);
    }
    chooseSkill(bot_.chooseSkill(offer_, hero().List));
  }
}

// Lets the bot choose the skill series with which some challenges start, even if a person plays. The hero learns all
// skills of a chosen series.
void Session::takeSkillSeries(int count) {
  for (; count > 0; --count) {
    // Built anew in each round, after the skills of the previous series were learned.
    const SkillOffer conditions = makeSkillOffer();
    const auto offer = SkillSelectHelper::RandomSkillFullMode(random_, conditions, 3, 0);
    if (offer.empty()) return;
    std::vector<int> firstSkills;
    for (const std::vector<int>& series : offer) firstSkills.push_back(series.front());
    // The bot sees only the first skill of each series. The position of its answer in
    // `firstSkills` is also the index of the series in `offer`.
    const auto chosen =
        std::ranges::find(firstSkills, bot_.chooseSkill(firstSkills, hero().List)) - firstSkills.begin();
    for (const int skill : offer[chosen]) learn(skill);
  }
}

void Session::chooseSkill(int skill) {
  const SkillSelectDeploy* row = SkillSelectDeploy::GetDeploy(skill);
  // A shard isn't learned itself. What is learned is the skill that the helper returns for it, and
  // `learn` ignores a result of 0 or less.
  if (row && row->IsDebris) learn(SkillSelectHelper::OnLearnDebrisSkill(runtime_, skill));
  else learn(skill);
  sendToBattle(EEventCommand::OnSelectSkill, static_cast<float>(row ? row->Rarity : 1));
  // Must be cleared before `offerNext`, which makes no new offer while this one is open. `Unpause`
  // is also queued first, so that it can't cancel the pause for the next offer.
  offer_.clear();
  if (std::exchange(pausedForChoice_, false)) sendToBattle(EEventCommand::Unpause);
  offerNext();
}

void Session::learn(int skill) {
  if (skill <= 0) return;
  hero().List.push_back(skill);
  // The list above serves later offers and the bot's preferences, while this event tells the
  // battle. Ids travel as floats, which are exact up to 16777216.
  sendToBattle(EEventCommand::AddSkill, static_cast<float>(skill), static_cast<float>(options_.hero));
}
