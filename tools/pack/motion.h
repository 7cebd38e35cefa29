// Animates single drawings: returns the pose for each cell of a sprite sheet.
#pragma once

#include <string>

namespace pack {

// Lengths are shares of the drawing's size, angles are in degrees clockwise. The pivot is where the feet touch the
// ground; for rolling creatures, it is the centre.
struct Pose {
  float scaleX = 1, scaleY = 1;
  float rotation = 0;
  float offsetX = 0, offsetY = 0;
  float pivotX = 0.5f, pivotY = 0.97f;
  float waveAmplitude = 0, wavePhase = 0; // wave that shifts the pixel rows sideways; the phase is from 0 to 1
  float firstFootLift = 0, secondFootLift = 0;
};

inline constexpr int kCells = 8; // number of cells in each animation

// Return the pose of a creature that runs or attacks. Throw ContentError if the name of the motion or attack is
// unknown.
Pose runPose(const std::string& motion, int cell);
Pose attackPose(const std::string& attack, int cell);
// Returns the pose of a hero who runs, or stands and breathes.
Pose heroPose(bool runs, int cell);

} // namespace pack
