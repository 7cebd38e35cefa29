// Making the battle's entities. They are there when the initialisation phase ends; the handles are good at once.
#pragma once

#include "game/combat/world/requests.h"
#include "game/combat/world/singletons.h"

namespace Combat {

struct MonsterSpawnParams {
  int MonsterId = 0;
  float Hp = 1; // times the row's
  Combat::AtkValue AtkValue;
  vec3 BornPos{0};
  vec3 CenterPos{0}; // of the group
  Entity Parent;     // master of a summon
  float AutoDestroyDelay = 0;
  float BornAngle = 0;
  float FormationMinDist = 0;
  float AddScaleFactor = 0;
  int BornEffect = 0; // 0: the row's
  bool BanDrop = false;
};

namespace FactoryHelper {

// ---- creatures; none when a row is missing
Entity CreateCharacter(World& world, const InitCharacters& info, bool isLocalPlayer, vec3 bornPos, int sideSlotId);
// Without a spawn point only its CreatureType is set.
Entity CreateMonster(World& world, const SpawnMonsterProperties& spawn, const MonsterSpawnParams& params);
// Also for a change of guns in the middle of a frame, hence the list of changes.
Entity CreateGun(World& world, CommandBuffer& changes, int gunId, const AtkValue& atkValue, Entity master);

// ---- what they carry
void CreateBuff(World& world, const CreateBuffData& request);
void CreateSkill(World& world, int skillId, const CreateSkillBuffer& request, bool isBindSkill = false);
void CreateProgressBar(World& world, const ProgressBarCreateBuffer& request);
void CreateProgressDots(World& world, const ProgressBarDotsBuffer& request);

// ---- everything else
void CreateBullet(World& world, const BulletCreateBuffer& request);
void CreateDoodad(World& world, const DoodadCreateBuffer& request);
Entity CreateEffects(World& world, const EffectCreateBuffer& request);
void CreateDropItem(World& world, const DropItemCreateBuffer& request);
void CreateDamageNumber(World& world, const DamageNumberCreateBuffer& request);

// ---- what goes with a dying creature
void RemoveAllDoodad(World& world, Entity creature); // those without an end of their own
void RemoveAllEffect(World& world, Entity creature);

} // namespace FactoryHelper

} // namespace Combat
