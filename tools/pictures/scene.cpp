/*
 * Builds a busy scene out of templates written as markup. openTestScene defines all templates
 * first, then clones them into `world` and fills in what differs between the copies, such as
 * pictures, angles and sizes; openWindow does the same for the interface in `ui`. The behaviours
 * are attached by the `script` names in the markup and move or flash their nodes on each update.
 * Random values come from a fixed seed, so the crowd is laid out the same way each time.
 */
#include "tools/pictures/scene.h"

#include "engine/audio/audio.h"
#include "engine/base/maths.h"
#include "engine/base/random.h"
#include "engine/draw/atlas.h"
#include "engine/draw/effects.h"
#include "engine/scene/behaviour.h"
#include "engine/scene/loop.h"
#include "engine/scene/template.h"
#include "engine/text/label.h"
#include "engine/ui/controls.h"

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

// At a depth of 45 the disc lies between the ground at 100 and the figures near 0. The camera is
// at -10, so smaller values are nearer to it.
constexpr const char* kLamp = R"(
<node pos="0 0 45">
  <sheet scale="3.8" sheet="world/lamp-disc"/>
</node>)";

// The root carries the script, so the shadow, the halo and the particles move along with the hero.
// The particles live in world space and stay behind as he moves.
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

// Dreamer sits on Body and not on the root, because it reads the Sprite of its own node. addCrowd
// looks Body up by this name.
constexpr const char* kMonster = R"(
<node>
  <sheet name="Shadow" depth="40" pos="0 -0.46 0" scale="0.82 0.25" sheet="world/shadow" _Alpha="0.4"/>
  <sheet name="Body" script="Dreamer" fps="12" loop="yes" lit="yes"/>
</node>)";

// openWindow finds Arabic, Volume and Value by name. Arabic has no text here because it must be
// converted first. The label starts with 60% to match the slider's 0.6, as the listener sets it
// only after a change. Color tags are escaped so that they don't end the attribute's markup.
constexpr const char* kWindow = R"(
<box at="fill">
  <image at="top" y="-48" pad="32 0 32 0" h="300" style="plate">
    <text name="Chinese" at="top" y="-14" pad="40 0 40 0" h="70" style="name" align="l" text="爆竹造成&lt;color=#02FF00&gt;64&lt;/color&gt;点伤害。水开了。"/>
    <text name="English" at="top" y="-80" pad="40 0 40 0" h="70" style="name" align="l" text="Pick a skill and wake the dream."/>
    <text name="Thai" at="top" y="-146" pad="40 0 40 0" h="70" style="name" align="l" text="เลือกทักษะแล้วปลุกความฝันให้ตื่น"/>
    <text name="Arabic" at="top" y="-212" pad="40 0 40 0" h="70" style="name" align="r"/>
  </image>
  <image name="Panel" at="bottom" y="48" pad="60 0 60 0" h="760" style="window">
    <image at="t" y="52" w="420" h="104" style="titlebar"><text at="fill" style="title" text="Night Shift"/></image>
    <image at="fill" pad="40 84 40 152" style="well">
      <scroll name="List" at="fill" lay="column" gap="16" inner="12"/>
    </image>
    <slider name="Volume" at="bottom" y="56" pad="100 0 300 0" h="48" style="track" value="0.6">
      <image name="Fill" at="fill" pad="5" style="fillgold"/>
      <image name="Handle" at="c" w="72" h="72" style="knob"/>
    </slider>
    <text name="Value" at="br" x="-80" y="48" w="200" h="64" style="number" text="60%"/>
  </image>
</box>)";

// The icon ends at 24 + 96 = 120 and the button takes 24 + 240 = 264 on the right, so paddings of
// 144 and 300 keep the name and the bar clear of both.
constexpr const char* kRow = R"(
<image w="832" h="140" style="row">
  <image name="Icon" at="l" x="24" w="96" h="96" keep="yes"/>
  <text name="Name" at="fill" pad="144 12 300 70" style="name" align="l" best="28 40"/>
  <image at="fill" pad="144 84 300 24" style="track">
    <image name="Fill" at="fill" pad="5" style="fill" part="left"/>
  </image>
  <button name="Btn" at="r" x="-24" w="240" h="104" style="green" script="Bell">
    <text at="fill" style="button" text="OK"/>
  </button>
</image>)";

// Moves the hero around the centre.
struct Wanderer : Behaviour {
  void update(float) override {
    const float time = static_cast<float>(Loop::time());
    // Computed from the total time and not from steps, so errors don't add up. The factor 1.3
    // gives the two axes different periods, about 6.3 and 4.8 seconds, which keeps the path from
    // being a plain ellipse.
    node.setLocalPosition({0.3f * sine(time), 0.2f * cosine(time * 1.3f), 0});
  }
};
SCRIPT(Wanderer)

// Moves a bullet in a circle.
struct Circling : Behaviour {
  float angle = 0, radius = 3;
  void update(float dt) override {
    // `angle` is in degrees. Dividing by the radius gives all bullets the same speed along their
    // circles, about 3.5 units per second: radius 2 turns by 100 degrees per second, radius 3.2 by
    // 62.5. The radius must not be 0.
    angle += dt * 200 / radius;
    const float radians = angle * kToRadians;
    node.setLocalPosition({radius * cosine(radians), radius * sine(radians), 0});
    node.setAngleZ(angle);
  }
};
SCRIPT(Circling)

// Lets a monster flash every 3 seconds as if it was hit, first red, then white.
struct Dreamer : Behaviour {
  float nextHit = 2;
  void update(float dt) override {
    nextHit -= dt;
    // Adds 3 instead of setting it, so that the overshoot is kept and the rhythm doesn't drift.
    if (nextHit < 0) nextHit += 3;
    Ref<Sprite> body = node.get<Sprite>();
    // The countdown makes red come first: from 0.25 down to 0.1 the body is red, below 0.1 white.
    // Above 0.25 the opacity is 0, so the color has no effect.
    body->material.set(Prop::BlendColor, nextHit < 0.1f ? vec4(1) : vec4(1, 0.1f, 0.1f, 1));
    body->material.set(Prop::BlendOpacity, nextHit < 0.25f ? 0.7f : 0.0f);
  }
};
SCRIPT(Dreamer)

void addCrowd(int count) {
  static constexpr const char* kMonsterIds[] = {"101", "102", "103", "104", "105", "106", "107", "108", "110", "112"};
  Random random = Random::seeded(7);
  for (int i = 0; i < count; ++i) {
    // Places the monsters by the golden angle: evenly in all directions, and denser outside.
    const float angle = 2.39996f * static_cast<float>(i),
                distance = 2.4f + 8.6f * std::sqrt(static_cast<float>(i) / count);
    // The distance grows from 2.4 to almost 11, which leaves the middle free for the hero: of 1000
    // monsters, number 250 is at 2.4 + 8.6 * 0.5 = 6.7. The small random offset hides the regular
    // spiral.
    const vec2 at = vec2(cosine(angle), sine(angle)) * distance + random.range(vec2(-0.2f), vec2(0.2f));
    const Node view = cloneTemplate("Test/Monster", world);
    // Monsters further down get a smaller depth and so cover those behind them: y = -5 gives -0.5.
    view.setLocalPosition({at, at.y * 0.1f});
    Ref<Sprite> body = view.find<Sprite>("Body");
    body->setPicture(std::string("monsters/") + kMonsterIds[random.index(std::size(kMonsterIds))] + "_run");
    // Different starting frames keep the crowd from running in step.
    body->material.set(Prop::FpsStart, static_cast<int>(random.index(8)));
    body->node.get<Dreamer>()->nextHit = random.range(0.0f, 3.0f);
    // With 1000 monsters, 20, 80, 140 and so on are elite, and 90, 290, 490, 690 and 890 are
    // bosses. No index is both, since elite ones are multiples of 20 and bosses are not.
    const bool elite = i % 60 == 20, boss = i % 200 == 90;
    // Draws a random size for ordinary monsters only, so changing the rule above also shifts the
    // random values of all monsters that follow.
    view.setLocalScale(boss ? 2.2f : elite ? 1.5f : random.range(0.6f, 0.8f));
    if (!boss && !elite) continue;
    body->material.set(Prop::OutlineThickness, 0.25f);
    body->material.set(Prop::OutlineColor, boss ? vec4(1, 0, 0, 1) : vec4(1, 1, 0, 1));
  }
}

// Plays a sound when its button is pressed.
struct Bell : Behaviour {
  Channel channel;
  void created() override {
    // The listener captures `this` and uses its channel, so the behaviour must live as long as the
    // button can be clicked. Both are on the same node.
    node.get<Button>()->clicks.add([this] { channel.playOnce(loadClip("Auto/Sound/101")); });
  }
};
SCRIPT(Bell)

// Converts a line of Arabic as the game does: joined forms of the letters, in visual order.
std::string visualArabic(std::string_view text) {
  std::string reversed;
  const std::string forms = arabicForms(text);
  // Walks from the end and copies whole UTF-8 characters, as reversing single bytes would break
  // them. Bytes of the form 10xxxxxx continue a character: for the bytes D8 A7, `begin` steps back
  // from A7 to D8, and both are appended in their order.
  for (std::size_t end = forms.size(); end > 0;) {
    std::size_t begin = end - 1;
    while (begin > 0 && (forms[begin] & 0xC0) == 0x80) --begin;
    reversed.append(forms, begin, end - begin);
    end = begin;
  }
  return reversed;
}

void openWindow() {
  const Node window = cloneTemplate("Test/Window", ui);
  window.findDeep("Arabic").get<Label>()->setText(visualArabic("اختر مهارة وأيقظ الحلم"));
  const Ref<Label> value = window.findDeep("Value").get<Label>();
  // Captures the label by value, because the local variable is gone when the slider moves. A share
  // of 0.456 shows as 46%.
  window.findDeep("Volume").get<Slider>()->changed.add(
      [value](float share) { value->setText(std::to_string(toInt(share * 100 + 0.5f)) + "%"); });
  // The window's markup doesn't declare Content; it has to come from the scroll area, and rows are
  // placed in it.
  const Node list = window.findDeep("Content");
  static constexpr std::pair<const char*, const char*> kRows[] = {
      {"g-firework-rocket", "Firecracker"}, {"g-teapot", "Tea time"}, {"g-snowflake-1", "Crushed ice"},
      {"g-tracked-robot", "Gadget"},        {"g-whistle", "Wake-up"}, {"g-paper-plane", "Night post"}};
  float share = 0.9f;
  for (const auto& [icon, name] : kRows) {
    const Node row = cloneTemplate("Test/Row", list);
    row.find<Image>("Icon")->setPicture(std::string("Icon/") + icon);
    row.find<Label>("Name")->setText(name);
    row.findDeep("Fill").get<Image>()->amount = share;
    // Gives each bar a different length: 0.9, 0.63, 0.441 and so on, down to about 0.15 in the
    // sixth row.
    share *= 0.7f;
  }
}

} // namespace

void openTestScene() {
  // The definitions come before all clones, which refer to them by these names.
  Templates::define("Test/World", kWorld);
  Templates::define("Test/Ground", kGround);
  Templates::define("Test/Lamp", kLamp);
  Templates::define("Test/Hero", kHero);
  Templates::define("Test/Bullet", kBullet);
  Templates::define("Test/Star", kStar);
  Templates::define("Test/Blast", kBlast);
  Templates::define("Test/Monster", kMonster);
  Templates::define("Test/Window", kWindow);
  Templates::define("Test/Row", kRow);

  cloneTemplate("Test/World", world);
  // Lays 5 columns and 7 rows at a step of 4, the scale of the sheet. The centres run from -8 to 8
  // across and from -12 to 12 upwards.
  for (int i = 0; i < 35; ++i)
    cloneTemplate("Test/Ground", world).setLocalPosition({(i % 5 - 2) * 4, (i / 5 - 3) * 4, 100});
  cloneTemplate("Test/Lamp", world);
  cloneTemplate("Test/Hero", world);
  addCrowd(1000);
  for (int i = 0; i < 12; ++i) {
    const Node bullet = cloneTemplate("Test/Bullet", world);
    // Spreads 12 bullets over the full circle in steps of 30 degrees. The radii repeat as 2, 2.4,
    // 2.8 and 3.2, and since inner bullets turn faster, the pattern keeps changing.
    bullet.get<Circling>()->angle = static_cast<float>(i * 30);
    bullet.get<Circling>()->radius = 2.0f + 0.4f * static_cast<float>(i % 4);
  }
  for (int i = 0; i < 14; ++i) {
    // In radians: 14 stars reach 5.85, just short of a full turn, so the last doesn't land on the
    // first.
    const float angle = static_cast<float>(i) * 0.45f;
    cloneTemplate("Test/Star", world).setLocalPosition({1.9f * cosine(angle), 2.2f * sine(angle), 5});
  }
  cloneTemplate("Test/Blast", world).setLocalPosition({-2.6f, 2.9f, -1});
  openWindow();
}

} // namespace pictures
