// What the simulation tells the views: which view an entity wants, what happens to it, and how it is tinted, scaled and
// animated.
#pragma once

#include "engine/base/types.h"
#include "engine/ecs/world.h"

namespace Combat {
using namespace engine;

enum class HybridType : int {
  None,
  Player,
  Monster,
  Map,
  DamageNumber,
  ProgressBar,
  Effects,
  DropItem,
  Bullet,
  Doodad
};

// Asks for a view; gone once the view is there.
struct HybridLinkTag {
  int Id = 0;  // resource; for a hero his id, for the map the piece of the map
  int Id2 = 0; // the hero's gun, or the map's scene
  HybridType Type{};
  float Scale = 0;
  float Outline = 0;
  int Tile = 0; // glyph of a damage number
  vec4 Color{0};
  int FpsStart = 0;        // above 0: the first picture shown
  bool AllowAlpha = false; // nearly transparent when the player has set effects so
  bool IsLocal = false;
};

enum class EHybridEvent : int {
  CreateMonsterHud,
  MonsterEnterAtk,
  MonsterExitAtk,
  ChangeGun,   // Param1 gun
  Shoot,       // Param1 recoil
  Active,      // Param1 = 1: shown
  StartReload, // Param1 seconds
  StopReload,
  Dead,
  UpdateClip,
  UpdateHp,        // current, maximum, extra
  UpdateViewRange, // Param1 range, Param2 factor
  ViewRangeColor,
  Blind,
  SetGlobalLight, // colour
  ResetGlobalLight,
  PlayMasterRim,
  PlayShoot,
  PlayShoot2,
  Fall, // Param1 = 1: the hero lies on the ground, else he gets up
  Sunrise
};

// List: what the entity's view has to show.
struct HybridEvent {
  EHybridEvent Event{};
  float Param1 = 0, Param2 = 0, Param3 = 0, Param4 = 0;
};

// ---- look; the view hears of a value when it differs from its _Prev

struct MatCommon {
  bool InLeft = false;
  float FpsFactor = 0; // speed of the animation, 0 holds it
  float FpsFactor_Prev = 0;
  float ScaleY = 0; // above 0: an effect's length
};

struct MatBlend {
  vec4 Color{0};
  float Value = 0;
  vec4 Color_Prev{0};
  float Value_Prev = 0;
};

struct MatProgressFill {
  float Value = 0;
  float Value_Prev = 0;
};

struct MatOffsetTile {
  vec2 Offset{0};
  vec2 Tile{0};
  vec2 Offset_Prev{0};
  vec2 Tile_Prev{0};
};

// ---- effects

struct EffectProperties {
  int ResourceId = 0;
  uint32_t Uid = 0;
};

// Ends with the creature that it belongs to.
struct EffectLinkTag {
  Entity Link;
};

// On for an effect that ends by itself.
struct EffectDelayDestroy {
  float DelayDestroy = 0;
  float AliveTime = 0;
};

struct EffectAutoForward {}; // faces the way its parent does

// List, on while it holds something: effects below this entity that have to go.
struct DestroyEffectChild {
  uint32_t Uid = 0;
  int Missed = 0; // frames without such an effect
};

// ---- animations of effects: what a request asks for, and the component made from it

struct AnimationFollowData {
  bool Enable = false;
  Entity FollowEntity;
  float FollowSpeed = 0;
};

struct EntityFollowAnimation {
  Entity Target;
  float Speed = 0;
};

struct AnimationScaleData {
  bool Enable = false;
  float ScaleMultiple = 0;
  float UseTime = 0;
};

struct EntityScaleAnimation {
  float OriginScale = 0;
  float ScaleMultiple = 0;
  float MaxTime = 0;
  float Timer = 0;
};

struct AnimationStretchData {
  bool Enable = false;
  Entity TargetEntity;
  vec3 TargetPos{0};
  vec3 StartPos{0};
  float Time = 0;
  float Width = 0;
};

struct EntityStretchAnimation {
  Entity TargetEntity; // TargetPos counts while it has no place
  vec3 TargetPos{0};
  vec3 StartPos{0};
  float NeedTime = 0;
  float Width = 0; // length over which the picture repeats
  float CurTime = 0;
  float AddedDist = 0;
};

struct AnimationRotateData {
  bool Enable = false;
  float Speed = 0;
  float Radius = 0;
  bool WithMonsterPause = false;
};

struct AnimationRotateComponent {
  float Speed = 0; // degrees a second
  float Radius = 0;
  bool WithMonsterPause = false;
};

struct EntityRotateAnimation {
  vec3 Speed{0}; // degrees a second about each axis
};

// ---- damage numbers: an entity that flies, and one below it for each glyph

struct DamageNumberProperties {
  float lifeTime = 0;
  vec3 flyDir{0};
  float flySpeed = 0;
  float toScale = 0;
  float MoveTime = 0;
  bool Init = false;
  vec3 Velocity{0};
  float ScaleTime = 0;
  vec2 DisplayOffset{0}; // shown beside its place, where others leave it room
  bool Hidden = false;
};

struct DamageNumberChildTag {};

} // namespace Combat
