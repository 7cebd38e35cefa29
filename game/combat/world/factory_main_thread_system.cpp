// Plays requested sounds, camera shakes and vibrations.
#include "game/combat/presentation/camera.h"
#include "game/combat/world/battle.h"
#include "game/combat/world/requests.h"
#include "game/combat/world/systems.h"
#include "game/shell/sound.h"
#include "game/shell/x_game_setting.h"

namespace Combat {
namespace {

// The cases are tested in order, so the music flags work without a SoundId, and IsLoop wins if
// IsStop is set too. A request with neither music flag and a SoundId of 0 or less is ignored.
void play(const PlaySoundBuffer& request) {
  if (request.PauseBgm) Sound::PauseMusic(true);
  else if (request.ResumeBgm) Sound::PauseMusic(false);
  else if (request.SoundId <= 0) return;
  else if (request.IsLoop) Sound::PlayLoop(request.SoundId);
  else if (request.IsStop) Sound::StopLoop(request.SoundId);
  else Sound::PlayBattleAudio(request.SoundId);
}

// Maps the requested strength to fixed shake values. A type without a case here leaves the camera
// still.
void shake(const PlayCameraShakeTag& request) {
  switch (request.Type) {
  case ECameraShake::Tiny: return CameraHelper::ShakeRandomCircle(0.03f, 0.02f, request.Pos);
  case ECameraShake::Small: return CameraHelper::ShakeRandomCircle(0.05f, 0.03f, request.Pos);
  case ECameraShake::Medium: return CameraHelper::ShakeRandomCircle(0.05f, 0.06f, request.Pos);
  case ECameraShake::Big: return CameraHelper::ShakeRandomCircle(0.05f, 0.1f, request.Pos);
  default: return;
  }
}

} // namespace

void FactoryMainThreadSystem::run(World& world) {
  const Entity global = GlobalEntity(world);
  List<PlaySoundBuffer>& sounds = *world.get<List<PlaySoundBuffer>>(global);
  // Goes from the newest request to the oldest. The list is cleared afterwards, so a sound isn't
  // played again in the next run.
  for (std::size_t i = sounds.size(); i-- > 0;) play(sounds[i]);
  sounds.clear();
  if (world.isEnabled<PlayCameraShakeTag>(global)) shake(*world.get<PlayCameraShakeTag>(global));
  // The tag is switched off rather than removed, which keeps the component in place for the next
  // request. Without this line the shake would start again in each run.
  world.setEnabled<PlayCameraShakeTag>(global, false);
  if (world.isEnabled<ControllerShakeTag>(global))
    PhoneVibrateHelper::Vibrate(world.get<ControllerShakeTag>(global)->ShakeType);
  world.setEnabled<ControllerShakeTag>(global, false);
}

} // namespace Combat
