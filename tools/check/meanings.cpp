/*
 * Knows which table cells refer to something else, such as a row of another table, a text or a
 * store offer, and reports references that lead nowhere. The knowledge comes from short lists that
 * are parsed into maps, and from the parameters that combat structs declare. eachMeaning passes on
 * whole cells with their meanings; eachReference builds on it, splits cells into single ids and
 * adds numbered parameters, whose target depends on an enumerator in the same line.
 * checkReferences needs both: empty cells and repeated offers show only in whole cells, missing
 * rows only in single ids.
 */
#include "tools/check/meanings.h"

#include "engine/base/text.h"
#include "game/combat/actors/buff_types.h"
#include "game/combat/hero/skills/actions.h"
#include "game/combat/hero/skills/skill_trigger_system.h"
#include "game/combat/monsters/movement.h"
#include "game/meta/data/enums.h"
#include "game/shell/table_enums.h"
#include "tools/check/problems.h"

#include <algorithm>

using namespace engine;

namespace check {

namespace {

// The meaning of each table's columns: "column,column:meaning". If the meaning is a table, the columns contain ids of
// its rows. A "!" at the end forbids 0 and empty cells.
constexpr std::string_view kColumnMeanings = R"(
Mission           SceneId,RandomSceneId:Scene PoolId:MonsterSpawn/Pool! TemplateId:MonsterSpawn/MissionTemplate
Scene             Bgm:Sound
MapList           ResId:Resource!
MissionWord       Name,Desc:text! SkillId:Skill Useless:SkillSelect
MonsterWord       Name:text! SkillId:Skill!
MonsterType       addBuffs:Buff
Monster           Name:text! CollisionHitSound,DieSound:Sound CollisionHitEffect,BornRes,DestroyResId:Resource
Monster           ResId:Resource! Skill1,Skill2,Skill3:Skill
Gun               SkillId:Skill ResId,MuzzleResourceId:Resource BulletId:Bullet! DamageBulletId:Bullet
Gun               ShootSound,ReloadSound:Sound
Bullet            ResourceId,BombEffectId,HitEffectId:Resource HitBuffId,DamageCheckBuffId:Buff
Bullet            BombDoodadId,SplitBulletId:Bullet HitSound,BombSound:Sound
BulletBehaviour   BulletId:Bullet!
Buff              EffectId,RemoveEffectId:Resource
Character         ResId:Resource! debrisItemId:item! productId:offer
Character         star1,star2,star3,star4,star5,star6,lv20,lv40,lv60,lv80,lv100,unlockAttr:Hero/HeroSkill!
CharacterCommon   UpgradeEffect,HitEffect,DieEffect,ReviveEffect:Resource Skill1,Skill2,Skill3,Skill4,Skill5:Skill
CharacterCommon   UpgradeSound,HitSound,DieSound,ReviveSound:Sound
DropItem          ResourceId:Resource! PickEffect:Resource PickSound:Sound UIIcon:icon
SkillClass        class_name:text!
SkillSelect       name,desc:text! icon:icon! Class:SkillClass NeedPrev:SkillSelect DebrisSkillId:Skill
Resource          ResourcePath:template!
Sound             url:sound!
LanguageType      font:font!
MonsterSpawn/Template         AllowMissionId:Mission
MonsterSpawn/MissionTemplate  wave_all,wave_all2,wave2,wave3,wave4,wave5,wave6:MonsterSpawn/Template
MonsterSpawn/MissionTemplate  wave7,wave8,wave9,wave10,wave10_2:MonsterSpawn/Template
MonsterSpawn/Pool             normal,boss1,boss2,boss3,rush,surround,group,elite,elite_boss,special1,special2:Monster
MonsterSpawn/Pool             bomb,surround_shoot,box:Monster

Items/Items       name:text! desc:text icon:icon!
Items/ItemsInit   id:item!
Items/RoleLevel   costId1:item! rewardId1,rewardId2,rewardId3:item
Hero/HeroStarUp   costItemId:item
Hero/HeroLevelUp  costItemId1,costItemId2:item
Hero/HeroSkill    Name,Desc:text! Icon:icon! SkillId:Skill
Gun/GunList       gunId:Gun! debrisId:item! productId:offer
Gun/GunLevelUp    costItem1:item
Powerup/Talent    name,desc:text! icon:icon! rarity:Powerup/TalentProb!
Powerup/ChipList  Name,Desc:text! Icon:icon! SkillId:Skill
Stages/MissionReward         id:item! reward1,reward2,reward3,reward4,reward5,openItemId:item
Stages/MissionReward         firstReward_1,firstReward_2,firstReward_3,firstReward_4,firstHard_1,firstEvil_1:item
Stages/MissionDifficultWord  id:item! hard,evil:MissionWord!
Challenge/HuntingSlime       missionId:Mission!
Challenge/HuntingSlimeShop   reward:item! needModule:item
Challenge/DailyChallenge     missionId:Mission!
Challenge/DailyChallengeMonster  normal1,normal2,boss:Monster
Challenge/DailyChallengeBox  Name:text! Icon:icon! reward1,reward2,reward3:item fakeItemId:item!
Challenge/EndlessList        missionId:Mission!

Shop/BuyDiamond              productId:offer! icon:icon! rewardId:item!
Shop/ShopGold                icon:icon! costId:item!
Shop/ShopGoldFree            icon:icon!
Shop/DailyShopRewards        costId:item!
Shop/ShopBox                 name,desc:text! baodiTxt:text icon:icon! openEffect:template! costItemId:item! needModule:item
Shop/NoAds                   productIdLite,productId,productUpgrade:offer!
Package/PackageList          Name:text! NeedModule:item ProductId:offer! reward1,reward2,reward3,reward4,reward5:item
Package/FirstRecharge        reward1,reward2,reward3,reward4:item
Package/ThreeDayPackagePurchase  ProductId:offer!
Package/ThreeDayPackageReward    reward1,reward2,reward3,reward4,reward5:item
Package/Festival             mid_productId,high_productId:offer! boxOpenEffect:template!
Package/FestivalFinBox       rewardId:item!
Package/FestivalReward       reward1,reward2,reward3:item!
Package/FestivalTask         desc:text! reward1:item! needItemId:item
Shop/Passport                productId:offer
Shop/PassportReward          reward1,reward2,reward3:item!
Shop/PassportPermissions     desc:text! icon:icon!
Shop/Fund                    productId:offer!
Shop/Vip                     productId:offer!
Shop/VipPermissions          desc:text! icon:icon!
Task/NewbeeTask              rewardId:item!
Task/NewbeeTaskList          desc:text! reward1:item!
Task/DailyTask               group:Task/DailyTaskGroup! desc:text! needItemId,reward1,reward2,reward3:item
Task/WeeklyReward            reward1:item!
Task/Achievement             desc:text! reward1:item!
Other/Sign                   reward1,reward2,reward3,reward4:item
Other/Comment                desc,desc2:text! reward1,reward2,reward3:item
Other/RouletteRewards        reward1:item!
Other/RouletteBox            Name:text! NeedModule:item IconClose,IconOpen:icon! openEffect:template!
)";

// Like kColumnMeanings, for tables whose names are not known here, because other tables list them. Instead of a table's
// name, each line starts with a column that identifies the layout.
constexpr std::string_view kMeaningsByLayout = R"(
DefaultTemplate   DefaultTemplate:MonsterSpawn/Template RandomNormalPool:MonsterSpawn/Pool
monsterHp         missionId:Mission! reward1,reward2,reward3:item small,small2,special,elite,boss:Monster
rewardId          rewardId:item!
)";

// The meaning of numbered parameters, by enumerator: "Shoot 1:Gun!" says that parameter 1 of Shoot is the id of a gun.
// Skill actions, skill triggers, buffs and ways of moving are missing here, because their structs declare this.
constexpr std::string_view kTargetParams = "SelfSummon 1:Monster  RandomEnemy 4:Buff";
// In these lists each name has to be spelled like its enumerator, because parseParameters converts
// it. Parameters that are not listed are not visited, so a wrong id in them goes unnoticed.
constexpr std::string_view kCastParams = "Bullet 1:Bullet";
constexpr std::string_view kAttackParams = "Shoot 1:Gun!";
// All numbers up to the next name belong to the same enumerator: Charge refers to a bullet in
// FireModeParam1, a resource in FireModeParam3 and a sound in FireModeParam5.
constexpr std::string_view kFireModeParams =
    "Laser 1:Resource!  Charge 1:Bullet! 3:Resource 5:Sound  ChangeBullet 2:Bullet!";
constexpr std::string_view kDropActionParams = "CastSkill 1:Skill!  ChangeGun 1:Gun!";
constexpr std::string_view kModifierParams = "InitSkillId 1:SkillSelect!";
// Only PassNormal forbids 0. A task with HeroKillMonster or GunKillMonster may leave its parameter
// at 0.
constexpr std::string_view kTaskParams = "PassNormal 1:Mission!  HeroKillMonster 1:Character  GunKillMonster 1:Gun";

// Turns the part after the colon into a meaning: "icon!" becomes the kind Icon and required,
// "item" the table Items/Items and optional, "Skill" the table Skill.
CellMeaning parseMeaning(std::string_view text) {
  CellMeaning meaning;
  meaning.required = text.ends_with('!');
  // The mark has to go before the comparison, otherwise "icon!" would match no keyword and be
  // taken for the name of a table.
  if (meaning.required) text.remove_suffix(1);
  constexpr std::pair<std::string_view, MeaningKind> kinds[] = {
      {"text", MeaningKind::Text},         {"icon", MeaningKind::Icon},   {"offer", MeaningKind::Offer},
      {"template", MeaningKind::Template}, {"sound", MeaningKind::Sound}, {"font", MeaningKind::Font}};
  for (const auto& [name, kind] : kinds)
    if (name == text) return meaning.kind = kind, meaning;
  // Whatever is not a keyword counts as a table and keeps the default kind. A misspelled keyword
  // therefore shows up later as a table that doesn't exist.
  meaning.table = text == "item" ? "Items/Items" : text;
  return meaning;
}

using Meanings =
    std::vector<std::pair<std::string_view, CellMeaning>>; // a column or a parameter's number, and its meaning

// The keys and column names are views into `list`, so the list has to outlive the map; both
// callers pass constants. Several lines for one table, as for Monster or Gun, add to the same
// entry.
std::map<std::string_view, Meanings> parseColumnMeanings(std::string_view list) {
  std::map<std::string_view, Meanings> tables;
  for (const std::string_view line : split(list, '\n')) {
    const std::vector<std::string_view> parts = words(line);
    // Starts at 1 because the first word is the table's name. An empty line has no words, so the
    // loop doesn't run and `parts[0]` is not touched.
    for (std::size_t i = 1; i < parts.size(); ++i) {
      const std::size_t colon = parts[i].find(':');
      // One part can describe several columns: "Name,Desc:text!" adds an entry for Name and one
      // for Desc, both required texts.
      for (const std::string_view column : split(parts[i].substr(0, colon), ','))
        tables[parts[0]].emplace_back(column, parseMeaning(parts[i].substr(colon + 1)));
    }
  }
  return tables;
}

// Parses a list such as "Shoot 1:Gun! 2:Buff". Returns the parameters' numbers and meanings, by enumerator.
template<class Enum> std::map<int, Meanings> parseParameters(std::string_view list) {
  std::map<int, Meanings> meanings;
  // The enumerator that the following parameters belong to. It is null at first, so a list has to
  // begin with a name. The pointer stays valid while the map grows, because std::map doesn't move
  // its elements.
  Meanings* current = nullptr;
  for (const std::string_view line : split(list, '\n'))
    for (const std::string_view word : words(line)) {
      // A colon marks a parameter, a word without one starts the next enumerator. "Shoot 1:Gun!"
      // first creates the entry of Shoot and then adds parameter "1" with the required table Gun
      // to it.
      if (const std::size_t colon = word.find(':'); colon != std::string_view::npos)
        current->emplace_back(word.substr(0, colon), parseMeaning(word.substr(colon + 1)));
      else current = &meanings[static_cast<int>(enumFrom<Enum>(word).value())];
    }
  return meanings;
}

} // namespace

void eachMeaning(const Sheets& sheets,
                 const std::function<void(std::string_view, const Line&, const Cell&, const CellMeaning&)>& visit) {
  // Static, so the lists are parsed at the first call and reused by later ones.
  static const auto byName = parseColumnMeanings(kColumnMeanings), byLayout = parseColumnMeanings(kMeaningsByLayout);
  for (const auto& [table, sheet] : sheets) {
    // A table's own name has priority; the layouts are tried only for names that are not in the
    // list. The first line is enough to recognise a layout, and a table without lines has nothing
    // to visit. A column that identifies a layout must not occur in another one, because the
    // search doesn't stop at the first match.
    const Meanings* meanings = nullptr;
    if (const auto namedTable = byName.find(table); namedTable != byName.end()) meanings = &namedTable->second;
    else if (!sheet.lines.empty())
      for (const auto& [column, layoutMeanings] : byLayout)
        if (std::ranges::count(sheet.lines[0].cells, column, &Cell::column)) meanings = &layoutMeanings;
    // Tables without an entry are skipped silently, so the ids of a new table are checked only
    // after it gets a line in one of the lists.
    if (!meanings) continue;
    // Empty cells are passed on as well; checkReferences depends on this to find required cells
    // that have no content.
    for (const Line& line : sheet.lines)
      for (const auto& [column, meaning] : *meanings) visit(table, line, line[column], meaning);
  }
}

namespace {

// Returns the numbers and meanings of parameters, by enumerator. Reads them from the structs of all skill actions,
// skill triggers, buffs or ways of moving.
template<class Kind> std::map<int, Meanings> parametersOf() {
  // Parameter names for the meanings, which keep views of them. These literals exist as long as
  // the program, unlike a string built in the loop. A kind with more than eight parameters needs
  // more names here.
  static constexpr std::string_view numbers[] = {"1", "2", "3", "4", "5", "6", "7", "8"};
  std::map<int, Meanings> meanings;
  // Parameters without a table are plain numbers and are left out. The index counts from 0 and the
  // columns from 1, so the second parameter gets the name "2".
  Combat::KindRegistry<Kind>::each([&](const Kind& kind) {
    for (std::size_t i = 0; i < kind.Parameters.size(); ++i)
      if (const Combat::Parameter& parameter = kind.Parameters[i]; !parameter.Table.empty())
        meanings[static_cast<int>(kind.Member)].emplace_back(
            numbers[i], CellMeaning{.table = parameter.Table, .required = parameter.Needed});
  });
  return meanings;
}

void checkReference(const Sheets& sheets, std::string_view table, const Line& line, std::string_view column, double id,
                    const CellMeaning& meaning) {
  const auto target = sheets.find(meaning.table);
  // 0 means "no reference" and is not looked up: it is a problem only if the meaning is required.
  // Any other id needs both the table and a row in it, so an unknown table makes all of its ids
  // wrong.
  if (id == 0 ? meaning.required : target == sheets.end() || !target->second.ids.contains(static_cast<int>(id)))
    addProblem(table, line.key, column,
               id == 0 ? "it must not be 0" : formatText("there is no {0} {1}", meaning.table, id));
}

// Visits the ids in numbered columns such as TriggerParam1, whose `columnPrefix` is "TriggerParam". The enumerator in
// the column `kindColumn` decides what they refer to.
void eachParameter(const Sheets& sheets, const ReferenceVisitor& visit, std::string_view table,
                   std::string_view kindColumn, std::string_view columnPrefix,
                   const std::map<int, Meanings>& meanings) {
  // A table that is not among the sheets is skipped without a report.
  const auto sheet = sheets.find(table);
  if (sheet == sheets.end()) return;
  for (const Line& line : sheet->second.lines)
    if (const auto found = meanings.find(static_cast<int>(line.number(kindColumn))); found != meanings.end())
      for (const auto& [number, meaning] : found->second) {
        // Appends the number to the prefix: "End_1_Param" and "2" give End_1_Param2. The string
        // lives only during this visit, so a visitor that wants to keep the name has to copy it.
        const std::string column = std::string(columnPrefix).append(number);
        visit(table, line, column, line.number(column), meaning);
      }
}

} // namespace

void eachReference(const Sheets& sheets, const ReferenceVisitor& visit) {
  // A cell with several ids causes one visit for each, and a cell without numbers causes none.
  // Visitors therefore can't notice an empty cell here.
  eachMeaning(sheets, [&](std::string_view table, const Line& line, const Cell& cell, const CellMeaning& meaning) {
    for (const double id : cell.numbers) visit(table, line, cell.column, id, meaning);
  });
  const auto visitParameters = [&](std::string_view table, std::string_view kindColumn, std::string_view columnPrefix,
                                   const std::map<int, Meanings>& meanings) {
    eachParameter(sheets, visit, table, kindColumn, columnPrefix, meanings);
  };
  // Built once because all six action columns of a skill share it. Each of them has parameters of
  // its own: those of End_3 are in End_3_Param1 and so on.
  const auto actions = parametersOf<Combat::ActionKind>();
  for (const char* action : {"End_1", "End_2", "End_3", "End_4", "End_5", "End_6"})
    visitParameters("Skill", action, std::string(action) + "_Param", actions);
  visitParameters("Skill", "TriggerMethod", "TriggerParam", parametersOf<Combat::TriggerKind>());
  visitParameters("Skill", "TargetMethod", "TargetParam", parseParameters<ESkillTarget>(kTargetParams));
  visitParameters("Skill", "CastMethod", "CastParam", parseParameters<ESkillCast>(kCastParams));
  visitParameters("Buff", "BuffType", "Param", parametersOf<Combat::BuffKind>());
  // Both tables have these columns, so a change to the parameters of a way of moving affects the
  // ids in both.
  for (const char* table : {"Monster", "MonsterSpawn/Template"})
    visitParameters(table, "MoveMode", "MoveParam", parametersOf<Combat::MoveKind>());
  visitParameters("Monster", "AttackMode", "AttackParam", parseParameters<EMonsterAttackMode>(kAttackParams));
  visitParameters("Gun", "FireMode", "FireModeParam", parseParameters<EFireMode>(kFireModeParams));
  visitParameters("DropItem", "Action", "Param", parseParameters<EDropItemAction>(kDropActionParams));
  visitParameters("MissionWord", "Key", "Param", parseParameters<EWordKey>(kModifierParams));
  for (const char* table : {"Task/NewbeeTaskList", "Task/DailyTask", "Task/Achievement", "Package/FestivalTask"})
    visitParameters(table, "condition", "param", parseParameters<ETaskCondition>(kTaskParams));
}

void checkReferences(const Sheets& sheets) {
  // Shared by all tables, so an offer id that is used in both Shop/Fund and Shop/Vip is found too.
  // The problem is reported at the cell that is visited second.
  std::set<std::string_view> offers;
  eachMeaning(sheets, [&](std::string_view table, const Line& line, const Cell& cell, const CellMeaning& meaning) {
    // Covers required cells without any content, for which eachReference makes no visit. A cell
    // that contains 0 has a number and is left to checkReference, so it isn't reported twice.
    if (meaning.required && cell.text.empty() && cell.numbers.empty())
      addProblem(table, line.key, cell.column, "it must not be empty");
    if (meaning.kind == MeaningKind::Offer && !cell.text.empty() && !offers.insert(cell.text).second)
      addProblem(table, line.key, cell.column, "duplicate offer id");
  });
  eachReference(sheets, [&](std::string_view table, const Line& line, std::string_view column, double id,
                            const CellMeaning& meaning) { checkReference(sheets, table, line, column, id, meaning); });
}

} // namespace check
