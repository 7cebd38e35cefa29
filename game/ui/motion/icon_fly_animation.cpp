#include "game/ui/motion/icon_fly_animation.h"

#include "game/meta/progression/random_helper.h"

#include <algorithm>
#include <memory>

using namespace engine;

namespace {

constexpr int kMaxCount = 10;
constexpr float kStartInterval = 0.04f, kGrowTime = 0.2f, kAppearTime = 0.2f;

struct Flight {
  IconFlyAnimation plan;
  int copies = 0, started = 0, arrived = 0;
};

void fly(const std::shared_ptr<Flight>& flight, Node copy, float start) {
  const IconFlyAnimation& plan = flight->plan;
  const vec2 size = plan.targetSize;
  const vec2 aside{RandomHelper::randomFloat(-plan.range, plan.range),
                   RandomHelper::randomFloat(-plan.range, plan.range)};
  const vec3 target = plan.target;
  const float appear = start + kGrowTime / 2, leave = appear + kAppearTime, off = leave + plan.stayTime;
  play(copy,
       {{start, kGrowTime, {}, [=](float k) { copy.setSize(size * k); }},
        {appear, 0, {}, [=](float) { flight->plan.OnPlaySound(); }},
        {appear, kAppearTime, {}, [=](float k) { copy.setOpacity(k); }},
        {appear, kAppearTime, {Curve::Linear}, [=](float k) { copy.setLocalPosition(vec3(aside * k, 0)); }},
        {leave,
         0,
         {},
         [=](float) {
           if (++flight->started == flight->copies) flight->plan.OnAllStartFly();
         }},
        {off,
         plan.flyTime,
         {Curve::Expo, Side::In},
         blend([=] { return copy.worldPosition(); }, [=](vec3 position) { copy.setWorldPosition(position); }, target)}},
       {.clock = plan.isIndependentUpdate ? Clock::Real : Clock::Game, .done = [=] {
          flight->plan.OnOneFlyFinish();
          if (flight->arrived++ == 0) flight->plan.OnFirstFlyFinish();
          copy.destroy();
          if (flight->arrived == flight->copies) flight->plan.OnAllFlyFinish();
        }});
}

} // namespace

void IconFlyAnimation::DoStart() const {
  const auto flight = std::make_shared<Flight>(Flight{*this, std::min(count, kMaxCount)});
  for (int i = 1; i <= flight->copies; ++i) {
    const Node copy = flyObj.cloneLook(parent);
    copy.setAnchors(vec2(0.5f), vec2(0.5f));
    copy.setAnchoredPosition(vec2(0));
    copy.setSize(vec2(0));
    copy.setActive(true);
    copy.setOpacity(0);
    copy.setTakesInput(false);
    fly(flight, copy, kStartInterval * static_cast<float>(i));
  }
}
