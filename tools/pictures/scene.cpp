#include "tools/pictures/scene.h"

#include "engine/base/maths.h"
#include "engine/base/random.h"
#include "engine/draw/atlas.h"
#include "engine/draw/effects.h"
#include "engine/scene/behaviour.h"
#include "engine/scene/loop.h"
#include "engine/scene/template.h"
#include "engine/text/layout.h"

#include <cmath>

namespace pictures {

using namespace engine;

namespace {

constexpr const char* kWorld = R"(
<node>
  <camera half="10" pos="0 0 -10"/>
  <light global="yes" color="#B3B0DE"/>
  <light inner="4" outer="5.5" color="#FFFFFF"/>
  <light pos="-3.6 4.2 0" inner="0.6" outer="3.2" color="#80501E"/>
  <light pos="3.6 -6.8 0" inner="0.6" outer="3.2" color="#80501E"/>
</node>)";

constexpr const char* kGround = R"(<sheet pos="0 0 100" scale="4" sheet="world/ground-market" lit="yes"/>)";

constexpr const char* kLamp = R"(
<node pos="0 0 45">
  <sheet scale="3.8" sheet="world/lamp-disc"/>
</node>)";

constexpr const char* kHero = R"(
<node script="Wanderer">
  <sheet name="Shadow" depth="40" pos="0 -0.6 0" scale="1.2 0.36" sheet="world/shadow" _Alpha="0.4"/>
  <sheet depth="1" pos="0 0.35 0" scale="1.6" sheet="world/halo" add="yes" _Alpha="0.7"/>
  <sheet sheet="heroes/601_front_run" fps="12" loop="yes"/>
  <particles depth="2" sprite="world/dot" rate="14" life="0.4 0.9" speed="0.3 1" spread="70" gravity="-0.6"
             size="0.1 0.02" color="#FFD84ACC #FF9F2E00" area="0.5 0.2" space="world" add="yes"/>
</node>)";

constexpr const char* kBullet = R"(
<node script="Circling">
  <trail width="0.22" life="0.35" color="#59D0F5AA"/>
  <sheet depth="-1" scale="0.8" sheet="world/bullet-ours"/>
</node>)";

constexpr const char* kStar = R"(
<node>
  <sheet scale="0.55" sheet="world/drop-star" lit="yes"/>
</node>)";

constexpr const char* kBlast = R"(
<node>
  <sheet depth="-1" scale="2.4" sheet="world/blast" fps="12" loop="yes"/>
  <particles depth="-1" rate="0" burst="16" time="0.42" life="0.2 0.45" speed="2 5" size="0.16 0.02"
             color="#FFFFFF #59D0F500"/>
</node>)";

constexpr const char* kMonster = R"(
<node>
  <sheet name="Shadow" depth="40" pos="0 -0.46 0" scale="0.82 0.25" sheet="world/shadow" _Alpha="0.4"/>
  <sheet name="Body" script="Dreamer" fps="12" loop="yes" lit="yes"/>
</node>)";

struct Wanderer : Behaviour {
  void update(float) override {
    const float time = static_cast<float>(Loop::time());
    node.setLocalPosition({0.3f * sine(time), 0.2f * cosine(time * 1.3f), 0});
  }
};
SCRIPT(Wanderer)

struct Circling : Behaviour {
  float angle = 0, radius = 3;
  void update(float dt) override {
    angle += dt * 200 / radius;
    const float turn = angle * kRadians;
    node.setLocalPosition({radius * cosine(turn), radius * sine(turn), 0});
    node.setTurn(angle);
  }
};
SCRIPT(Circling)

// Walks toward the hero and is hit now and then: a red flash, or white when it wakes.
struct Dreamer : Behaviour {
  float hit = 2;
  void update(float dt) override {
    hit -= dt;
    if (hit < 0) hit += 3;
    Ref<Sprite> body = node.get<Sprite>();
    body->look.set(Prop::BlendColor, hit < 0.1f ? vec4(1) : vec4(1, 0.1f, 0.1f, 1));
    body->look.set(Prop::BlendOpacity, hit < 0.25f ? 0.7f : 0.0f);
  }
};
SCRIPT(Dreamer)

void addCrowd(int count) {
  static constexpr const char* kKinds[] = {"101", "102", "103", "104", "105", "106", "107", "108", "110", "112"};
  Random random = Random::seeded(7);
  for (int i = 0; i < count; ++i) {
    // Spread evenly around the hero, denser outside.
    const float turn = 2.39996f * static_cast<float>(i), away = 2.4f + 8.6f * std::sqrt(static_cast<float>(i) / count);
    const vec2 at = vec2(cosine(turn), sine(turn)) * away + random.range(vec2(-0.2f), vec2(0.2f));
    const Node view = clone("Test/Monster", world);
    view.setLocalPosition({at, at.y * 0.1f});
    Ref<Sprite> body = view.find<Sprite>("Body");
    body->setPicture(std::string("monsters/") + kKinds[random.index(std::size(kKinds))] + "_run");
    body->look.set(Prop::FpsStart, static_cast<int>(random.index(8)));
    body->node.get<Dreamer>()->hit = random.range(0.0f, 3.0f);
    const bool elite = i % 60 == 20, boss = i % 200 == 90;
    view.setLocalScale(boss ? 2.2f : elite ? 1.5f : random.range(0.6f, 0.8f));
    if (!boss && !elite) continue;
    body->look.set(Prop::OutlineThickness, 0.25f);
    body->look.set(Prop::OutlineColor, boss ? vec4(1, 0, 0, 1) : vec4(1, 1, 0, 1));
  }
}

} // namespace

void openTestScene() {
  Templates::define("Test/World", kWorld);
  Templates::define("Test/Ground", kGround);
  Templates::define("Test/Lamp", kLamp);
  Templates::define("Test/Hero", kHero);
  Templates::define("Test/Bullet", kBullet);
  Templates::define("Test/Star", kStar);
  Templates::define("Test/Blast", kBlast);
  Templates::define("Test/Monster", kMonster);

  clone("Test/World", world);
  for (int i = 0; i < 15; ++i) clone("Test/Ground", world).setLocalPosition({(i % 3 - 1) * 4, (i / 3 - 2) * 4, 100});
  clone("Test/Lamp", world);
  clone("Test/Hero", world);
  addCrowd(1000);
  for (int i = 0; i < 12; ++i) {
    const Node bullet = clone("Test/Bullet", world);
    bullet.get<Circling>()->angle = static_cast<float>(i * 30);
    bullet.get<Circling>()->radius = 2.0f + 0.4f * static_cast<float>(i % 4);
  }
  for (int i = 0; i < 14; ++i) {
    const float turn = static_cast<float>(i) * 0.45f;
    clone("Test/Star", world).setLocalPosition({1.9f * cosine(turn), 2.2f * sine(turn), 5});
  }
  clone("Test/Blast", world).setLocalPosition({-2.6f, 2.9f, -1});
}

} // namespace pictures
