/*
 * Puts a monster's model into a window and changes its look through the model's MonsterController.
 * Create clones the template, created fetches the controller, and start then takes the monster out
 * of its moving state. SetDead, SetLock and SetBoss do nothing if the model has no controller.
 */
#include "game/ui/widgets/ui_monster_model.h"

#include "game/combat/presentation/monster_controller.h"
#include "game/shell/battle_tables.h"

using namespace engine;

SCRIPT(UIMonsterModel)

Node UIMonsterModel::Create(int monsterId, Node parent) {
  // Two lookups, the monster's row and then its resource row. If either is missing, nothing is
  // cloned and the node stays empty.
  const MonsterDeploy* monster = MonsterDeploy::GetDeploy(monsterId);
  const ResourceDeploy* resource = monster ? ResourceDeploy::GetDeploy(monster->ResId) : nullptr;
  const Node model = resource ? cloneTemplate(resource->LoadPath(), parent) : Node();
  model.getOrAdd<UIMonsterModel>();
  return model;
}

void UIMonsterModel::created() { _controller = node.get<Combat::MonsterController>(); }

void UIMonsterModel::start() {
  if (!_controller) return;
  _controller->SetInMove(false, 0);
  _controller->SetIdleBgmFps();
}

void UIMonsterModel::SetDead() {
  if (!_controller) return;
  _controller->Set(Prop::FpsFactor, vec4(0));
  _controller->SetGray(true);
}
// Shows an unknown monster as a black shape.
void UIMonsterModel::SetLock() {
  if (_controller) _controller->SetBlack(true);
}
void UIMonsterModel::SetBoss() {
  if (_controller) _controller->ApplyOutline(0.25f, {1, 0, 0, 1});
}
void UIMonsterModel::HideShadow() { node.find("Shadow").setActive(false); }
