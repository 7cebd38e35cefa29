/*
 * Fades a curtain in and out by animating the opacity of a cloned template. Play replaces any
 * earlier curtain and keeps the new one in _inst, which Close later fades out and destroys.
 */
#include "game/shell/ui_loading_effect.h"

#include "engine/scene/tween.h"
#include "game/shell/screen_scale_helper.h"

using namespace engine;

SCRIPT(UILoadingEffect)

namespace {
constexpr const char* kTemplate = "UI/Loading/Curtain";
constexpr float kStartDelay = 0.1f;
} // namespace

void UILoadingEffect::Move(float to, float duration) {
  // The lambdas capture this copy of the node, not the component.
  const Node transition = node;
  play(transition,
       {{.seconds = duration,
         .step = blend([=] { return transition.opacity(); }, [=](float v) { transition.setOpacity(v); }, to)}});
}

Task<> UILoadingEffect::Play(float duration) {
  RealDestroy();
  const Node transition = cloneTemplate(kTemplate, ScreenScaleHelper::Inst->fitScreen);
  const Ref<UILoadingEffect> effect = transition.get<UILoadingEffect>();
  _inst = effect;
  co_await wait(kStartDelay);
  if (effect) effect->Move(1, duration);
  // Move only starts the animation, so this wait makes Play last as long as the fade: with a
  // duration of 0.5, about 0.6 seconds in total.
  co_await wait(duration);
}

void UILoadingEffect::Close(float duration) {
  // Captures the current effect, because another change of scene may create a new one meanwhile.
  Scope::process().start([effect = _inst, duration]() -> Task<> {
    co_await wait(kStartDelay);
    if (effect) effect->Move(0, duration);
    co_await wait(duration);
    if (effect) effect->node.destroy();
  });
}

void UILoadingEffect::RealDestroy() {
  if (_inst) _inst->node.destroy();
  _inst = {};
}
