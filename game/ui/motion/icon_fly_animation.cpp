/*
 * Lets copies of an icon pop up, scatter around their starting point and fly to a target, with
 * callbacks along the way. DoStart() creates the copies, hidden and without size, and flyCopy()
 * gives each its own timeline, started 0.04 seconds after the one before. The copies share one
 * Flight, whose counters tell which of them is the first or last to reach a stage.
 */
#include "game/ui/motion/icon_fly_animation.h"

#include "game/meta/progression/random_helper.h"

#include <algorithm>
#include <memory>

using namespace engine;

namespace {

constexpr int kMaxCount = 10;
constexpr float kStartInterval = 0.04f, kGrowTime = 0.2f, kScatterTime = 0.2f;

// Holds its own copy of the settings and lives as long as a timeline refers to it, so the
// IconFlyAnimation passed in may go earlier.
struct Flight {
  IconFlyAnimation animation;
  int copies = 0, started = 0, arrived = 0;
};

void flyCopy(const std::shared_ptr<Flight>& flight, Node copy, float startTime) {
  const IconFlyAnimation& animation = flight->animation;
  const vec2 size = animation.targetSize;
  const vec2 scatter{RandomHelper::randomFloat(-animation.range, animation.range),
                     RandomHelper::randomFloat(-animation.range, animation.range)};
  const vec3 target = animation.target;
  // The first copy starts at 0.04, appears at 0.14 when half grown, and is scattered at 0.34. It
  // flies off after a further `stayTime`.
  const float appearAt = startTime + kGrowTime / 2, scatteredAt = appearAt + kScatterTime,
              flyAt = scatteredAt + animation.stayTime;
  play(copy,
       {{startTime, kGrowTime, {}, [=](float progress) { copy.setSize(size * progress); }},
        {appearAt, 0, {}, [=](float) { flight->animation.OnPlaySound(); }},
        {appearAt, kScatterTime, {}, [=](float progress) { copy.setOpacity(progress); }},
        {appearAt,
         kScatterTime,
         {Curve::Linear},
         [=](float progress) { copy.setLocalPosition(vec3(scatter * progress, 0)); }},
        {scatteredAt,
         0,
         {},
         [=](float) {
           // Counts copies that have finished scattering, so the callback comes before the last
           // copy's `stayTime` has passed.
           if (++flight->started == flight->copies) flight->animation.OnAllStartFly();
         }},
        {flyAt,
         animation.flyTime,
         {Curve::Expo, Side::In},
         blend([=] { return copy.worldPosition(); }, [=](vec3 position) { copy.setWorldPosition(position); }, target)}},
       {.clock = animation.isIndependentUpdate ? Clock::Real : Clock::Game, .done = [=] {
          flight->animation.OnOneFlyFinish();
          if (flight->arrived++ == 0) flight->animation.OnFirstFlyFinish();
          // The last copy is already told to go when OnAllFlyFinish is called.
          copy.destroy();
          if (flight->arrived == flight->copies) flight->animation.OnAllFlyFinish();
        }});
}

} // namespace

void IconFlyAnimation::DoStart() const {
  // More than 10 copies are never made. With a count of 0 the loop doesn't run, and no callback is
  // called.
  const auto flight = std::make_shared<Flight>(Flight{*this, std::min(count, kMaxCount)});
  for (int i = 1; i <= flight->copies; ++i) {
    const Node copy = flyObj.cloneLook(parent);
    copy.setAnchors(vec2(0.5f), vec2(0.5f));
    copy.setAnchoredPosition(vec2(0));
    copy.setSize(vec2(0));
    copy.setActive(true);
    copy.setOpacity(0);
    copy.setTakesInput(false);
    flyCopy(flight, copy, kStartInterval * static_cast<float>(i));
  }
}
