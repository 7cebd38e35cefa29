// Row classes of the tables for battles, sounds and texts. The battle simulation does not use them directly: it has its
// own configuration (game/combat/world/config.h).
#pragma once

#include "game/shell/table.h"
#include "game/shell/table_enums.h"

#include <map>
#include <string>
#include <vector>

// The rows of a timeline; each timeline has its own table.
struct SpawnTimelineDeploy : BaseDeploy<SpawnTimelineDeploy> {
  int id = 0, Sec = 0, Count = 0, Level = 0;
  float GoldFac = 0, SmallHpMul = 0, Hp = 0, Speed = 0;
  std::vector<int> MonsterIdIndex, DefaultTemplate;
  int Score = 0;
  std::vector<int> RandomNormalPool;
  FIELDS(SpawnTimelineDeploy, id, Sec, Count, Level, GoldFac, SmallHpMul, Hp, Speed, MonsterIdIndex, DefaultTemplate,
         Score, RandomNormalPool)
};

struct MissionDeploy : BaseDeploy<MissionDeploy> {
  static constexpr std::string_view TableName = "Mission";
  int id = 0;
  float Hp = 0, HpHard = 0, HpEvil = 0;
  float CameraDist = 0, CameraDistPad = 0; // despite the names, CameraDist is for tablets and CameraDistPad for phones
  std::string SpawnTimeline;
  std::vector<int> RandomSceneId;
  int SceneId = 0, PoolId = 0, TemplateId = 0, EliteWordCount = 0;
  bool TimePauseBoss = false;
  FIELDS(MissionDeploy, id, Hp, HpHard, HpEvil, CameraDist, CameraDistPad, SpawnTimeline, RandomSceneId, SceneId,
         PoolId, TemplateId, EliteWordCount, TimePauseBoss)

  float GetCameraDist() const;
  // Returns the rows of the mission's timeline, sorted by id; empty if it has none.
  std::vector<const SpawnTimelineDeploy*> GetSpawnTimeLine() const;
};

struct MapDeploy : BaseDeploy<MapDeploy> {
  static constexpr std::string_view TableName = "MapList";
  int id = 0;
  std::string MapName;
  EMapChunkSide Side{};
  int ResId = 0;
  float Prob = 0;
  FIELDS(MapDeploy, id, MapName, Side, ResId, Prob)

  static std::vector<const MapDeploy*> GetByMapName(std::string_view mapName);
};

struct SceneDeploy : BaseDeploy<SceneDeploy> {
  static constexpr std::string_view TableName = "Scene";
  int id = 0;
  std::string MapName;
  int WidthLimit = 0, HeightLimit = 0; // in chunks; 0 or less: unlimited
  float MapChunkSize = 0;
  int Bgm = 0;
  FIELDS(SceneDeploy, id, MapName, WidthLimit, HeightLimit, MapChunkSize, Bgm)

  std::vector<const MapDeploy*> GetMapResourceTableList() const { return MapDeploy::GetByMapName(MapName); }
};

// A modifier of a mission, for example more revivals or no summons. The tables call modifiers "words".
struct MissionWordDeploy : BaseDeploy<MissionWordDeploy> {
  static constexpr std::string_view TableName = "MissionWord";
  int id = 0;
  std::string Name;
  bool IsGood = false;
  EWordKey Key{};
  float Param1 = 0;
  int SkillId = 0, Group = 0;
  std::string Desc;
  bool AllowDaily = false;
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
  int SkillId = 0, Group = 0, OpenLv = 0;
  bool DisableBoss = false, DisableInSummonSelf = false;
  FIELDS(MonsterWordDeploy, id, Name, SkillId, Group, OpenLv, DisableBoss, DisableInSummonSelf)
};

struct MonsterTypeDeploy : BaseDeploy<MonsterTypeDeploy, ECreatureType> {
  static constexpr std::string_view TableName = "MonsterType";
  ECreatureType id{};
  std::vector<std::vector<int>> Drop1, Drop2; // entries of {item, weight, count}
  std::vector<int> addBuffs;
  FIELDS(MonsterTypeDeploy, id, Drop1, Drop2, addBuffs)
};

struct MonsterDeploy : BaseDeploy<MonsterDeploy> {
  static constexpr std::string_view TableName = "Monster";
  int id = 0, libType = 0;
  std::string Name;
  float Scale = 0, CollisionDamageInterval = 0;
  std::vector<int> CollisionHitSound;
  int CollisionHitEffect = 0, BornRes = 0;
  EMonsterAttackMode AttackMode{};
  float AttackParam1 = 0, AttackParam2 = 0, AttackParam3 = 0;
  EMonsterMoveMode MoveMode{};
  float MoveParam1 = 0, MoveParam2 = 0, MoveParam3 = 0, MoveParam4 = 0, MoveParam5 = 0, MoveParam6 = 0;
  EMonsterCollisionType CollisionType{};
  bool BanTurn = false, BanBuff = false, BanAutoTarget = false, BanHurt = false, BanRepel = false, BanHpBar = false,
       BanOverDist = false;
  float HpFac = 0, AtkFac = 0;
  int ResId = 0, DestroyResId = 0;
  std::vector<int> DieSound;
  float DelayDestroySec = 0;
  int Skill1 = 0, Skill2 = 0, Skill3 = 0;
  bool SpeedWithAtkSpeed = false, SkillWithScale = false, DisableSummonDmg = false, DontCheckBullet = false;
  FIELDS(MonsterDeploy, id, libType, Name, Scale, CollisionDamageInterval, CollisionHitSound, CollisionHitEffect,
         BornRes, AttackMode, AttackParam1, AttackParam2, AttackParam3, MoveMode, MoveParam1, MoveParam2, MoveParam3,
         MoveParam4, MoveParam5, MoveParam6, CollisionType, BanTurn, BanBuff, BanAutoTarget, BanHurt, BanRepel,
         BanHpBar, BanOverDist, HpFac, AtkFac, ResId, DestroyResId, DieSound, DelayDestroySec, Skill1, Skill2, Skill3,
         SpeedWithAtkSpeed, SkillWithScale, DisableSummonDmg, DontCheckBullet)

  static std::vector<int> GetMonsterIdByLibType(int libType);
};

struct GunDeploy : BaseDeploy<GunDeploy> {
  static constexpr std::string_view TableName = "Gun";
  int id = 0, SkillId = 0;
  float ViewRange = 0;
  int ResId = 0;
  float ShootModelBack = 0;
  EFireMode FireMode{};
  float FireModeParam1 = 0, FireModeParam2 = 0, FireModeParam3 = 0, FireModeParam4 = 0, FireModeParam5 = 0,
        FireModeParam6 = 0, FireModeParam7 = 0, FireModeParam8 = 0;
  float MoveSpeedFactor = 0;
  int MuzzleResourceId = 0;
  float FireRate = 0;
  int BulletId = 0, ClipCount = 0, BulletCost = 0;
  float ReloadRate = 0, ScatteringAngle = 0, AutoReloadWait = 0;
  std::vector<int> ShootSound, ReloadSound;
  ECameraShake CameraShake{};
  bool MuzzleLoop = false;
  int DamageBulletId = 0;
  float BaseAtk = 0;
  BuffType TargetCheckBuffType{};
  FIELDS(GunDeploy, id, SkillId, ViewRange, ResId, ShootModelBack, FireMode, FireModeParam1, FireModeParam2,
         FireModeParam3, FireModeParam4, FireModeParam5, FireModeParam6, FireModeParam7, FireModeParam8,
         MoveSpeedFactor, MuzzleResourceId, FireRate, BulletId, ClipCount, BulletCost, ReloadRate, ScatteringAngle,
         AutoReloadWait, ShootSound, ReloadSound, CameraShake, MuzzleLoop, DamageBulletId, BaseAtk, TargetCheckBuffType)
};

struct BulletBehaviourDeploy : BaseDeploy<BulletBehaviourDeploy> {
  static constexpr std::string_view TableName = "BulletBehaviour";
  int id = 0, BulletId = 0;
  EBulletBehaviourTrigger TriggerAction{};
  double TriggerParam1 = 0, TriggerParam2 = 0, TriggerParam3 = 0;
  EBulletBehaviourAction Action{};
  double Param1 = 0, Param2 = 0, Param3 = 0;
  EBulletBehaviourAction Action2{};
  double Param2_1 = 0, Param2_2 = 0, Param2_3 = 0;
  FIELDS(BulletBehaviourDeploy, id, BulletId, TriggerAction, TriggerParam1, TriggerParam2, TriggerParam3, Action,
         Param1, Param2, Param3, Action2, Param2_1, Param2_2, Param2_3)
};

struct BulletDeploy : BaseDeploy<BulletDeploy> { // also describes areas and traps on the ground (IsDoodad)
  static constexpr std::string_view TableName = "Bullet";
  int id = 0;
  std::string Name;
  int ClassId = 0, ResourceId = 0;
  EDamageWith DamageWith{};
  float Scale = 0, Dist = 0, Velocity = 0, Acceleration = 0, BombRadius = 0;
  bool BanHit = false, BanTurn = false, LRTurn = false;
  float HitForce = 0;
  int HitBuffId = 0;
  float HitBuffTime = 0;
  int BombDoodadId = 0;
  bool CanDestroy = false, IsDoodad = false;
  float DoodadContTime = 0;
  bool DoodadOverExplosion = false;
  int DamageCheckBuffId = 0;
  float DoodadInterval = 0;
  int DoodadScaleWithBullet = 0, SplitCount = 0;
  float SplitParam = 0;
  int HorizCount = 0;
  float HorizParam = 0;
  int SplitBulletId = 0, PenetratingCount = 0, BounceCount = 0;
  int BombEffectId = 0, HitEffectId = 0, HitSound = 0, BombSound = 0;
  ECameraShake BombCameraShake{};
  EDamageCalc DamageCalc{};
  EDamageType DamageClass{};
  float DamageFactor = 0;
  int Clockwise = 0;
  float ClockwiseSpeed = 0;
  bool HitSameTeam = false;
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
  float ReactionForce = 0, ReactionRadius = 0;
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
  // HeroSkill row of the bonus for owning the hero, and item id of the hero's shards.
  int unlockAttr = 0, debrisItemId = 0;
  std::string productId;
  FIELDS(CharacterDeploy, id, ResId, Scale, MoveSpeed, PickupRadius, BaseHp, star1, star2, star3, star4, star5, star6,
         lv20, lv40, lv60, lv80, lv100, unlockAttr, debrisItemId, productId)

  std::vector<int> GetStarSkills() const { return {star1, star2, star3, star4, star5, star6}; }
  int GetStarSkill(int star) const; // 0 unless `star` is 1 to 6
  std::map<int, int> GetLevelSkills() const { return {{20, lv20}, {40, lv40}, {60, lv60}, {80, lv80}, {100, lv100}}; }
  // Returns the hero whose shards are this item.
  static const CharacterDeploy* GetDeployByDebrisId(int debrisId);
};

struct MissionTemplateDeploy : BaseDeploy<MissionTemplateDeploy> {
  static constexpr std::string_view TableName = "MonsterSpawn/MissionTemplate";
  int id = 0, wave_all = 0, wave_all2 = 0, wave2 = 0, wave3 = 0, wave4 = 0, wave5 = 0, wave6 = 0, wave7 = 0, wave8 = 0,
      wave9 = 0, wave10 = 0, wave10_2 = 0;
  FIELDS(MissionTemplateDeploy, id, wave_all, wave_all2, wave2, wave3, wave4, wave5, wave6, wave7, wave8, wave9, wave10,
         wave10_2)
};

struct SpawnTimelineParam : BaseDeploy<SpawnTimelineParam, ESpawnTemplate> {
  static constexpr std::string_view TableName = "MonsterSpawn/TimelineParams";
  ESpawnTemplate id{};
  float exp = 0, expFactor = 0, gold = 0, goldFactor = 0, dist = 0;
  FIELDS(SpawnTimelineParam, id, exp, expFactor, gold, goldFactor, dist)
};

struct SpawnMonsterPoolDeploy : BaseDeploy<SpawnMonsterPoolDeploy> {
  static constexpr std::string_view TableName = "MonsterSpawn/Pool";
  int id = 0;
  std::vector<int> normal, boss1, boss2, boss3, rush, surround, group, elite, elite_boss, special1, special2, bomb,
      surround_shoot, box;
  FIELDS(SpawnMonsterPoolDeploy, id, normal, boss1, boss2, boss3, rush, surround, group, elite, elite_boss, special1,
         special2, bomb, surround_shoot, box)

  const std::vector<int>& GetByType(ESpawnPoolType type) const; // throws std::out_of_range for an invalid type
};

struct SpawnTemplateDeploy : BaseDeploy<SpawnTemplateDeploy> {
  static constexpr std::string_view TableName = "MonsterSpawn/Template";
  int id = 0, Score = 0;
  std::vector<int> AllowMissionId;
  ESpawnTemplate API{};
  ESpawnPoolType PoolName{};
  int Count = 0;
  float HpFac = 0;
  int Wave = 0;
  float Interval = 0, Delay = 0, Radius = 0, DistInterval = 0, ContTime = 0;
  EMonsterMoveMode MoveMode{};
  float MoveParam1 = 0, MoveParam2 = 0, MoveParam3 = 0, MoveParam4 = 0, MoveParam5 = 0, MoveParam6 = 0;
  FIELDS(SpawnTemplateDeploy, id, Score, AllowMissionId, API, PoolName, Count, HpFac, Wave, Interval, Delay, Radius,
         DistInterval, ContTime, MoveMode, MoveParam1, MoveParam2, MoveParam3, MoveParam4, MoveParam5, MoveParam6)
};

struct ResourceDeploy : BaseDeploy<ResourceDeploy> {
  static constexpr std::string_view TableName = "Resource";
  int id = 0;
  std::string ResourcePath;
  float OriginScale = 0;
  int CacheCount = 0; // number of instances that are created in advance
  FIELDS(ResourceDeploy, id, ResourcePath, OriginScale, CacheCount)

  std::string LoadPath() const { return "Auto/" + ResourcePath; }
  float Scale() const { return OriginScale > 0 ? OriginScale : 1; }
};

struct BuffDeploy : BaseDeploy<BuffDeploy> {
  static constexpr std::string_view TableName = "Buff";
  int id = 0;
  std::string Name;
  EDamageType DamageType{};
  bool OverlapBanTime = false;
  float Duration = 0;
  bool BanOverlap = false, EffectRotByMove = false;
  int LayerLimit = 0, EffectId = 0, RemoveEffectId = 0, IsDebuff = 0;
  ::BuffType BuffType{};
  double Param1 = 0, Param2 = 0, Param3 = 0, Param4 = 0, Param5 = 0, Param6 = 0;
  FIELDS(BuffDeploy, id, Name, DamageType, OverlapBanTime, Duration, BanOverlap, EffectRotByMove, LayerLimit, EffectId,
         RemoveEffectId, IsDebuff, BuffType, Param1, Param2, Param3, Param4, Param5, Param6)
};

struct DropItemDeploy : BaseDeploy<DropItemDeploy> {
  static constexpr std::string_view TableName = "DropItem";
  int id = 0;
  std::string Name;
  int ResourceId = 0;
  float Scale = 0, Speed = 0, Acceleration = 0;
  int PickSound = 0;
  float DestroyDelay = 0;
  bool CanMagnet = false;
  EDropItemAction Action{};
  double Param1 = 0, Param2 = 0, Param3 = 0, Param4 = 0;
  int InMapLevel = 0;
  std::string UIIcon;
  int PickEffect = 0;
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

struct SkillDeploy : BaseDeploy<SkillDeploy> {
  static constexpr std::string_view TableName = "Skill";
  int id = 0;
  std::string Name;
  int Group = 0, BindingGroup = 0, MaxTriggerCount = 0, CastCount = 0, MaxRecursion = 0;
  ESkillTrigger TriggerMethod{};
  float TriggerParam1 = 0, TriggerParam2 = 0, TriggerParam3 = 0, TriggerParam4 = 0, TriggerParam5 = 0,
        TriggerParam6 = 0, TriggerParam7 = 0, TriggerParam8 = 0;
  ESkillTarget TargetMethod{};
  float TargetParam1 = 0, TargetParam2 = 0, TargetParam3 = 0, TargetParam4 = 0;
  ESkillCast CastMethod{};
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

struct SkillClassDeploy : BaseDeploy<SkillClassDeploy> {
  static constexpr std::string_view TableName = "SkillClass";
  int id = 0;
  std::string class_name;
  ESkillClassType type{}, type2{};
  FIELDS(SkillClassDeploy, id, class_name, type, type2)
};

struct SkillSelectDeploy : BaseDeploy<SkillSelectDeploy> {
  static constexpr std::string_view TableName = "SkillSelect";
  int id = 0;
  std::string name, icon, desc;
  int Rarity = 0, Class = 0, Index = 0, Branch = 0;
  bool IsDebris = false;
  int DebrisSkillId = 0, NeedLevel = 0;
  std::vector<int> NeedPrev;
  float DamagePercent = 0;
  bool IsSummon = false, IsRange = false, IsFull = false;
  FIELDS(SkillSelectDeploy, id, name, icon, desc, Rarity, Class, Index, Branch, IsDebris, DebrisSkillId, NeedLevel,
         NeedPrev, DamagePercent, IsSummon, IsRange, IsFull)

  static const SkillSelectDeploy* GetDeploy(int id); // logs an error if the row is missing
  static std::vector<const SkillSelectDeploy*> GetDeployList(bool isFull);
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

struct LanguageDeploy : BaseDeploy<LanguageDeploy, std::string> {
  static constexpr std::string_view TableName = "Language";
  std::string LocID;
  std::string zh_CN, zh_TW, en_US, es_ES, pt_PT, id_ID, ru_RU, ja_JP, fr_FR, de_DE, ko_KR, tr_TR, it_IT, pl_PL, hu_HU,
      th_TH, ar_AE, vi_VN, nl_NL, hi_IN, tl_PH, uk_UA;
  FIELDS(LanguageDeploy, LocID, zh_CN, zh_TW, en_US, es_ES, pt_PT, id_ID, ru_RU, ja_JP, fr_FR, de_DE, ko_KR, tr_TR,
         it_IT, pl_PL, hu_HU, th_TH, ar_AE, vi_VN, nl_NL, hi_IN, tl_PH, uk_UA)
};

struct LanguageTypeDeploy : BaseDeploy<LanguageTypeDeploy> {
  static constexpr std::string_view TableName = "LanguageType";
  int id = 0;
  std::string font, branch;
  int sort = 0;
  std::string lang_name, sys_lang, tips;
  FIELDS(LanguageTypeDeploy, id, font, branch, sort, lang_name, sys_lang, tips)

  static const LanguageTypeDeploy* GetDeployByBranch(std::string_view branch);
  static std::vector<const LanguageTypeDeploy*> GetDeployList(); // in the order of the language menu
};
