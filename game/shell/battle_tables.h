// Row classes of the tables for battles, sounds and texts. The battle simulation does not use them directly: it has its
// own configuration (game/combat/world/config.h).
#pragma once

#include "game/shell/table.h"
#include "game/shell/table_enums.h"

#include <map>
#include <string>
#include <vector>

// A row of a mission's timeline: the monsters that appear from second Sec until the Sec of the next row. Each timeline
// has its own table.
struct SpawnTimelineDeploy : BaseDeploy<SpawnTimelineDeploy> {
  int id = 0,
      Sec = 0,        // mission second from which the row applies
      Count = 0,      // number of ordinary monsters until the next row
      Level = 0;      // enough experience for this level should have dropped by second Sec
  float GoldFac = 0,  // share of the mission's gold that should have dropped by second Sec
      SmallHpMul = 0, // additional hit point factor for ordinary monsters
      Hp = 0,         // hit point factor
      Speed = 0;
  std::vector<int> MonsterIdIndex,   // indices in the monster pool of the monsters to use; empty: all
      DefaultTemplate;               // ids of the spawn templates that the row always adds
  int Score = 0;                     // budget for spawn templates that are picked at random; each costs its own Score
  std::vector<int> RandomNormalPool; // ids of monster pools; one is picked at random and replaces the mission's pool
  FIELDS(SpawnTimelineDeploy, id, Sec, Count, Level, GoldFac, SmallHpMul, Hp, Speed, MonsterIdIndex, DefaultTemplate,
         Score, RandomNormalPool)
};

struct MissionDeploy : BaseDeploy<MissionDeploy> {
  static constexpr std::string_view TableName = "Mission";
  int id = 0;
  float Hp = 0, HpHard = 0, HpEvil = 0;
  float CameraDist = 0, CameraDistPad = 0; // despite the names, CameraDist is for tablets and CameraDistPad for phones
  std::string SpawnTimeline;               // name of the timeline table
  std::vector<int> RandomSceneId;          // ids of scenes, one of which is picked
  int SceneId = 0,
      PoolId = 0,             // id of the pool of monsters
      TemplateId = 0,         // id of the MissionTemplate row
      EliteWordCount = 0;     // number of affixes that each elite gets
  bool TimePauseBoss = false; // the mission time stops while a boss is alive
  FIELDS(MissionDeploy, id, Hp, HpHard, HpEvil, CameraDist, CameraDistPad, SpawnTimeline, RandomSceneId, SceneId,
         PoolId, TemplateId, EliteWordCount, TimePauseBoss)

  float GetCameraDist() const;
  // Returns the rows of the mission's timeline, sorted by id; empty if it has none.
  std::vector<const SpawnTimelineDeploy*> GetSpawnTimeLine() const;
};

// A chunk of ground from which the map of a scene is built.
struct MapDeploy : BaseDeploy<MapDeploy> {
  static constexpr std::string_view TableName = "MapList";
  int id = 0;
  std::string MapName;
  EMapChunkSide Side{}; // where the chunk may be: inside the map or at one of its edges
  int ResId = 0;        // id of the Resource row
  float Prob = 0;       // weight in the random choice
  FIELDS(MapDeploy, id, MapName, Side, ResId, Prob)

  static std::vector<const MapDeploy*> GetByMapName(std::string_view mapName);
};

struct SceneDeploy : BaseDeploy<SceneDeploy> {
  static constexpr std::string_view TableName = "Scene";
  int id = 0;
  std::string MapName;
  int WidthLimit = 0, HeightLimit = 0; // in chunks; 0 or less: unlimited
  float MapChunkSize = 0;              // width and height of a chunk in units
  int Bgm = 0;                         // id of the background music
  FIELDS(SceneDeploy, id, MapName, WidthLimit, HeightLimit, MapChunkSize, Bgm)

  std::vector<const MapDeploy*> GetMapResourceTableList() const { return MapDeploy::GetByMapName(MapName); }
};

// A modifier of a mission, for example more revivals or no summons. The tables call modifiers "words".
struct MissionWordDeploy : BaseDeploy<MissionWordDeploy> {
  static constexpr std::string_view TableName = "MissionWord";
  int id = 0;
  std::string Name;
  bool IsGood = false; // helps the player
  EWordKey Key{};      // kind of effect
  float Param1 = 0;    // parameter of the effect: an amount or an id
  int SkillId = 0,     // skill that the modifier gives
      Group = 0;
  std::string Desc;
  bool AllowDaily = false; // also used in daily challenges
  // Ids of the SkillSelect rows that have no effect under this modifier, so they aren't offered.
  std::vector<int> Useless;
  FIELDS(MissionWordDeploy, id, Name, IsGood, Key, Param1, SkillId, Group, Desc, AllowDaily, Useless)

  // Returns all modifiers, or only those for daily challenges.
  static std::vector<const MissionWordDeploy*> GetDeployList(bool onlyDaily);
  // Returns the ids of all skills that have no effect under these modifiers.
  static std::vector<int> GetUselessSkills(const std::vector<int>& modifiers);
};

// An affix of elites and bosses: a special ability that comes with a skill. The tables call affixes "words".
struct MonsterWordDeploy : BaseDeploy<MonsterWordDeploy> {
  static constexpr std::string_view TableName = "MonsterWord";
  int id = 0;
  std::string Name;
  int SkillId = 0,
      Group = 0,                   // above 0: a monster gets only one affix of the group
      OpenLv = 0;                  // city level from which the affix is used
  bool DisableBoss = false,        // bosses can't get the affix
      DisableInSummonSelf = false; // copies that the monster summons of itself don't get the affix
  FIELDS(MonsterWordDeploy, id, Name, SkillId, Group, OpenLv, DisableBoss, DisableInSummonSelf)
};

struct MonsterTypeDeploy : BaseDeploy<MonsterTypeDeploy, ECreatureType> {
  static constexpr std::string_view TableName = "MonsterType";
  ECreatureType id{};
  std::vector<std::vector<int>> Drop1, Drop2; // entries of {item, weight, count}
  std::vector<int> addBuffs;                  // ids of the buffs with which the monsters start
  FIELDS(MonsterTypeDeploy, id, Drop1, Drop2, addBuffs)
};

struct MonsterDeploy : BaseDeploy<MonsterDeploy> {
  static constexpr std::string_view TableName = "Monster";
  int id = 0,
      libType = 0; // tab of the monster library, for example that of bosses; 0: not listed
  std::string Name;
  float Scale = 0,
        CollisionDamageInterval = 0;  // seconds between two hits by contact; 0: no contact damage
  std::vector<int> CollisionHitSound; // ids of sounds, one of which is played
  int CollisionHitEffect = 0,
      BornRes = 0; // effect with which the monster appears
  EMonsterAttackMode AttackMode{};
  // Shoot: gun id, range. Melee: seconds between two attacks, delay of the hit in seconds.
  float AttackParam1 = 0, AttackParam2 = 0, AttackParam3 = 0;
  EMonsterMoveMode MoveMode{};
  // What these parameters mean depends on MoveMode.
  float MoveParam1 = 0, MoveParam2 = 0, MoveParam3 = 0, MoveParam4 = 0, MoveParam5 = 0, MoveParam6 = 0;
  EMonsterCollisionType CollisionType{};
  bool BanTurn = false,      // the view never flips
      BanBuff = false,       // buffs can't be added
      BanAutoTarget = false, // automatic aiming ignores the monster
      BanHurt = false,       // can't be hurt
      BanRepel = false,      // can't be knocked back
      BanHpBar = false,      // has no bar for its hit points
      BanOverDist = false;   // doesn't teleport to the hero when it is far away
  float HpFac = 0,           // multiplies the hit points that the mission sets for its monsters
      AtkFac = 0;            // multiplies the attack that the mission sets for its monsters
  int ResId = 0,             // view, a row of "Resource"
      DestroyResId = 0;      // effect that is shown when the corpse disappears; 0: none
  std::vector<int> DieSound;
  float DelayDestroySec = 0; // lifetime of the monster in seconds; 0: no limit
  int Skill1 = 0, Skill2 = 0, Skill3 = 0;
  bool SpeedWithAtkSpeed = false, // a summon's attack speed also changes its movement
      SkillWithScale = false,     // an elite's or a boss's bullets and skill effects are enlarged
      DisableSummonDmg = false,   // its damage doesn't count as damage by summons
      DontCheckBullet = false;    // its bullets keep flying after its death
  FIELDS(MonsterDeploy, id, libType, Name, Scale, CollisionDamageInterval, CollisionHitSound, CollisionHitEffect,
         BornRes, AttackMode, AttackParam1, AttackParam2, AttackParam3, MoveMode, MoveParam1, MoveParam2, MoveParam3,
         MoveParam4, MoveParam5, MoveParam6, CollisionType, BanTurn, BanBuff, BanAutoTarget, BanHurt, BanRepel,
         BanHpBar, BanOverDist, HpFac, AtkFac, ResId, DestroyResId, DieSound, DelayDestroySec, Skill1, Skill2, Skill3,
         SpeedWithAtkSpeed, SkillWithScale, DisableSummonDmg, DontCheckBullet)

  static std::vector<int> GetMonsterIdByLibType(int libType);
};

struct GunDeploy : BaseDeploy<GunDeploy> {
  static constexpr std::string_view TableName = "Gun";
  int id = 0,
      SkillId = 0;     // skill that the hero gets with the gun
  float ViewRange = 0; // radius of the hero's light
  int ResId = 0;
  float ShootModelBack = 0; // recoil: distance by which a shot moves the gun back, in units
  EFireMode FireMode{};
  // What these parameters mean depends on FireMode.
  float FireModeParam1 = 0, FireModeParam2 = 0, FireModeParam3 = 0, FireModeParam4 = 0, FireModeParam5 = 0,
        FireModeParam6 = 0, FireModeParam7 = 0, FireModeParam8 = 0;
  float MoveSpeedFactor = 0; // multiplies the hero's speed while he shoots
  int MuzzleResourceId = 0;
  float FireRate = 0; // shots per second
  int BulletId = 0,
      ClipCount = 0,       // ammunition in a full clip
      BulletCost = 0;      // ammunition that a shot uses up
  float ReloadRate = 0,    // duration of reloading in seconds
      ScatteringAngle = 0, // largest random deviation of a shot
      AutoReloadWait = 0;  // seconds without a shot after which the gun reloads
  std::vector<int> ShootSound, ReloadSound;
  ECameraShake CameraShake{};
  bool MuzzleLoop = false;        // the muzzle effect is looped while the gun shoots
  int DamageBulletId = 0;         // id of the bullet whose damage the UI displays; 0: same as BulletId
  float BaseAtk = 0;              // attack of the gun without upgrades
  BuffType TargetCheckBuffType{}; // enemies that already have enough buffs of this type are targeted last
  FIELDS(GunDeploy, id, SkillId, ViewRange, ResId, ShootModelBack, FireMode, FireModeParam1, FireModeParam2,
         FireModeParam3, FireModeParam4, FireModeParam5, FireModeParam6, FireModeParam7, FireModeParam8,
         MoveSpeedFactor, MuzzleResourceId, FireRate, BulletId, ClipCount, BulletCost, ReloadRate, ScatteringAngle,
         AutoReloadWait, ShootSound, ReloadSound, CameraShake, MuzzleLoop, DamageBulletId, BaseAtk, TargetCheckBuffType)
};

// A rule that changes a flying bullet: when the trigger fires, both actions run.
struct BulletBehaviourDeploy : BaseDeploy<BulletBehaviourDeploy> {
  static constexpr std::string_view TableName = "BulletBehaviour";
  int id = 0,
      BulletId = 0;                        // the bullet that is changed
  EBulletBehaviourTrigger TriggerAction{}; // event that starts the actions
  // What these parameters mean depends on TriggerAction.
  double TriggerParam1 = 0, TriggerParam2 = 0, TriggerParam3 = 0;
  EBulletBehaviourAction Action{};
  double Param1 = 0, Param2 = 0, Param3 = 0; // parameters of Action
  EBulletBehaviourAction Action2{};
  double Param2_1 = 0, Param2_2 = 0, Param2_3 = 0; // parameters of Action2
  FIELDS(BulletBehaviourDeploy, id, BulletId, TriggerAction, TriggerParam1, TriggerParam2, TriggerParam3, Action,
         Param1, Param2, Param3, Action2, Param2_1, Param2_2, Param2_3)
};

struct BulletDeploy : BaseDeploy<BulletDeploy> { // also describes areas and traps on the ground (IsDoodad)
  static constexpr std::string_view TableName = "Bullet";
  int id = 0;
  std::string Name;
  int ClassId = 0, // group of bullets; a buff can apply to a single group
      ResourceId = 0;
  EDamageWith DamageWith{}; // second category of the damage, besides DamageClass
  float Scale = 0,
        Dist = 0, // range in units
      Velocity = 0, Acceleration = 0,
        BombRadius = 0;             // radius of the explosion
  bool BanHit = false,              // flies through creatures
      BanTurn = false,              // the picture is not rotated to the direction of flight
      LRTurn = false;               // with BanTurn: the picture is mirrored if the bullet flies to the left
  float HitForce = 0;               // strength of the knockback
  int HitBuffId = 0;                // buff that the victims get
  float HitBuffTime = 0;            // duration of that buff in seconds
  int BombDoodadId = 0;             // area or trap that the explosion leaves behind
  bool CanDestroy = false,          // the hero can destroy the bullet if a monster has fired it
      IsDoodad = false;             // an area or trap on the ground, not a bullet
  float DoodadContTime = 0;         // duration of the area or trap in seconds
  bool DoodadOverExplosion = false; // the trap explodes when its duration ends
  int DamageCheckBuffId = 0;        // above 0: the area hurts only creatures with this buff
  float DoodadInterval = 0;         // seconds between two hits of an area on a creature; 0: this is a trap
  int DoodadScaleWithBullet = 0,    // above 0: id of a bullet; buffs that enlarge it enlarge the area, too
      SplitCount = 0;               // number of bullets in a fan
  float SplitParam = 0;             // angle of the fan
  int HorizCount = 0;               // number of parallel bullets in a shot
  float HorizParam = 0;             // distance between parallel bullets in units
  int SplitBulletId = 0, PenetratingCount = 0, BounceCount = 0;
  int BombEffectId = 0, HitEffectId = 0, HitSound = 0, BombSound = 0;
  ECameraShake BombCameraShake{};
  EDamageCalc DamageCalc{};
  EDamageType DamageClass{};
  float DamageFactor = 0;
  int Clockwise = 0;        // 1: turns clockwise, -1: counterclockwise, 0: flies straight
  float ClockwiseSpeed = 0; // radians per second
  bool HitSameTeam = false; // also hits the shooter's own team
  FIELDS(BulletDeploy, id, Name, ClassId, ResourceId, DamageWith, Scale, Dist, Velocity, Acceleration, BombRadius,
         BanHit, BanTurn, LRTurn, HitForce, HitBuffId, HitBuffTime, BombDoodadId, CanDestroy, IsDoodad, DoodadContTime,
         DoodadOverExplosion, DamageCheckBuffId, DoodadInterval, DoodadScaleWithBullet, SplitCount, SplitParam,
         HorizCount, HorizParam, SplitBulletId, PenetratingCount, BounceCount, BombEffectId, HitEffectId, HitSound,
         BombSound, BombCameraShake, DamageCalc, DamageClass, DamageFactor, Clockwise, ClockwiseSpeed, HitSameTeam)
};

struct CharacterCommonDeploy : BaseDeploy<CharacterCommonDeploy> { // only row 1 is used
  static constexpr std::string_view TableName = "CharacterCommon";
  int id = 0;
  int UpgradeEffect = 0, UpgradeSound = 0, HitEffect = 0, HitSound = 0, DieEffect = 0, DieSound = 0, ReviveEffect = 0,
      ReviveSound = 0;
  float ReactionForce = 0, // strength with which a hurt hero pushes enemies away
      ReactionRadius = 0;  // range of that push
  int Skill1 = 0, Skill2 = 0, Skill3 = 0, Skill4 = 0, Skill5 = 0;
  FIELDS(CharacterCommonDeploy, id, UpgradeEffect, UpgradeSound, HitEffect, HitSound, DieEffect, DieSound, ReviveEffect,
         ReviveSound, ReactionForce, ReactionRadius, Skill1, Skill2, Skill3, Skill4, Skill5)
};

struct CharacterDeploy : BaseDeploy<CharacterDeploy> {
  static constexpr std::string_view TableName = "Character";
  int id = 0, ResId = 0;
  float Scale = 0, MoveSpeed = 0, PickupRadius = 0;
  int BaseHp = 0;
  // Ids of the skills that the hero gets with the stars.
  int star1 = 0, star2 = 0, star3 = 0, star4 = 0, star5 = 0, star6 = 0;
  // Ids of the skills that the hero gets at these levels.
  int lv20 = 0, lv40 = 0, lv60 = 0, lv80 = 0, lv100 = 0;
  // `unlockAttr`: id of the HeroSkill row with the bonus for owning this hero. `debrisItemId`: item id of the hero's
  // shards.
  int unlockAttr = 0, debrisItemId = 0;
  std::string productId; // id of the offer that sells the hero
  FIELDS(CharacterDeploy, id, ResId, Scale, MoveSpeed, PickupRadius, BaseHp, star1, star2, star3, star4, star5, star6,
         lv20, lv40, lv60, lv80, lv100, unlockAttr, debrisItemId, productId)

  std::vector<int> GetStarSkills() const { return {star1, star2, star3, star4, star5, star6}; }
  int GetStarSkill(int star) const; // 0 unless `star` is 1 to 6
  std::map<int, int> GetLevelSkills() const { return {{20, lv20}, {40, lv40}, {60, lv60}, {80, lv80}, {100, lv100}}; }
  // Returns the hero whose shards are this item.
  static const CharacterDeploy* GetDeployByDebrisId(int debrisId);
};

// The spawn templates for the waves of a mission. wave_all and wave_all2 apply to every wave, the other columns only to
// the wave in their name. Each column is the id of a SpawnTemplate row; 0: none.
struct MissionTemplateDeploy : BaseDeploy<MissionTemplateDeploy> {
  static constexpr std::string_view TableName = "MonsterSpawn/MissionTemplate";
  int id = 0, wave_all = 0, wave_all2 = 0, wave2 = 0, wave3 = 0, wave4 = 0, wave5 = 0, wave6 = 0, wave7 = 0, wave8 = 0,
      wave9 = 0, wave10 = 0, wave10_2 = 0;
  FIELDS(MissionTemplateDeploy, id, wave_all, wave_all2, wave2, wave3, wave4, wave5, wave6, wave7, wave8, wave9, wave10,
         wave10_2)
};

// What the monsters of one kind of spawn template drop, and how far from the hero they appear.
struct SpawnTimelineParam : BaseDeploy<SpawnTimelineParam, ESpawnTemplate> {
  static constexpr std::string_view TableName = "MonsterSpawn/TimelineParams";
  ESpawnTemplate id{};
  float exp = 0,      // chance to drop experience
      expFactor = 0,  // multiplies the amount of experience
      gold = 0,       // chance to drop gold
      goldFactor = 0, // multiplies the amount of gold
      dist = 0;       // distance from the hero at which monsters appear
  FIELDS(SpawnTimelineParam, id, exp, expFactor, gold, goldFactor, dist)
};

// A pool of monsters, with a list of monster ids for each purpose.
struct SpawnMonsterPoolDeploy : BaseDeploy<SpawnMonsterPoolDeploy> {
  static constexpr std::string_view TableName = "MonsterSpawn/Pool";
  int id = 0;
  std::vector<int> normal, boss1, boss2, boss3, rush, surround, group, elite, elite_boss, special1, special2, bomb,
      surround_shoot, box;
  FIELDS(SpawnMonsterPoolDeploy, id, normal, boss1, boss2, boss3, rush, surround, group, elite, elite_boss, special1,
         special2, bomb, surround_shoot, box)

  const std::vector<int>& GetByType(ESpawnPoolType type) const; // throws std::out_of_range for an invalid type
};

// One or more waves of monsters that a timeline row can add, such as a boss or a group.
struct SpawnTemplateDeploy : BaseDeploy<SpawnTemplateDeploy> {
  static constexpr std::string_view TableName = "MonsterSpawn/Template";
  int id = 0,
      Score = 0;                   // cost of a random pick, paid from the timeline row's Score; below 1: never picked
  std::vector<int> AllowMissionId; // missions in which the template can be picked at random
  ESpawnTemplate API{};            // kind of wave, such as a boss or a group
  ESpawnPoolType PoolName{};       // list of the monster pool that contains the monsters
  int Count = 0;
  float HpFac = 0;      // hit point factor
  int Wave = 0;         // number of waves; -1: the mission's total gold divided by Interval
  float Interval = 0,   // seconds between two waves
      Delay = 0,        // seconds before the first wave
      Radius = 0,       // radius of the ring of monsters around the hero
      DistInterval = 0, // distance between neighbours in the ring
      ContTime = 0;     // lifetime of the ring in seconds
  EMonsterMoveMode MoveMode{};
  // What these parameters mean depends on MoveMode.
  float MoveParam1 = 0, MoveParam2 = 0, MoveParam3 = 0, MoveParam4 = 0, MoveParam5 = 0, MoveParam6 = 0;
  FIELDS(SpawnTemplateDeploy, id, Score, AllowMissionId, API, PoolName, Count, HpFac, Wave, Interval, Delay, Radius,
         DistInterval, ContTime, MoveMode, MoveParam1, MoveParam2, MoveParam3, MoveParam4, MoveParam5, MoveParam6)
};

// The view of a creature, bullet or effect: its template file and its size.
struct ResourceDeploy : BaseDeploy<ResourceDeploy> {
  static constexpr std::string_view TableName = "Resource";
  int id = 0;
  std::string ResourcePath;
  float OriginScale = 0; // size of the view; 0 or less counts as 1
  int CacheCount = 0;    // number of instances that are created in advance
  FIELDS(ResourceDeploy, id, ResourcePath, OriginScale, CacheCount)

  std::string LoadPath() const { return "Auto/" + ResourcePath; }
  float Scale() const { return OriginScale > 0 ? OriginScale : 1; }
};

struct BuffDeploy : BaseDeploy<BuffDeploy> {
  static constexpr std::string_view TableName = "Buff";
  int id = 0;
  std::string Name;
  EDamageType DamageType{};
  bool OverlapBanTime = false; // adding a layer doesn't restart the duration
  float Duration = 0;          // seconds
  bool BanOverlap = false,     // adding the buff again at its LayerLimit doesn't restart the duration
      EffectRotByMove = false; // the looped effect points against the creature's movement
  int LayerLimit = 0,          // how many times the buff can be stacked on one creature
      EffectId = 0,            // looped effect while the buff lasts
      RemoveEffectId = 0,      // effect that is shown when the buff ends
      IsDebuff = 0;            // 1: the buff harms the creature
  ::BuffType BuffType{};
  // What these parameters mean depends on BuffType.
  double Param1 = 0, Param2 = 0, Param3 = 0, Param4 = 0, Param5 = 0, Param6 = 0;
  FIELDS(BuffDeploy, id, Name, DamageType, OverlapBanTime, Duration, BanOverlap, EffectRotByMove, LayerLimit, EffectId,
         RemoveEffectId, IsDebuff, BuffType, Param1, Param2, Param3, Param4, Param5, Param6)
};

// An item that monsters drop and the hero picks up in a battle.
struct DropItemDeploy : BaseDeploy<DropItemDeploy> {
  static constexpr std::string_view TableName = "DropItem";
  int id = 0;
  std::string Name;
  int ResourceId = 0;
  float Scale = 0, Speed = 0, Acceleration = 0;
  int PickSound = 0;
  float DestroyDelay = 0;                                // seconds after which the item disappears; 0: never
  bool CanMagnet = false;                                // flies to the hero from a distance
  EDropItemAction Action{};                              // what the hero gets
  double Param1 = 0, Param2 = 0, Param3 = 0, Param4 = 0; // parameters of Action
  int InMapLevel = 0; // above 0: an arrow at the edge of the screen points to the item
  std::string UIIcon;
  int PickEffect = 0; // effect that is shown when the item is picked up
  bool AutoPick = false;
  FIELDS(DropItemDeploy, id, Name, ResourceId, Scale, Speed, Acceleration, PickSound, DestroyDelay, CanMagnet, Action,
         Param1, Param2, Param3, Param4, InMapLevel, UIIcon, PickEffect, AutoPick)
};

// The columns of one of a skill's six actions: End_1, End_1_Param1 and so on.
#define SKILL_ACTION_COLUMNS(n)                                                                                        \
  ESkillAction End_##n{};                                                                                              \
  float End_##n##_Param1 = 0, End_##n##_Param2 = 0, End_##n##_Param3 = 0, End_##n##_Param4 = 0, End_##n##_Param5 = 0,  \
        End_##n##_Param6 = 0, End_##n##_Param7 = 0, End_##n##_Param8 = 0;
#define SKILL_ACTION_NAMES(n)                                                                                          \
  End_##n, End_##n##_Param1, End_##n##_Param2, End_##n##_Param3, End_##n##_Param4, End_##n##_Param5, End_##n##_Param6, \
      End_##n##_Param7, End_##n##_Param8

// A skill of a hero or monster: a trigger starts it, it chooses targets, and its actions run on them.
struct SkillDeploy : BaseDeploy<SkillDeploy> {
  static constexpr std::string_view TableName = "Skill";
  int id = 0;
  std::string Name;
  int Group = 0,                 // a creature has only one skill of each group; 0: no group
      BindingGroup = 0,          // skills of a binding group are added and removed together; 0: no group
      MaxTriggerCount = 0,       // how many times the skill can be triggered; 0: no limit
      CastCount = 0,             // how many times a trigger casts the skill
      MaxRecursion = 0;          // longest chain of skills that cast each other; 0: no limit
  ESkillTrigger TriggerMethod{}; // event that starts the skill
  // What these parameters mean depends on TriggerMethod.
  float TriggerParam1 = 0, TriggerParam2 = 0, TriggerParam3 = 0, TriggerParam4 = 0, TriggerParam5 = 0,
        TriggerParam6 = 0, TriggerParam7 = 0, TriggerParam8 = 0;
  ESkillTarget TargetMethod{}; // choice of the targets
  // What these parameters mean depends on TargetMethod.
  float TargetParam1 = 0, TargetParam2 = 0, TargetParam3 = 0, TargetParam4 = 0;
  ESkillCast CastMethod{}; // way from the trigger to the actions: immediate, delayed or by a bullet
  // What these parameters mean depends on CastMethod.
  float CastParam1 = 0, CastParam2 = 0, CastParam3 = 0;
  SKILL_ACTION_COLUMNS(1)
  SKILL_ACTION_COLUMNS(2)
  SKILL_ACTION_COLUMNS(3)
  SKILL_ACTION_COLUMNS(4)
  SKILL_ACTION_COLUMNS(5)
  SKILL_ACTION_COLUMNS(6)
  FIELDS(SkillDeploy, id, Name, Group, BindingGroup, MaxTriggerCount, CastCount, MaxRecursion, TriggerMethod,
         TriggerParam1, TriggerParam2, TriggerParam3, TriggerParam4, TriggerParam5, TriggerParam6, TriggerParam7,
         TriggerParam8, TargetMethod, TargetParam1, TargetParam2, TargetParam3, TargetParam4, CastMethod, CastParam1,
         CastParam2, CastParam3, SKILL_ACTION_NAMES(1), SKILL_ACTION_NAMES(2), SKILL_ACTION_NAMES(3),
         SKILL_ACTION_NAMES(4), SKILL_ACTION_NAMES(5), SKILL_ACTION_NAMES(6))
};
#undef SKILL_ACTION_COLUMNS
#undef SKILL_ACTION_NAMES

// A class of the skills that the player can choose in a battle. The skills of a class form a tree.
struct SkillClassDeploy : BaseDeploy<SkillClassDeploy> {
  static constexpr std::string_view TableName = "SkillClass";
  int id = 0;
  std::string class_name;
  ESkillClassType type{}, type2{};
  FIELDS(SkillClassDeploy, id, class_name, type, type2)
};

// A skill that the player can choose when the hero reaches a new level in a battle.
struct SkillSelectDeploy : BaseDeploy<SkillSelectDeploy> {
  static constexpr std::string_view TableName = "SkillSelect";
  int id = 0;
  std::string name, icon, desc;
  int Rarity = 0,        // 1 to 4. 2, 3 and 4 are offered from level 5, 10 and 20 on, and less often
      Class = 0,         // id of the SkillClass row
      Index = 0,         // step in the tree of the class, from 0 to 3
      Branch = 0;        // branch of the tree, 1 or 2; a hero learns only one of them. 0: in both branches
  bool IsDebris = false; // the row is a shard of a skill, not a whole skill
  int DebrisSkillId = 0, // id of the skill to which the shard belongs
      NeedLevel = 0;
  std::vector<int> NeedPrev; // ids of skills, one of which must have been learned before
  float DamagePercent = 0;   // inserted into the description
  bool IsSummon = false, IsRange = false,
       IsFull = false; // offered only when no other skill is left
  FIELDS(SkillSelectDeploy, id, name, icon, desc, Rarity, Class, Index, Branch, IsDebris, DebrisSkillId, NeedLevel,
         NeedPrev, DamagePercent, IsSummon, IsRange, IsFull)

  static const SkillSelectDeploy* GetDeploy(int id); // logs an error if the row is missing
  static std::vector<const SkillSelectDeploy*>
  GetDeployList(bool isFull); // `isFull`: only those that are offered when no other skill is left
  static std::vector<const SkillSelectDeploy*> GetSkillClassList(int classId);
  std::string GetDesc() const; // includes the damage of the skill
};

struct SoundDeploy : BaseDeploy<SoundDeploy> {
  static constexpr std::string_view TableName = "Sound";
  int id = 0;
  std::string url;
  float volume = 0;
  float cd = 0; // cooldown in seconds before the sound can play again
  FIELDS(SoundDeploy, id, url, volume, cd)

  std::string LoadPath() const { return "Auto/" + url; }
};

// A text in all languages. LocID is the text id; the other columns are named after XGameSetting::LanguageBranch.
struct LanguageDeploy : BaseDeploy<LanguageDeploy, std::string> {
  static constexpr std::string_view TableName = "Language";
  std::string LocID;
  std::string zh_CN, zh_TW, en_US, es_ES, pt_PT, id_ID, ru_RU, ja_JP, fr_FR, de_DE, ko_KR, tr_TR, it_IT, pl_PL, hu_HU,
      th_TH, ar_AE, vi_VN, nl_NL, hi_IN, tl_PH, uk_UA;
  FIELDS(LanguageDeploy, LocID, zh_CN, zh_TW, en_US, es_ES, pt_PT, id_ID, ru_RU, ja_JP, fr_FR, de_DE, ko_KR, tr_TR,
         it_IT, pl_PL, hu_HU, th_TH, ar_AE, vi_VN, nl_NL, hi_IN, tl_PH, uk_UA)
};

// A language that the player can choose.
struct LanguageTypeDeploy : BaseDeploy<LanguageTypeDeploy> {
  static constexpr std::string_view TableName = "LanguageType";
  int id = 0;
  std::string font,
      branch;   // column of the Language table, such as "en_US"
  int sort = 0; // position in the language menu
  std::string lang_name,
      sys_lang, // the system's name of the language, such as "German"
      tips;
  FIELDS(LanguageTypeDeploy, id, font, branch, sort, lang_name, sys_lang, tips)

  static const LanguageTypeDeploy* GetDeployByBranch(std::string_view branch);
  static std::vector<const LanguageTypeDeploy*> GetDeployList(); // in the order of the language menu
};
