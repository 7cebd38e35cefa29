// Checks skills: their triggers, targets and actions, and how players learn them.
#include "engine/base/maths.h"
#include "engine/base/text.h"
#include "game/combat/hero/skills/actions.h"
#include "game/combat/hero/skills/skill_trigger_system.h"
#include "game/shell/battle_tables.h"
#include "tools/check/parameters.h"
#include "tools/check/problems.h"
#include "tools/check/rules.h"

#include <algorithm>
#include <array>
#include <map>
#include <set>

using namespace engine;

namespace check {

namespace {

// Checks the rows of the skill tables and reports each broken rule as a problem. actionsOf turns
// the End_ columns of a skill into Action values, and findFollowUps joins these with the triggers
// into a graph of which skill can set off which. checkSkills builds this graph once, derives from
// it the skills that monsters can reach, and then tests each skill, its trigger and its actions.
// collectReachable walks the graph for the rules about loops and indirect use. The rules for
// learning skills use other tables and don't need the graph.
struct Action {
  ESkillAction kind{};
  std::array<float, 8> parameters{};
  // Position in the skill's row: 1 for the column End_1.
  int number = 0;
  std::string column(int parameter) const { return formatText("End_{0}_Param{1}", number, parameter); }
  // Returns the ids of the skills that the action refers to.
  std::vector<int> skills() const {
    std::vector<int> ids;
    const Combat::ActionKind* row = Combat::ActionKinds::find(kind);
    // UnbindSkill names a skill too, but doesn't trigger it, so it yields no ids. An unknown kind
    // yields none either, because row is null. A parameter left at 0 is returned as id 0, which
    // collectReachable skips.
    for (std::size_t i = 0; row && kind != ESkillAction::UnbindSkill && i < row->Parameters.size(); ++i)
      if (row->Parameters[i].Table == "Skill") ids.push_back(toInt(parameters[i]));
    return ids;
  }
};

std::vector<Action> actionsOf(const SkillDeploy& skill) {
  std::vector<Action> actions(6);
  forEachField(skill, [&](std::string_view name, const auto& value) {
    if (!name.starts_with("End_")) return;
    // The digit after End_ picks the slot, and the last character the parameter: End_3_Param2 goes
    // to actions[2].parameters[1]. This relies on one-digit numbers, so a seventh action or a
    // ninth parameter needs larger arrays.
    Action& action = actions[static_cast<std::size_t>(name[4] - '1')];
    action.number = name[4] - '0';
    // The lambda is instantiated for each field type, so a plain if would not compile for fields
    // of other types. The type alone tells the column End_3 from its parameters.
    if constexpr (std::is_same_v<std::remove_cvref_t<decltype(value)>, ESkillAction>) action.kind = value;
    else if constexpr (std::is_same_v<std::remove_cvref_t<decltype(value)>, float>)
      action.parameters[static_cast<std::size_t>(name.back() - '1')] = value;
  });
  // This has to come last, because it shifts the slots. If only End_2 is used, its action moves to
  // index 0 but keeps the number 2, so that problems still name the right column.
  std::erase_if(actions, [](const Action& action) { return action.kind == ESkillAction::None; });
  return actions;
}

// Returns whether the skill unbinds itself. Binding such a skill again causes no endless recursion.
bool unbindsItself(int id) {
  const SkillDeploy* skill = SkillDeploy::GetDeploy(id);
  return skill && std::ranges::any_of(actionsOf(*skill), [id](const Action& action) {
           return action.kind == ESkillAction::UnbindSkill && toInt(action.parameters[0]) == id;
         });
}

// Maps each skill to the skills that it can trigger.
using FollowUps = std::map<int, std::set<int>>;
FollowUps findFollowUps() {
  FollowUps followUps;
  for (const SkillDeploy& skill : SkillDeploy::GetTable()) {
    for (const Action& action : actionsOf(skill))
      for (const int followUp : action.skills())
        if (action.kind != ESkillAction::BindSkill || !unbindsItself(followUp)) followUps[skill.id].insert(followUp);
    // Here the link runs the other way: the skill named in the parameter triggers this one. If
    // skill 12 waits for casts of skill 7, the map gets 7 -> 12.
    if (skill.TriggerMethod == ESkillTrigger::AfterSkillCast) followUps[toInt(skill.TriggerParam1)].insert(skill.id);
  }
  return followUps;
}

// Adds to `reached` what `skill` can trigger, at any depth. The starting skill is added only if a
// chain leads back to it: with 5 -> 7 -> 5, a start at 5 gives {5, 7}. Only newly inserted ids are
// followed, which ends the recursion in loops.
void collectReachable(const FollowUps& followUps, int skill, std::set<int>& reached) {
  if (const auto directFollowUps = followUps.find(skill); directFollowUps != followUps.end())
    for (const int id : directFollowUps->second)
      if (id > 0 && reached.insert(id).second) collectReachable(followUps, id, reached);
}

bool providesTarget(ESkillTrigger trigger, Combat::EventTarget target) {
  const Combat::TriggerKind* kind = Combat::TriggerKinds::find(trigger);
  // A trigger without a row provides no target at all.
  return kind && kind->Hands == target;
}

void checkAction(const SkillDeploy& skill, const Action& action) {
  const Combat::ActionKind* kind = Combat::ActionKinds::find(action.kind);
  if (!kind) return addProblem(skill, formatText("End_{0}", action.number), "unknown skill action");
  // The argument "{0}" puts a placeholder back into the result: action 3 gives End_3_Param{0}, the
  // same form as the TriggerParam{0} that checkSkills passes.
  checkParameters(skill, *kind, std::span<const float>(action.parameters),
                  formatText("End_{0}_Param{1}", action.number, "{0}"));
  // A skill that reacts to a buff on an enemy must not add this same buff, since that would set
  // off its own trigger.
  require(action.kind != ESkillAction::AddBuff || skill.TriggerMethod != ESkillTrigger::AddBuffToEnemy ||
              action.parameters[0] != skill.TriggerParam2,
          skill, action.column(1), "the skill would trigger itself forever");
}

// Returns all skills that monsters can use, directly or through other skills.
std::set<int> skillsOfMonsters(const FollowUps& followUps) {
  std::set<int> skills;
  // Shares one set with collectReachable. A skill that is already in it has had its follow-ups
  // collected too, so it can be skipped.
  const auto add = [&](int skill) {
    if (skill > 0 && skills.insert(skill).second) collectReachable(followUps, skill, skills);
  };
  for (const MonsterDeploy& monster : MonsterDeploy::GetTable())
    for (const int skill : {monster.Skill1, monster.Skill2, monster.Skill3}) add(skill);
  for (const MonsterWordDeploy& modifier : MonsterWordDeploy::GetTable()) add(modifier.SkillId);
  return skills;
}

// ---- learning

void checkClass(int id, const std::vector<const SkillSelectDeploy*>& rows) {
  // Starting at -1 makes Index 0 the only valid start of a class. The Index values 0, 1, 1, 2
  // pass, with rowsInStep 1, 1, 2, 1.
  int step = -1, rowsInStep = 0;
  for (const SkillSelectDeploy* row : rows) {
    if (row->Class != id) continue;
    rowsInStep = row->Index == step ? rowsInStep + 1 : 1;
    require(row->Index == step || row->Index == step + 1, *row, "Index", "it has to continue the class without a gap");
    require(row->Index <= 3, *row, "Index", "it has to be from 0 to 3: the window shows four steps");
    require(rowsInStep <= 2, *row, "Index", "at most two rows of a class can have the same Index");
    require(rowsInStep < 2 || row->Branch == 2, *row, "Branch", "of two rows the first has branch 1, the second 2");
    // Continues from the row's own Index even after a gap, so 0, 2, 3 reports only the row with 2.
    step = row->Index;
  }
}

void checkLearning() {
  int fillers = 0;
  std::set<int> classes;
  std::vector<const SkillSelectDeploy*> rows;
  for (const SkillSelectDeploy& row : SkillSelectDeploy::GetTable()) {
    require(row.Rarity >= 1 && row.Rarity <= 4, row, "Rarity", "it has to be from 1 to 4");
    // Pieces of a skill (IsDebris) are not skills themselves, so their ids need no row in the
    // skill table.
    require(row.IsDebris || SkillDeploy::GetDeploy(row.id), row, "id", "there is no skill of this number");
    const bool showsDamage =
        row.desc.find("_damage}") != std::string::npos || row.desc.find("_percent}") != std::string::npos;
    require(!showsDamage || row.DamagePercent != 0, row, "DamagePercent",
            "it has to be set, because the text shows the damage");
    fillers += row.IsFull;
    if (row.IsDebris) {
      // The link has to hold in both directions: the piece names its skill, and the skill lists
      // the piece in NeedPrev.
      const SkillSelectDeploy* completeSkill = SkillSelectDeploy::GetDeploy(row.DebrisSkillId);
      require(completeSkill && std::ranges::count(completeSkill->NeedPrev, row.id) > 0, row, "DebrisSkillId",
              "its skill has to name this piece in NeedPrev");
    }
    // Fillers and pieces take no step in a class, so they must not reach checkClass, where they
    // would count as rows of a step.
    if (row.IsFull || row.IsDebris) continue;
    classes.insert(row.Class);
    // The rows stay in table order, on which the step counting in checkClass depends.
    rows.push_back(&row);
  }
  require(fillers >= 3, "SkillSelect", "it needs three rows with IsFull");
  for (const int id : classes) checkClass(id, rows);
  for (const SkillClassDeploy& row : SkillClassDeploy::GetTable())
    require(classes.contains(row.id), row, "id", "SkillSelect has no skills of this class");
}

} // namespace

void checkSkills() {
  const FollowUps followUps = findFollowUps();
  const std::set<int> monsterSkills = skillsOfMonsters(followUps);
  std::set<int> triggeredSkills;
  // Merges the follow-ups of all skills, to tell below whether a skill has any other that triggers
  // it.
  for (const auto& [skill, next] : followUps) triggeredSkills.insert(next.begin(), next.end());

  for (const SkillDeploy& skill : SkillDeploy::GetTable()) {
    // Starts empty, without the skill itself. So finding its id in the set afterwards proves a
    // loop.
    std::set<int> reached;
    collectReachable(followUps, skill.id, reached);
    require(!reached.contains(skill.id) || skill.MaxRecursion > 0, skill, "MaxRecursion",
            "it has to be above 0: the skill can trigger itself");
    require(skill.CastCount >= 1, skill, "CastCount", "it has to be at least 1");
    require(skill.TargetMethod != ESkillTarget::PrevTarget || triggeredSkills.contains(skill.id), skill, "TargetMethod",
            "PrevTarget needs another skill that triggers this one");
    // TriggerTarget and TriggerPos read what the trigger hands over, so the trigger has to provide
    // exactly that sort of target.
    require(skill.TargetMethod != ESkillTarget::TriggerTarget ||
                providesTarget(skill.TriggerMethod, Combat::EventTarget::Creature),
            skill, "TargetMethod", "its trigger provides no creature as the target");
    require(skill.TargetMethod != ESkillTarget::TriggerPos ||
                providesTarget(skill.TriggerMethod, Combat::EventTarget::Position),
            skill, "TargetMethod", "its trigger provides no position");
    require(!monsterSkills.contains(skill.id) || skill.TriggerMethod != ESkillTrigger::PressKey, skill, "TriggerMethod",
            "skills of monsters can't have PressKey");
    if (const Combat::TriggerKind* kind = Combat::TriggerKinds::find(skill.TriggerMethod)) {
      // The order matters: the element at index 0 has to be TriggerParam1, so that the problems
      // name the right column.
      const std::array numbers{skill.TriggerParam1, skill.TriggerParam2, skill.TriggerParam3, skill.TriggerParam4,
                               skill.TriggerParam5, skill.TriggerParam6, skill.TriggerParam7, skill.TriggerParam8};
      checkParameters(skill, *kind, std::span<const float>(numbers), "TriggerParam{0}");
    }
    for (const Action& action : actionsOf(skill)) {
      checkAction(skill, action);
      // An unknown action was already reported by checkAction, so a null kind is passed over here.
      const Combat::ActionKind* kind = Combat::ActionKinds::find(action.kind);
      require(!monsterSkills.contains(skill.id) || !kind || !kind->ForHeroes, skill,
              formatText("End_{0}", action.number), "only heroes can use this action");
    }
  }

  for (const MonsterWordDeploy& modifier : MonsterWordDeploy::GetTable()) {
    // Unlike the loop check above, this set starts with the modifier's own skill, because that
    // skill may contain SummonSelf directly.
    std::set<int> reached{modifier.SkillId};
    collectReachable(followUps, modifier.SkillId, reached);
    const bool copiesItself = std::ranges::any_of(reached, [](int id) {
      const SkillDeploy* skill = SkillDeploy::GetDeploy(id);
      if (!skill) return false;
      const std::vector<Action> actions = actionsOf(*skill);
      return std::ranges::count(actions, ESkillAction::SummonSelf, &Action::kind) > 0;
    });
    require(!copiesItself || modifier.DisableInSummonSelf, modifier, "DisableInSummonSelf",
            "it has to be true, or copies of the monster copy themselves forever");
  }
  checkLearning();
}

} // namespace check
