/*
 * Puts a monster's view into a window and drives it through the controller that the view carries.
 * Create goes from the monster's row to its resource and clones that; created keeps the
 * controller, and start sets the idle pose. The dead, locked and boss looks go through the same
 * controller and do nothing if the view has none.
 */
#include "game/ui/ui_monster_model.h"

#include "game/combat/presentation/monster_controller.h"
#include "game/shell/battle_tables.h"

using namespace engine;

SCRIPT(UIMonsterModel)

Node UIMonsterModel::Create(int monsterId, Node parent) {
  const MonsterDeploy* monster = MonsterDeploy::GetDeploy(monsterId);
  const ResourceDeploy* resource = monster ? ResourceDeploy::GetDeploy(monster->ResId) : nullptr;
  const Node view = resource ? clone(resource->LoadPath(), parent) : Node();
  view.need<UIMonsterModel>();
  return view;
}

void UIMonsterModel::created() { _controller = node.get<Combat::MonsterController>(); }

// It stands, and its sheet runs with the music: at least once every five ninths of a second.
void UIMonsterModel::start() {
  if (!_controller) return;
  _controller->SetInMove(false, 0);
  for (const Ref<Sprite>& sheet : _controller->IdleRoot.all<Sprite>()) {
    const float cells = sheet->look.get(Prop::Height) * sheet->look.get(Prop::Width);
    // Below ten cells the rate grows with the sheet, so 5 cells run at 9 frames per second; from
    // ten cells on it stays at 18.
    sheet->look.set(Prop::Fps, cells < 10 ? cells * 1.8f : 18);
  }
}

void UIMonsterModel::SetDead() {
  if (!_controller) return;
  _controller->Set(Prop::FpsFactor, vec4(0));
  _controller->SetGray(true);
}
void UIMonsterModel::SetLock() {
  if (_controller) _controller->SetBlack(true);
}
void UIMonsterModel::SetBoss() {
  if (_controller) _controller->ApplyOutline(0.25f, {1, 0, 0, 1});
}
void UIMonsterModel::HideShadow() { node.find("Shadow").setActive(false); }
