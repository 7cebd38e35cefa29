/*
 * Computes the pose of a creature or hero for one cell of an animation. Each function starts with
 * a default Pose and changes only what the chosen motion needs; an unknown name throws. Running
 * motions turn the cell into a phase, a share of one cycle, and use waves that repeat after it, so
 * the last cell leads back to the first. Several motions read tables of eight entries instead, so
 * a cell must be from 0 to 7.
 */
#include "tools/pack/motion.h"

#include "tools/pack/builder.h"

#include <cmath>
#include <numbers>

namespace pack {

namespace {

// Counts in turns: wave(0.25) is 1 and wave(0.75) is -1. Adding 0.25 to the phase makes a cosine,
// which starts at its peak.
float wave(float turns) { return std::sin(2 * std::numbers::pi_v<float> * turns); }

// Lifts the two feet alternately.
void liftFeet(Pose& pose, float phase, float lift) {
  // The first foot is up in one half of the cycle and the second in the other; max keeps the
  // resting foot at 0.
  pose.firstFootLift = std::max(0.0f, wave(phase)) * lift;
  pose.secondFootLift = std::max(0.0f, -wave(phase)) * lift;
}

} // namespace

Pose runPose(const std::string& motion, int cell) {
  const float phase = static_cast<float>(cell) / kCells;
  Pose pose;
  if (motion == "squash") {
    pose.scaleY = 1 + 0.12f * wave(phase);
    // Width shrinks as height grows: 1.12 high and 0.88 wide at phase 0.25, the reverse at 0.75.
    pose.scaleX = 1 - 0.12f * wave(phase);
    pose.offsetY = 0.03f * std::max(0.0f, wave(phase));
  } else if (motion == "waddle") {
    pose.rotation = 8 * wave(phase);
    // Highest when upright: 0.04 at phase 0, and 0 at phase 0.25, where the tilt reaches 8.
    pose.offsetY = 0.04f * (1 - std::abs(wave(phase)));
    liftFeet(pose, phase, 0.05f);
  } else if (motion == "hop") {
    static constexpr float scaleY[] = {0.94f, 0.84f, 1.1f, 1.06f, 1.0f, 1.04f, 1.06f, 0.88f};
    static constexpr float offsetY[] = {0, 0, 0.07f, 0.15f, 0.18f, 0.14f, 0.05f, 0};
    pose.scaleY = scaleY[cell];
    pose.scaleX = 2 - scaleY[cell];
    pose.offsetY = offsetY[cell];
  } else if (motion == "scurry") {
    pose.rotation = 5;
    // The absolute value gives two bounces per cycle, matched by the doubled phase of the feet.
    pose.offsetY = 0.03f * std::abs(wave(phase));
    pose.offsetX = 0.015f * wave(2 * phase);
    liftFeet(pose, 2 * phase, 0.06f);
  } else if (motion == "roll") {
    pose.rotation = 360 * phase;
    pose.pivotY = 0.5f;
  } else if (motion == "stomp") {
    const bool left = cell < 4;
    static constexpr float lift[] = {0.35f, 0.8f, 1, 0.1f};
    pose.rotation = (left ? 6 : -6) * lift[cell % 4];
    // The pivot changes sides together with the sign of the rotation. Cell 2 turns by 6 around
    // 0.8, cell 6 by -6 around 0.2. The last cell of each half is nearly upright and squashed.
    pose.pivotX = left ? 0.8f : 0.2f;
    pose.scaleY = cell % 4 == 3 ? 0.95f : 1;
    liftFeet(pose, phase, 0.04f);
  } else if (motion == "float") {
    pose.offsetY = 0.03f + 0.03f * wave(phase);
    // A quarter turn ahead of the offset, so the tilt is strongest as the body passes its middle
    // height.
    pose.rotation = 4 * wave(phase + 0.25f);
  } else if (motion == "flap") {
    // Runs from 1 at phase 0 to 0 at phase 0.5, where the body is flattest, at 0.82, and highest,
    // at 0.08.
    const float beat = 0.5f + 0.5f * wave(phase + 0.25f);
    pose.scaleY = 0.82f + 0.18f * beat;
    pose.offsetY = 0.08f * (1 - beat);
  } else if (motion == "slither") {
    pose.waveAmplitude = 0.03f;
    pose.wavePhase = phase;
  } else if (motion == "jet") {
    static constexpr float scaleY[] = {1, 0.9f, 0.88f, 1.05f, 1.15f, 1.12f, 1.07f, 1.03f};
    static constexpr float offsetY[] = {0.01f, 0, 0, 0.05f, 0.08f, 0.07f, 0.05f, 0.03f};
    pose.scaleY = scaleY[cell];
    // The reciprocal keeps the area constant: a height of 0.88 gives a width of about 1.14.
    pose.scaleX = 1 / scaleY[cell];
    pose.offsetY = offsetY[cell];
  } else if (motion == "puff") {
    pose.scaleY = pose.scaleX = 1.04f - 0.04f * wave(phase + 0.25f);
    liftFeet(pose, phase, 0.04f);
  } else if (motion != "none") {
    throw ContentError("unknown motion \"" + motion + "\"");
  }
  return pose;
}

Pose attackPose(const std::string& attack, int cell) {
  Pose pose;
  if (attack == "lean") {
    // Three cells turn and shift back, then the sign flips for the strike, which fades towards the
    // end.
    static constexpr float rotation[] = {-6, -12, -12, 10, 15, 15, 8, 3};
    static constexpr float offsetX[] = {-0.02f, -0.04f, -0.04f, 0.03f, 0.06f, 0.05f, 0.03f, 0.01f};
    pose.rotation = rotation[cell];
    pose.offsetX = offsetX[cell];
  } else if (attack == "swell") {
    static constexpr float size[] = {1, 1.06f, 1.03f, 1.14f, 1.1f, 1.22f, 1.18f, 1.28f};
    pose.scaleY = pose.scaleX = size[cell];
    // The tilt changes sides in each cell, so the body shakes while it grows to 1.28.
    pose.rotation = cell % 2 ? 3 : -3;
  } else {
    throw ContentError("unknown attack \"" + attack + "\"");
  }
  return pose;
}

Pose heroPose(bool runs, int cell) {
  const float phase = static_cast<float>(cell) / kCells;
  Pose pose;
  pose.pivotY = 0.81f; // height of the soles in drawings of heroes
  if (runs) {
    pose.rotation = 5 * wave(phase);
    pose.offsetY = 0.025f * std::abs(wave(phase));
    liftFeet(pose, phase, 0.05f);
  } else {
    // Standing heroes breathe slightly: 1.2 percent in height, and 0.8 percent the other way in
    // width.
    pose.scaleY = 1 + 0.012f * wave(phase);
    pose.scaleX = 1 - 0.008f * wave(phase);
  }
  return pose;
}

} // namespace pack
