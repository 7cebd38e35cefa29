#include "game/combat/presentation/monster_controller.h"

#include "engine/base/maths.h"
#include "engine/scene/tween.h"
#include "game/combat/monsters/monsters.h"
#include "game/shell/battle_tables.h"
#include "game/shell/g.h"

#include <cmath>

namespace Combat {

SCRIPT(MonsterController)
SCRIPT(MonsterHud)

// ---- MonsterHud

// word1 to word3 are the monster's affixes: row ids in the table "MonsterWord", 0 for none.
void MonsterHud::Init(Node monster, int word1, int word2, int word3) {
  monster_ = monster;
  const auto show = [](const Ref<Label>& text, int word) {
    const MonsterWordDeploy* row = word > 0 ? MonsterWordDeploy::GetDeploy(word) : nullptr;
    text->node.setActive(row != nullptr);
    if (row) text->setText(G::R(row->Name));
  };
  show(WordTxt1, word1);
  show(WordTxt2, word2);
  show(WordTxt3, word3);
  lateUpdate(0);
}

void MonsterHud::lateUpdate(float) {
  const vec3 feet(0, -0.5f * monster_.localScale().y, 0);
  node.setLocalPosition(monster_.localPosition() + feet);
}

// ---- MonsterController

namespace {

constexpr float kShadowDelay = 0.17f; // seconds until the shadow of a dying monster disappears

} // namespace

void MonsterController::created() {
  if (const Ref<Sprite> run = RunRoot.get<Sprite>()) runFps_ = run->material.get(Prop::Fps);
  if (DieRoot) DieRoot->OnFinished = [this] { finishDeath(); };
  OnReuse();
}

void MonsterController::OnReuse() {
  act_ = EMonsterAct::None;
  idle_ = EMonsterAct::Idle;
  dead_ = inMove_ = false;
  killAll(Shadow);
  Shadow.setActive(true);
  if (DieRoot) DieRoot->node.setActive(false);
  for (const Ref<MaterialControllerManual>& sheet : {Shoot, Shoot2})
    if (sheet) sheet->node.setActive(false);
  SwitchAnimation(EMonsterAct::Idle);
}

void MonsterController::destroyed() {
  if (hud_) hud_->node.destroy();
}

void MonsterController::OnLinked() {
  if (Muzzle) SetMuzzleLocal(Muzzle.localPosition());
}

void MonsterController::SwitchAnimation(EMonsterAct act) {
  if (dead_ || act == act_) return;
  act_ = act;
  IdleRoot.setActive(act == EMonsterAct::Idle);
  Idle2.setActive(act == EMonsterAct::Idle2);
  RunRoot.setActive(act == EMonsterAct::Run);
  AttackRoot.setActive(act == EMonsterAct::Attack);
}

void MonsterController::SetInMove(bool inMove, float moveSpeed) {
  inMove_ = inMove;
  if (act_ == EMonsterAct::Idle && inMove && RunRoot) SwitchAnimation(EMonsterAct::Run);
  if (act_ == EMonsterAct::Run && !inMove) SwitchAnimation(idle_);
  const Ref<Sprite> run = RunRoot.get<Sprite>();
  if (!run || !(moveSpeed > 0)) return;
  const float speedFactor = std::min(1.5f - exponential(-0.6f * moveSpeed), 3.0f);
  run->material.set(Prop::Fps, std::ceil(speedFactor * runFps_));
}

void MonsterController::PlayAttack() {
  if (!AttackRoot) return;
  if (const Ref<Sprite> attack = AttackRoot.get<Sprite>()) {
    // An attack has to start at its first picture. Other animations may start at a random one, so that the monsters of
    // a crowd don't move in step.
    attack->material.set(Prop::FpsStart, 0);
    attack->material.set(Prop::Frame, 0);
  }
  SwitchAnimation(EMonsterAct::Attack);
}

void MonsterController::ExitAttack() { SwitchAnimation(inMove_ && RunRoot ? EMonsterAct::Run : idle_); }

void MonsterController::PlayShoot(EShootAniType type, int afterIdle) {
  const Ref<MaterialControllerManual>& sheet = type == EShootAniType::Shoot2 ? Shoot2 : Shoot;
  if (!sheet || dead_) return;
  sheet->node.setActive(true);
  SwitchAnimation(EMonsterAct::None);
  sheet->Play([this, played = sheet->node, afterIdle] {
    played.setActive(false);
    if (afterIdle == 1) idle_ = EMonsterAct::Idle;
    if (afterIdle == 2) idle_ = EMonsterAct::Idle2;
    ExitAttack();
  });
}

void MonsterController::PlayDead() {
  if (dead_) return;
  SwitchAnimation(EMonsterAct::None);
  dead_ = true;
  if (hud_) hud_->node.destroy();
  for (const Ref<MaterialControllerManual>& sheet : {Shoot, Shoot2})
    if (sheet) {
      sheet->Stop();
      sheet->node.setActive(false);
    }
  // Without a visible death animation the monster is removed immediately.
  if (!DieRoot || !node.shown()) {
    Shadow.setActive(false);
    return finishDeath();
  }
  DieRoot->Reset();
  play(Shadow, {{.start = kShadowDelay, .step = [shadow = Shadow](float) { shadow.setActive(false); }}});
}

void MonsterController::finishDeath() { SetComponentEnable<MonsterBeforeDestroy>(true); }

// Called only for monsters that are shown in a UI window.
void MonsterController::SetIdleBgmFps() {
  const Ref<Sprite> idle = IdleRoot.get<Sprite>();
  if (!idle) return;
  const float cells = idle->material.get(Prop::Width) * idle->material.get(Prop::Height);
  idle->material.set(Prop::Fps, cells < 10 ? std::floor(cells * 1.8f) : 18);
}

// word1 to word3 are the ids of the monster's affixes, 0: none.
void MonsterController::CreateHud(int word1, int word2, int word3) {
  if (hud_) hud_->node.destroy();
  hud_ = cloneTemplate("UI/Battle/MonsterHud", world).get<MonsterHud>();
  if (hud_) hud_->Init(node, word1, word2, word3);
}

} // namespace Combat
