// The motion recipes.
#include "tools/pack/motion.h"

#include "tools/pack/builder.h"

#include <cmath>
#include <numbers>

namespace pack {

namespace {

float wave(float turns) { return std::sin(2 * std::numbers::pi_v<float> * turns); }

// Feet leave the ground in turn while the body leans over the other one.
void step(Pose& pose, float at, float lift) {
  pose.firstFoot = std::max(0.0f, wave(at)) * lift;
  pose.secondFoot = std::max(0.0f, -wave(at)) * lift;
}

} // namespace

Pose runPose(const std::string& motion, int cell) {
  const float at = static_cast<float>(cell) / kCells;
  Pose pose;
  if (motion == "squash") {
    pose.high = 1 + 0.12f * wave(at);
    pose.wide = 1 - 0.12f * wave(at);
    pose.up = 0.03f * std::max(0.0f, wave(at));
  } else if (motion == "waddle") {
    pose.tilt = 8 * wave(at);
    pose.up = 0.04f * (1 - std::abs(wave(at)));
    step(pose, at, 0.05f);
  } else if (motion == "hop") {
    static constexpr float high[] = {0.94f, 0.84f, 1.1f, 1.06f, 1.0f, 1.04f, 1.06f, 0.88f};
    static constexpr float up[] = {0, 0, 0.07f, 0.15f, 0.18f, 0.14f, 0.05f, 0};
    pose.high = high[cell];
    pose.wide = 2 - high[cell];
    pose.up = up[cell];
  } else if (motion == "scurry") {
    pose.tilt = 5;
    pose.up = 0.03f * std::abs(wave(at));
    pose.aside = 0.015f * wave(2 * at);
    step(pose, 2 * at, 0.06f);
  } else if (motion == "roll") {
    pose.tilt = 360 * at;
    pose.pivotY = 0.5f;
  } else if (motion == "stomp") {
    const bool left = cell < 4;
    static constexpr float lift[] = {0.35f, 0.8f, 1, 0.1f};
    pose.tilt = (left ? 6 : -6) * lift[cell % 4];
    pose.pivotX = left ? 0.8f : 0.2f;
    pose.high = cell % 4 == 3 ? 0.95f : 1;
    step(pose, at, 0.04f);
  } else if (motion == "float") {
    pose.up = 0.03f + 0.03f * wave(at);
    pose.tilt = 4 * wave(at + 0.25f);
  } else if (motion == "flap") {
    const float beat = 0.5f + 0.5f * wave(at + 0.25f);
    pose.high = 0.82f + 0.18f * beat;
    pose.up = 0.08f * (1 - beat);
  } else if (motion == "slither") {
    pose.wave = 0.03f;
    pose.waveAt = at;
  } else if (motion == "jet") {
    static constexpr float high[] = {1, 0.9f, 0.88f, 1.05f, 1.15f, 1.12f, 1.07f, 1.03f};
    static constexpr float up[] = {0.01f, 0, 0, 0.05f, 0.08f, 0.07f, 0.05f, 0.03f};
    pose.high = high[cell];
    pose.wide = 1 / high[cell];
    pose.up = up[cell];
  } else if (motion == "puff") {
    pose.high = pose.wide = 1.04f - 0.04f * wave(at + 0.25f);
    step(pose, at, 0.04f);
  } else if (motion != "none") {
    throw Problem("no motion \"" + motion + "\"");
  }
  return pose;
}

Pose attackPose(const std::string& attack, int cell) {
  Pose pose;
  if (attack == "lean") {
    static constexpr float tilt[] = {-6, -12, -12, 10, 15, 15, 8, 3};
    static constexpr float aside[] = {-0.02f, -0.04f, -0.04f, 0.03f, 0.06f, 0.05f, 0.03f, 0.01f};
    pose.tilt = tilt[cell];
    pose.aside = aside[cell];
  } else if (attack == "swell") {
    static constexpr float size[] = {1, 1.06f, 1.03f, 1.14f, 1.1f, 1.22f, 1.18f, 1.28f};
    pose.high = pose.wide = size[cell];
    pose.tilt = cell % 2 ? 3 : -3;
  } else {
    throw Problem("no attack \"" + attack + "\"");
  }
  return pose;
}

Pose heroPose(bool runs, int cell) {
  const float at = static_cast<float>(cell) / kCells;
  Pose pose;
  pose.pivotY = 0.81f; // the soles in the box of a hero
  if (runs) {
    pose.tilt = 5 * wave(at);
    pose.up = 0.025f * std::abs(wave(at));
    step(pose, at, 0.05f);
  } else {
    pose.high = 1 + 0.012f * wave(at);
    pose.wide = 1 - 0.008f * wave(at);
  }
  return pose;
}

} // namespace pack
