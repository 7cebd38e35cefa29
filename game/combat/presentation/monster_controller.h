// The view of a monster: one sheet for each thing it does, a shadow, a death. Its loot waits for the death to end.
#pragma once

#include "engine/text/label.h"
#include "game/combat/presentation/view_scripts.h"

namespace Combat {

// The affix words over an elite or a boss.
struct MonsterHud : Behaviour {
  Ref<Label> WordTxt1, WordTxt2, WordTxt3;
  FIELDS(MonsterHud, WordTxt1, WordTxt2, WordTxt3)

  void Init(Node monster, int word1, int word2, int word3);
  void lateUpdate(float dt) override;

private:
  Node monster_;
};

struct MonsterController : ResourceController {
  enum class EMonsterAct : int { None, Idle, Idle2, Run, Attack };
  enum class EShootAniType : int { Shoot1, Shoot2 };

  // Each may be missing.
  Node Muzzle, IdleRoot, Idle2, RunRoot, AttackRoot, Shadow;
  Ref<MaterialController> DieRoot;
  Ref<MaterialControllerManual> Shoot, Shoot2;
  FIELDS(MonsterController, Muzzle, IdleRoot, Idle2, RunRoot, AttackRoot, Shadow, DieRoot, Shoot, Shoot2)

  void SetInMove(bool inMove, float moveSpeed);
  void PlayAttack();
  void ExitAttack();
  void PlayShoot(EShootAniType type, int afterIdle); // 1, 2: how it stands from then on; others: as before
  void PlayDead();
  void CreateHud(int word1, int word2, int word3);
  void SetIdleBgmFps(); // for the pictures of monsters in windows

  void created() override;
  void destroyed() override;
  void OnLinked() override;
  void OnReuse() override;

private:
  void SwitchAnimation(EMonsterAct act);
  void finishDeath();

  EMonsterAct act_ = EMonsterAct::None, idle_ = EMonsterAct::Idle;
  bool dead_ = false, inMove_ = false;
  float runFps_ = 0; // as authored
  Ref<MonsterHud> hud_;
};

} // namespace Combat
