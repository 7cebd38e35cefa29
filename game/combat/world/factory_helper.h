// Creates the battle's entities. The returned handles can be stored immediately; the entities exist from the end of the
// initialisation phase.
#pragma once

#include "game/combat/world/requests.h"
#include "game/combat/world/singletons.h"

namespace Combat {

struct MonsterSpawnParams {
  int MonsterId = 0;
  float Hp = 1; // multiplies HpFac of the monster's row
  Combat::AtkValue AtkValue;
  vec3 BornPos{0};
  vec3 CenterPos{0};          // centre of the monster's group or formation
  Entity Parent;              // master, if the monster is a summon
  float AutoDestroyDelay = 0; // lifetime in seconds; 0: lifetime of the monster's row
  float BornAngle = 0;        // degrees; where a summon starts to circle its master
  float FormationMinDist = 0; // the smaller of the formation's width and height; 0: no formation
  float AddScaleFactor = 0;   // share by which the monster is enlarged
  int BornEffect = 0;         // resource of the effect with which the monster appears; 0: effect of the monster's row
  bool BanDrop = false;       // the monster drops nothing
};

namespace FactoryHelper {

// ---- creatures; the functions return a null entity if a table row is missing
Entity CreateCharacter(World& world, const InitCharacters& info, bool isLocalPlayer, vec3 bornPos, int ringSlot);
// `spawnPoint` holds the properties of the spawn point. For a monster without one, only its CreatureType is set.
Entity CreateMonster(World& world, const SpawnMonsterProperties& spawnPoint, const MonsterSpawnParams& params);
// Takes the command buffer as a parameter because guns are also changed outside the initialisation phase.
Entity CreateGun(World& world, CommandBuffer& changes, int gunId, const AtkValue& atkValue, Entity master);

// ---- skills, buffs and bars of creatures
void CreateBuff(World& world, const CreateBuffData& request);
void CreateSkill(World& world, int skillId, const CreateSkillBuffer& request, bool isBindSkill = false);
void CreateProgressBar(World& world, const ProgressBarCreateBuffer& request);
void CreateProgressDots(World& world, const ProgressBarDotsBuffer& request);

// ---- other entities
void CreateBullet(World& world, const BulletCreateBuffer& request);
void CreateDoodad(World& world, const DoodadCreateBuffer& request);
Entity CreateEffects(World& world, const EffectCreateBuffer& request);
void CreateDropItem(World& world, const DropItemCreateBuffer& request);
void CreateDamageNumber(World& world, const DamageNumberCreateBuffer& request);

// ---- removal together with a dying creature
void RemoveAllDoodad(World& world, Entity creature); // keeps doodads with a limited lifetime
void RemoveAllEffect(World& world, Entity creature);

} // namespace FactoryHelper

} // namespace Combat
