// How a single drawing moves: the pose of each picture of a sheet.
#pragma once

#include <string>

namespace pack {

// All lengths are shares of the drawing's box, angles in degrees clockwise. The pivot is where the soles touch the
// ground, for what rolls or flies the middle.
struct Pose {
  float scaleX = 1, scaleY = 1;
  float rotation = 0;
  float offsetX = 0, offsetY = 0;
  float pivotX = 0.5f, pivotY = 0.97f;
  float waveAmplitude = 0, wavePhase = 0; // rows shift sideways by this much; where the wave stands, 0 to 1
  float firstFoot = 0, secondFoot = 0;
};

inline constexpr int kCells = 8; // pictures of a run, an attack, a death

// Throws Problem for a motion that nobody has described.
Pose runPose(const std::string& motion, int cell);
Pose attackPose(const std::string& attack, int cell);
// A hero stands and breathes, or walks.
Pose heroPose(bool runs, int cell);

} // namespace pack
