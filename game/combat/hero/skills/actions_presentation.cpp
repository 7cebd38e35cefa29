// Skill actions that only change what the player sees and hears.
#include "game/combat/hero/skills/actions.h"
#include "game/combat/presentation/views.h"
#include "game/combat/world/requests.h"
#include "game/shell/data_transfer.h"

namespace Combat {
namespace {

void show(const ActionContext& c, EHybridEvent event, float param = 0) {
  c.world.frameEnd.append(c.master, HybridEvent{event, param});
}

// Sends an event to the UI, which shows only the skills of the local hero.
void notify(const ActionContext& c, EEventCommand command, double param1 = 0, double param2 = 0) {
  if (isLocalPlayer(c)) c.world.frameEnd.append(c.master, UIUpdateBuffer{command, param1, param2});
}

// ---- the master

// Leaves a cyan copy of the hero behind for some seconds.
struct PlayMasterRim {
  float Seconds = 0;
  FIELDS(PlayMasterRim, Seconds)
};
void act(const ActionContext& c, const PlayMasterRim& p) { show(c, EHybridEvent::PlayMasterRim, p.Seconds); }
ACTION(PlayMasterRim)

struct PlayShootAni {
  int StandsAfterwards = 0; // idle animation after the shot: 1 Idle, 2 Idle2, else unchanged
  FIELDS(PlayShootAni, StandsAfterwards)
};
void act(const ActionContext& c, const PlayShootAni& p) {
  if (creature(c, c.master)) show(c, EHybridEvent::PlayShoot, static_cast<float>(p.StandsAfterwards));
}
ACTION(PlayShootAni)

struct PlayShootAni2 {
  int StandsAfterwards = 0; // idle animation after the shot: 1 Idle, 2 Idle2, else unchanged
  FIELDS(PlayShootAni2, StandsAfterwards)
};
void act(const ActionContext& c, const PlayShootAni2& p) {
  if (creature(c, c.master)) show(c, EHybridEvent::PlayShoot2, static_cast<float>(p.StandsAfterwards));
}
ACTION(PlayShootAni2)

struct PlayAtkAni {};
void act(const ActionContext& c, const PlayAtkAni&) { show(c, EHybridEvent::MonsterEnterAtk); }
ACTION(PlayAtkAni)

struct ExitAtkAni {};
void act(const ActionContext& c, const ExitAtkAni&) { show(c, EHybridEvent::MonsterExitAtk); }
ACTION(ExitAtkAni)

struct SetMasterActive {
  int Shown = 0; // 1: shown, else hidden
  FIELDS(SetMasterActive, Shown)
};
void act(const ActionContext& c, const SetMasterActive& p) {
  show(c, EHybridEvent::Active, static_cast<float>(p.Shown));
}
ACTION(SetMasterActive)

// ---- sound and camera

struct PlaySound {
  NeededRow<"Sound"> Sound;
  FIELDS(PlaySound, Sound)
};
void act(const ActionContext& c, const PlaySound& p) { Request(c.world, PlaySoundBuffer{p.Sound}); }
ACTION(PlaySound)

struct CameraShake {
  ECameraShake Strength{};
  FIELDS(CameraShake, Strength)
};
void act(const ActionContext& c, const CameraShake& p) {
  const vec3* masterPosition = positionOf(c, c.master);
  if (p.Strength != ECameraShake::None && masterPosition)
    c.world.frameEnd.put(GlobalEntity(c.world), PlayCameraShakeTag{p.Strength, *masterPosition});
}
ACTION(CameraShake)

// ---- the battle UI

struct UI_ActiveSkillDebris {
  static constexpr bool ForHeroes = true;
  NeededRow<"SkillSelect"> Piece; // collected shard of a skill
  float Count = 0;                // shards needed for the skill
  FIELDS(UI_ActiveSkillDebris, Piece, Count)
};
void act(const ActionContext& c, const UI_ActiveSkillDebris&) {
  // Passes on the numbers of the table row, because `Piece` is truncated to an integer.
  notify(c, EEventCommand::UI_GetSkillDebris, c.params.Param1, c.params.Param2);
}
ACTION(UI_ActiveSkillDebris)

struct UI_ActiveFireKill {
  static constexpr bool ForHeroes = true;
  int Kills = 0, Needed = 0; // numbers to show: kills so far, and kills needed
  FIELDS(UI_ActiveFireKill, Kills, Needed)
};
void act(const ActionContext& c, const UI_ActiveFireKill& p) {
  notify(c, EEventCommand::UpdateFireKill, p.Kills, p.Needed);
}
ACTION(UI_ActiveFireKill)

struct UI_ActiveBloodSkill {
  static constexpr bool ForHeroes = true;
  int Kills = 0, Needed = 0; // numbers to show: kills so far, and kills needed
  FIELDS(UI_ActiveBloodSkill, Kills, Needed)
};
void act(const ActionContext& c, const UI_ActiveBloodSkill& p) {
  notify(c, EEventCommand::UpdateBloodKill, p.Kills, p.Needed);
}
ACTION(UI_ActiveBloodSkill)

struct UI_AddSkillLayerIcon {
  static constexpr bool ForHeroes = true;
};
void act(const ActionContext& c, const UI_AddSkillLayerIcon&) {
  notify(c, EEventCommand::AddSkillLayerIcon, c.config.Id);
}
ACTION(UI_AddSkillLayerIcon)

} // namespace
} // namespace Combat
