// View of a monster: a sprite sheet for each action, a shadow, and a death animation, after which the loot drops.
#pragma once

#include "engine/text/label.h"
#include "game/combat/presentation/view_scripts.h"

namespace Combat {

// The names of an elite's or a boss's special abilities, below its feet.
struct MonsterHud : Behaviour {
  Ref<Label> WordTxt1, WordTxt2, WordTxt3;
  FIELDS(MonsterHud, WordTxt1, WordTxt2, WordTxt3)

  void Init(Node monster, int word1, int word2,
            int word3); // word1 to word3: affixes, row ids in "MonsterWord"; 0: none
  void lateUpdate(float dt) override;

private:
  Node monster_;
};

// View of a monster. It displays the monster and doesn't steer it.
struct MonsterController : ResourceController {
  enum class EMonsterAct : int { None, Idle, Idle2, Run, Attack };
  enum class EShootAniType : int { Shoot1, Shoot2 };

  // Parts of the monster's template. Each can be null.
  Node Muzzle, IdleRoot, Idle2, RunRoot, AttackRoot, Shadow;
  Ref<MaterialController> DieRoot;
  Ref<MaterialControllerManual> Shoot, Shoot2;
  FIELDS(MonsterController, Muzzle, IdleRoot, Idle2, RunRoot, AttackRoot, Shadow, DieRoot, Shoot, Shoot2)

  void SetInMove(bool inMove, float moveSpeed);
  void PlayAttack();
  void ExitAttack();
  // An `afterIdle` of 1 or 2 selects the idle animation that follows the shot. Other values keep the current one.
  void PlayShoot(EShootAniType type, int afterIdle);
  void PlayDead();
  void CreateHud(int word1, int word2, int word3); // shows the names of affixes, see MonsterHud::Init
  void SetIdleBgmFps(); // sets the frame rate of the idle animation while the monster is shown in a UI window

  void created() override;
  void destroyed() override;
  void OnLinked() override;
  void OnReuse() override;

private:
  void SwitchAnimation(EMonsterAct act);
  void finishDeath();

  EMonsterAct act_ = EMonsterAct::None, idle_ = EMonsterAct::Idle;
  bool dead_ = false, inMove_ = false;
  float runFps_ = 0; // frame rate that the template defines for the run animation
  Ref<MonsterHud> hud_;
};

} // namespace Combat
