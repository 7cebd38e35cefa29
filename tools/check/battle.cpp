// Checks the tables of the battle: maps, monsters, guns, bullets, buffs and drops.
#include "engine/base/maths.h"
#include "engine/base/text.h"
#include "game/combat/actors/buff_types.h"
#include "game/combat/monsters/movement.h"
#include "game/meta/data/challenge_tables.h"
#include "game/shell/battle_tables.h"
#include "tools/check/parameters.h"
#include "tools/check/problems.h"
#include "tools/check/rules.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <set>

using namespace engine;

namespace check {

namespace {

// A turn speed may equal its limit, while the melee size has to stay below its own. The messages
// in checkBullets repeat the 10 as text, so they have to change together with it.
constexpr float kMaxTurnSpeed = 10, kMaxMeleeSize = 6.25f;

using Actions = std::vector<std::pair<ESkillAction, float>>; // actions of a skill, each with its first parameter
// The result has all six slots in their order, including those that do nothing, so callers filter
// by the action. What the parameter means depends on that action: a monster id for spawning, a
// bullet id for shooting.
Actions actionsOf(const SkillDeploy& skill) {
  return {{skill.End_1, skill.End_1_Param1}, {skill.End_2, skill.End_2_Param1}, {skill.End_3, skill.End_3_Param1},
          {skill.End_4, skill.End_4_Param1}, {skill.End_5, skill.End_5_Param1}, {skill.End_6, skill.End_6_Param1}};
}

// Returns the monsters that skills spawn with this action.
std::set<int> monstersSpawnedBy(ESkillAction spawnAction) {
  // A set, because several skills may spawn the same monster. The ids are not looked up here, so
  // callers must expect some without a row.
  std::set<int> monsters;
  for (const SkillDeploy& skill : SkillDeploy::GetTable())
    for (const auto& [action, monster] : actionsOf(skill))
      if (action == spawnAction) monsters.insert(toInt(monster));
  return monsters;
}

// `row` is a monster, or a spawn template that replaces the movement of all its monsters.
template<class Row> void checkMove(const Row& row, bool inFormation) {
  // Works for both row types because they use the same column names. MoveMode None has no entry in
  // MoveKinds and is accepted without looking at its parameters; another mode without an entry is
  // reported.
  const Combat::MoveKind* kind = Combat::MoveKinds::find(row.MoveMode);
  if (!kind) return require(row.MoveMode == EMonsterMoveMode::None, row, "MoveMode", "unknown way of moving");
  require(inFormation || !kind->NeedsFormation, row, "MoveMode", "only for monsters of formations");
  const std::array numbers{row.MoveParam1, row.MoveParam2, row.MoveParam3,
                           row.MoveParam4, row.MoveParam5, row.MoveParam6};
  checkParameters(row, *kind, std::span<const float>(numbers), "MoveParam{0}");
}

// Checks one of the two monsters that serve as walls of a cage. `otherWall` is the id of the other one.
void checkCageWall(int id, EMonsterCollisionType shape, int otherWall) {
  const MonsterDeploy* row = MonsterDeploy::GetDeploy(id);
  const MonsterDeploy* otherRow = MonsterDeploy::GetDeploy(otherWall);
  // A missing wall is not reported here, because kRequiredIds in ids.cpp already demands the
  // monsters 501 and 502.
  if (!row) return;
  require(row->MoveMode == EMonsterMoveMode::None, *row, "MoveMode", "it has to be None: a cage does not move");
  require(row->BanHurt, *row, "BanHurt", "it has to be true: a cage can't be damaged");
  require(row->CollisionType == shape, *row, "CollisionType", "cage walls: 501 is horizontal, 502 vertical");
  // Skipped if the other wall is missing. Since each wall is checked against the other, a shared
  // view is reported for both rows.
  require(!otherRow || row->ResId != otherRow->ResId, *row, "ResId",
          "horizontal and vertical cage walls need different views");
}

void checkMonster(const MonsterDeploy& monster, float maxScale) {
  const float reach = 0.4f * monster.Scale;
  const auto* resource = ResourceDeploy::GetDeploy(monster.ResId);
  if (monster.AttackMode == EMonsterAttackMode::Melee) {
    require(toInt(monster.AttackParam1) >= 1, monster, "AttackParam1",
            "it has to be at least 1: only whole seconds count");
    // This compares the raw values, without the conversion to whole seconds above: an AttackParam1
    // of 1.5 allows an AttackParam2 of 1.4.
    require(monster.AttackParam2 <= monster.AttackParam1, monster, "AttackParam2",
            "it has to be at most AttackParam1, the length of an attack");
    // If the resource has no row, its scale counts as 1, so that the monster's own scale is still
    // checked.
    require(monster.Scale * maxScale * (resource ? resource->Scale() : 1) < kMaxMeleeSize, monster, "Scale",
            "it is too large for its melee attack to reach the hero");
  }
  // The checks below read MoveParam2 as the distance at which the monster stops, so they apply to
  // Direct movement alone.
  if (monster.MoveMode != EMonsterMoveMode::Direct) return;
  // The melee limit grows with the square root of Scale, the contact limit in proportion to it. At
  // Scale 1 they are 0.75 and 0.4, at Scale 4 they are 1.5 and 1.6. A monster without an attack
  // needs the contact limit only if it deals contact damage.
  if (monster.AttackMode == EMonsterAttackMode::Melee)
    require(monster.MoveParam2 < 0.75f * std::sqrt(monster.Scale), monster, "MoveParam2",
            "it stops too far away for its melee attack");
  else if (monster.AttackMode == EMonsterAttackMode::None && monster.CollisionDamageInterval > 0)
    require(monster.MoveParam2 < reach, monster, "MoveParam2", "it stops too far away for its contact damage");
}

// The pools are read first, because the scale limit of a monster depends on whether some pool uses
// it as an elite or a boss.
void checkMonsters() {
  std::set<int> elites, bosses;
  for (const SpawnMonsterPoolDeploy& pool : SpawnMonsterPoolDeploy::GetTable()) {
    for (const auto* list : {&pool.elite, &pool.elite_boss}) elites.insert(list->begin(), list->end());
    for (const auto* list : {&pool.boss1, &pool.boss2, &pool.boss3}) bosses.insert(list->begin(), list->end());
  }
  const std::set<int> formations = monstersSpawnedBy(ESkillAction::SpawnFormation);
  for (const MonsterDeploy& monster : MonsterDeploy::GetTable()) {
    checkMove(monster, formations.contains(monster.id));
    // Bosses are tested first, so a monster that is both elite and boss is checked with the larger
    // factor, 3.5.
    checkMonster(monster, bosses.contains(monster.id) ? 3.5f : elites.contains(monster.id) ? 2.5f : 1);
  }
  // A spawn template has no monster to look up in `formations`; here Surround decides whether ways
  // of moving that need a formation are allowed.
  for (const SpawnTemplateDeploy& row : SpawnTemplateDeploy::GetTable())
    checkMove(row, row.API == ESpawnTemplate::Surround);
  checkCageWall(501, EMonsterCollisionType::Fence_Horiz, 502);
  checkCageWall(502, EMonsterCollisionType::Fence_Vert, 501);
}

void checkGuns() {
  for (const GunDeploy& gun : GunDeploy::GetTable()) {
    require(gun.FireRate > 0, gun, "FireRate", "it has to be above 0");
    require(gun.ReloadRate > 0, gun, "ReloadRate", "it has to be above 0");
    require(gun.BulletCost >= 1, gun, "BulletCost", "it has to be at least 1");
    // A full clip has to pay for at least one shot: with a BulletCost of 3, a ClipCount of 2 is
    // reported.
    require(gun.ClipCount >= gun.BulletCost, gun, "ClipCount", "it has to be at least BulletCost");
    require(gun.FireMode != EFireMode::Charge || gun.FireModeParam2 > 0, gun, "FireModeParam2", "it has to be above 0");
    require(gun.TargetCheckBuffType == BuffType::None || gun.TargetCheckBuffType == BuffType::Spore, gun,
            "TargetCheckBuffType", "it has to be None or Spore");
  }
}

// Returns whether a behaviour ends the bullet: it destroys the bullet, or makes it move, because moving bullets end at
// their maximum distance.
bool hasEndingBehaviour(const BulletDeploy& bullet) {
  using enum EBulletBehaviourAction;
  const auto ends = [](EBulletBehaviourAction action) {
    return action == Explosion || action == SetVelocity || action == HeadingToNearEnemy || action == HeadingToPlayer;
  };
  // A bullet can have several behaviour rows, and each row has two actions. One ending action in
  // either slot of one row is enough.
  return std::ranges::any_of(BulletBehaviourDeploy::GetTable(), [&](const BulletBehaviourDeploy& row) {
    return row.BulletId == bullet.id && (ends(row.Action) || ends(row.Action2));
  });
}

// Returns the bullets that deal a monster's damage: those of its gun, its melee attack and its skills.
std::vector<int> bulletsOf(const MonsterDeploy& monster) {
  using enum ESkillAction;
  // For these actions, the first parameter is a bullet id. A new action that deals damage through
  // a bullet has to be added here, or the DamageClass check for summons will not see its bullets.
  constexpr ESkillAction withBullets[] = {ShootBullet, ShootBulletMuzzle, Explosion, Damage,
                                          DamageAoe,   ViewRangeDamage,   Doodad,    ShootDoodad};
  std::vector<int> bullets;
  // Melee attacks use bullet 1, which kRequiredIds in ids.cpp keeps in the table.
  if (monster.AttackMode == EMonsterAttackMode::Melee) bullets.push_back(1);
  // For Shoot, AttackParam1 is the id of a gun, while for Melee it is the length of the attack. So
  // the mode has to be tested before the lookup.
  if (monster.AttackMode == EMonsterAttackMode::Shoot)
    if (const GunDeploy* gun = GunDeploy::GetDeploy(toInt(monster.AttackParam1))) bullets.push_back(gun->BulletId);
  for (const int id : {monster.Skill1, monster.Skill2, monster.Skill3})
    if (const SkillDeploy* skill = SkillDeploy::GetDeploy(id))
      for (const auto& [action, bullet] : actionsOf(*skill))
        if (std::ranges::count(withBullets, action) > 0) bullets.push_back(toInt(bullet));
  // The list may hold the same bullet twice, and ids without a row, so the caller looks each one
  // up.
  return bullets;
}

void checkBullets() {
  for (const BulletDeploy& bullet : BulletDeploy::GetTable()) {
    // Follows the chain of splits until it ends or comes back to a bullet already seen. If 5
    // splits into 6 and 6 into 5, the second insert of 5 fails and the loop stops at 5, which
    // still has a SplitBulletId, so it is reported. A bullet that merely leads into such a circle
    // is reported too. A chain that ends at a missing row passes.
    std::set<int> splitBulletIds;
    const BulletDeploy* splitBullet = &bullet;
    while (splitBullet && splitBullet->SplitBulletId > 0 && splitBulletIds.insert(splitBullet->id).second)
      splitBullet = BulletDeploy::GetDeploy(splitBullet->SplitBulletId);
    require(!splitBullet || splitBullet->SplitBulletId <= 0, bullet, "SplitBulletId", "it splits forever");
    // Doodads need a view but are exempt from the check for an end. Other bullets pass it with a
    // velocity, a Dist of 0 or an ending behaviour.
    if (bullet.IsDoodad) require(bullet.ResourceId > 0, bullet, "ResourceId", "a doodad needs a view");
    else
      require(bullet.Velocity != 0 || bullet.Dist == 0 || hasEndingBehaviour(bullet), bullet, "Velocity",
              "it never ends: no velocity, and no behaviour that ends it");
  }
  for (const BulletBehaviourDeploy& row : BulletBehaviourDeploy::GetTable()) {
    using enum EBulletBehaviourAction;
    const auto steers = [](EBulletBehaviourAction action) {
      return action == HeadingToNearEnemy || action == HeadingToPlayer;
    };
    // Both actions of a row share one TriggerAction, so Bounce in either slot ties the whole row
    // to OnHitFence.
    require((row.Action != Bounce && row.Action2 != Bounce) || row.TriggerAction == EBulletBehaviourTrigger::OnHitFence,
            row, "TriggerAction", "it has to be OnHitFence for the action Bounce");
    // Param2 belongs to the first action and Param2_2 to the second, so each is limited only if
    // its own action steers.
    require(!steers(row.Action) || row.Param2 <= kMaxTurnSpeed, row, "Param2", "it has to be at most 10");
    require(!steers(row.Action2) || row.Param2_2 <= kMaxTurnSpeed, row, "Param2_2", "it has to be at most 10");
  }
  // DamageClass is a column of the bullet, so a bullet that a summon shares with other monsters is
  // bound by this rule for all of them.
  for (const int id : monstersSpawnedBy(ESkillAction::SummonMonster))
    if (const MonsterDeploy* summon = MonsterDeploy::GetDeploy(id))
      for (const int bullet : bulletsOf(*summon))
        if (const BulletDeploy* row = BulletDeploy::GetDeploy(bullet))
          require(row->DamageClass == EDamageType::None || row->DamageClass == EDamageType::Element, *row,
                  "DamageClass", "it has to be None or Element for bullets of summons");
}

void checkBuffs() {
  for (const BuffDeploy& buff : BuffDeploy::GetTable()) {
    const Combat::BuffKind* kind = Combat::BuffKinds::find(buff.BuffType);
    if (!kind) {
      addProblem(buff, "BuffType", "unknown buff type");
      // The checks below dereference `kind`, so a buff of unknown type gets this one report and no
      // others.
      continue;
    }
    const std::array numbers{buff.Param1, buff.Param2, buff.Param3, buff.Param4, buff.Param5, buff.Param6};
    checkParameters(buff, *kind, std::span<const double>(numbers), "Param{0}");
    require(buff.BuffType != BuffType::ForceSetClipCount || buff.Duration == 0, buff, "Duration",
            "it has to be 0: a fixed clip size is permanent");
    // Relies on the order of the enumeration: the rule covers all types from Curse to PoisonDot,
    // both included. A member inserted between them falls under it as well.
    require(buff.BuffType < BuffType::Curse || buff.BuffType > BuffType::PoisonDot ||
                buff.id == static_cast<int>(buff.BuffType),
            buff, "id", "it has to be the number of the status in BuffType");
  }
}

void checkDrops() {
  for (const MonsterTypeDeploy& row : MonsterTypeDeploy::GetTable())
    for (const auto& [column, list] : {std::pair{"Drop1", &row.Drop1}, {"Drop2", &row.Drop2}})
      for (const std::vector<int>& entry : *list) {
        // For example, the entry 21, 100, 2 is item 21 with weight 100 and count 2.
        require(entry.size() == 3, row, column, "an entry needs three numbers: item, weight and count");
        // Item 0 needs no row in DropItem. The message is built even if the check passes, so it
        // has to guard against an empty entry a second time.
        require(entry.empty() || entry[0] == 0 || DropItemDeploy::GetDeploy(entry[0]), row, column,
                formatText("there is no DropItem {0}", entry.empty() ? 0 : entry[0]));
      }
  for (const DropItemDeploy& item : DropItemDeploy::GetTable()) {
    require(!(item.CanMagnet || item.AutoPick) || item.Acceleration > 0, item, "Acceleration",
            "it has to be above 0, or the item never reaches the hero");
    require(item.InMapLevel <= 0 || item.DestroyDelay == 0, item, "DestroyDelay",
            "it has to be 0: items marked by an arrow stay");
    // A delay of 0 means that the item stays. Exactly 3 is still too short, 3.5 is enough.
    require(!item.AutoPick || item.DestroyDelay == 0 || item.DestroyDelay > 3, item, "DestroyDelay",
            "it has to be 0 or above 3, or the item vanishes before it is collected");
  }
}

} // namespace

void checkMaps() {
  for (const MapDeploy& piece : MapDeploy::GetTable()) {
    require(piece.Prob > 0, piece, "Prob", "it has to be above 0");
    // Pieces and scenes are linked by MapName. This finds pieces that no scene uses; the loop
    // below finds scenes that lack pieces.
    require(SceneDeploy::First([&](const SceneDeploy& scene) { return scene.MapName == piece.MapName; }), piece,
            "MapName", "no scene has this map");
  }
  for (const SceneDeploy& scene : SceneDeploy::GetTable()) {
    require(scene.MapChunkSize > 0, scene, "MapChunkSize", "it has to be above 0");
    const auto hasPieces = [&](EMapChunkSide side) {
      const auto pieces = scene.GetMapResourceTableList();
      return std::ranges::count(pieces, side, &MapDeploy::Side) > 0;
    };
    require(hasPieces(EMapChunkSide::Center), scene, "MapName", "its map has no centre pieces");
    // A limit above 0 needs walls on both opposite sides: a WidthLimit of 20 with only Left pieces
    // is reported. A limit of 0 or less needs none.
    require(scene.WidthLimit <= 0 || (hasPieces(EMapChunkSide::Left) && hasPieces(EMapChunkSide::Right)), scene,
            "WidthLimit", "there are no walls for it");
    require(scene.HeightLimit <= 0 || (hasPieces(EMapChunkSide::Up) && hasPieces(EMapChunkSide::Down)), scene,
            "HeightLimit", "there are no walls for it");
  }
}

void checkFighters() {
  checkMonsters();
  checkGuns();
  checkBullets();
  checkBuffs();
  checkDrops();
}

} // namespace check
