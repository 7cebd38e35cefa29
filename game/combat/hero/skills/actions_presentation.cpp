// What is only seen and heard.
#include "engine/base/log.h"
#include "game/combat/hero/skills/actions.h"
#include "game/combat/presentation/views.h"
#include "game/combat/world/requests.h"
#include "game/shell/data_transfer.h"

namespace Combat {
namespace {

void show(const ActionContext& c, EHybridEvent event, float param = 0) {
  c.world.frameEnd.append(c.master, HybridEvent{event, param});
}

// The screens show only the skills of the player's own hero.
void notify(const ActionContext& c, EEventCommand command, double param1 = 0, double param2 = 0) {
  if (isLocalPlayer(c)) c.world.frameEnd.append(c.master, UIUpdateBuffer{command, param1, param2});
}

} // namespace

namespace Actions {

void PlayMasterRim(const ActionContext& c) { show(c, EHybridEvent::PlayMasterRim, c.params.Param1); }

void PlayShootAni(const ActionContext& c) {
  if (creature(c, c.master)) show(c, EHybridEvent::PlayShoot, whole(c.params.Param1));
}

void PlayShootAni2(const ActionContext& c) {
  if (creature(c, c.master)) show(c, EHybridEvent::PlayShoot2, whole(c.params.Param1));
}

void PlayAtkAni(const ActionContext& c) { show(c, EHybridEvent::MonsterEnterAtk); }
void ExitAtkAni(const ActionContext& c) { show(c, EHybridEvent::MonsterExitAtk); }
void SetMasterActive(const ActionContext& c) { show(c, EHybridEvent::Active, whole(c.params.Param1)); }

void PlaySound(const ActionContext& c) { Request(c.world, PlaySoundBuffer{toInt(c.params.Param1)}); }

void CameraShake(const ActionContext& c) {
  const int type = toInt(c.params.Param1);
  const vec3* master = place(c, c.master);
  if (type != 0 && master)
    c.world.frameEnd.put(GlobalEntity(c.world), PlayCameraShakeTag{static_cast<ECameraShake>(type), *master});
}

void UI_ActiveSkillDebris(const ActionContext& c) {
  if (!isLocalPlayer(c)) return log(Log::Error, "技能Action UI_CollectDebris 只可以给本机角色使用");
  notify(c, EEventCommand::UI_GetSkillDebris, c.params.Param1, c.params.Param2);
}

void UI_ActiveFireKill(const ActionContext& c) {
  notify(c, EEventCommand::UpdateFireKill, toInt(c.params.Param1), toInt(c.params.Param2));
}

void UI_ActiveBloodSkill(const ActionContext& c) {
  notify(c, EEventCommand::UpdateBloodKill, toInt(c.params.Param1), toInt(c.params.Param2));
}

void UI_AddSkillLayerIcon(const ActionContext& c) { notify(c, EEventCommand::AddSkillLayerIcon, c.config.Id); }

} // namespace Actions
} // namespace Combat
