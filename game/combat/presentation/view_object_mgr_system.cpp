// Applies the changes that were recorded in this frame to the views. Skips views that no longer exist.
#include "engine/base/log.h"
#include "engine/base/maths.h"
#include "game/combat/hero/hero.h"
#include "game/combat/presentation/monster_controller.h"
#include "game/combat/presentation/player_controller.h"
#include "game/combat/presentation/res_pool.h"
#include "game/combat/presentation/systems.h"
#include "game/combat/presentation/view_manager.h"
#include "game/combat/world/battle.h"

namespace Combat {
namespace {

// Guards each update separately, so that an exception in one view doesn't stop the updates of the others.
template<class Record, class Apply> void applyAll(std::vector<Record>& records, Apply apply) {
  // Works for any record type with a `View` member. Records without a view are dropped by the
  // clearing below, not kept for a later frame.
  for (const Record& record : records)
    if (record.View) guarded("a view", [&] { apply(record); });
  records.clear();
}

// Returns null if the view's root node has no such script. The functions below rely on this to
// tell heroes, monsters and other views apart.
template<class Script> Script* scriptOf(const View& view) { return view->node.get<Script>().get(); }

void applyTransform(const SetTransformData& record) {
  const Node node = record.View->node;
  node.setLocalPosition(record.Pos);
  node.setLocalScale(record.Scale);
  // An all-zero quaternion isn't a rotation, so it can mark a record that changes only position
  // and scale.
  if (record.Rotation != quat(0, 0, 0, 0)) node.setLocalRotation(record.Rotation);
}

void applyMove(const SetMoveData& record) {
  // Views with neither controller, such as effects, ignore the record.
  if (auto* hero = scriptOf<PlayerController>(record.View))
    hero->UpdateAnimation(record.FaceForward, record.InMove, record.Speed);
  else if (auto* monster = scriptOf<MonsterController>(record.View)) monster->SetInMove(record.InMove, record.Speed);
}

void applyHeroEvent(PlayerController& hero, const HybridEvent& event) {
  // Param1 to Param4 mean something different for each event, so they are prepared here both as a
  // colour and as integers.
  const vec4 color(event.Param1, event.Param2, event.Param3, event.Param4);
  const int param1 = toInt(event.Param1), param2 = toInt(event.Param2), param3 = toInt(event.Param3);
  // May be null. The reload and clip events then do nothing, while the other events still work.
  const Ref<PlayerHud>& hud = hero.Hud();
  switch (event.Event) {
  case EHybridEvent::ChangeGun: return hero.AddGun(param1);
  case EHybridEvent::Shoot: return hero.OnShoot(event.Param1);
  case EHybridEvent::Active: return hero.node.setActive(param1 == 1);
  case EHybridEvent::Fall: return hero.SetFallen(param1 == 1);
  case EHybridEvent::StartReload: return hud ? hud->StartReload(event.Param1) : void();
  case EHybridEvent::StopReload: return hud ? hud->StopReload() : void();
  case EHybridEvent::UpdateClip: return hud ? hud->UpdateClip(param1, param2) : void();
  case EHybridEvent::UpdateHp: return hero.UpdateHp(param1, param2, param3);
  case EHybridEvent::UpdateViewRange: return hero.SetViewRange(event.Param1, event.Param2);
  case EHybridEvent::ViewRangeColor: return hero.SetViewRangeColor(color);
  // Blinding sets the global light to zero. Any value other than 1 restores it, just as
  // ResetGlobalLight does.
  case EHybridEvent::Blind: return param1 == 1 ? hero.SetGlobalLightColor(vec4(0)) : hero.RevertGlobalLightColor();
  case EHybridEvent::SetGlobalLight: return hero.SetGlobalLightColor(color);
  case EHybridEvent::ResetGlobalLight: return hero.RevertGlobalLightColor();
  case EHybridEvent::Sunrise: return hero.StartSunrise();
  case EHybridEvent::PlayMasterRim: return hero.CreateMasterRim(event.Param1);
  default: return;
  }
}

void applyMonsterEvent(MonsterController& monster, const HybridEvent& event) {
  using Shoot = MonsterController::EShootAniType;
  const int param1 = toInt(event.Param1);
  switch (event.Event) {
  case EHybridEvent::CreateMonsterHud: return monster.CreateHud(param1, toInt(event.Param2), toInt(event.Param3));
  case EHybridEvent::MonsterEnterAtk: return monster.PlayAttack();
  case EHybridEvent::MonsterExitAtk: return monster.ExitAttack();
  case EHybridEvent::Active: return monster.node.setActive(param1 == 1);
  case EHybridEvent::Dead: return monster.PlayDead();
  // Both shooting events share one method. The first argument picks the animation, and param1
  // passes on the idle animation that follows.
  case EHybridEvent::PlayShoot: return monster.PlayShoot(Shoot::Shoot1, param1);
  case EHybridEvent::PlayShoot2: return monster.PlayShoot(Shoot::Shoot2, param1);
  // Events meant only for heroes end here without effect if a monster's view receives them.
  default: return;
  }
}

void applyEvent(const SetHybridEventData& record) {
  if (auto* hero = scriptOf<PlayerController>(record.View)) applyHeroEvent(*hero, record.Event);
  else if (auto* monster = scriptOf<MonsterController>(record.View)) applyMonsterEvent(*monster, record.Event);
}

} // namespace

void ViewObjectMgrSystem::run(World& world) {
  ViewObjectMgr& manager = *world.singleton<ViewObjectMgr>();
  // Views go back to the pool before any record is applied.
  for (const View& view : manager.RemovedViews) ResPool::Recycle(view);
  manager.RemovedViews.clear();
  applyAll(manager.Transform, applyTransform);
  // Only scripts derived from ResourceController have changeable materials; for other views the
  // record has no effect.
  applyAll(manager.Material, [](const SetMaterialData& record) {
    if (auto* controller = scriptOf<ResourceController>(record.View)) controller->Set(record.Type, record.Value);
  });
  applyAll(manager.Move, applyMove);
  // Events come last, so they act on a view that already has this frame's position, material and
  // movement. An event that hides the view or starts an animation is therefore not followed by an
  // older kind of change.
  applyAll(manager.Event, applyEvent);
  // The recorded changes above are applied even during a pause, so the views stay up to date and
  // the lists don't grow. Only the heroes' timers stop.
  if (world.singleton<GlobalTime>()->InPause) return;
  world.each<PlayerProperties, HybridTransform>([&](PlayerProperties&, const HybridTransform& view) {
    // The script isn't checked for null, so the root node of every hero's view must have a
    // PlayerController.
    if (view.View) scriptOf<PlayerController>(view.View)->UpdateTimer(FrameDelta(world));
  });
}

} // namespace Combat
