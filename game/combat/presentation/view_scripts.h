// Scripts of the views, the node trees that display entities. Only they change what is drawn, and they can change the
// battle only through HybridBridge.
#pragma once

#include "engine/draw/sprite.h"
#include "engine/scene/behaviour.h"
#include "game/combat/world/creature.h"

#include <functional>
#include <vector>

namespace Combat {

// Base class of the script on the root node of every view. Connects the view with its entity.
struct HybridBridge : Behaviour {
  engine::World* World = nullptr;
  engine::Entity Entity; // the entity that the view displays
  int ResId = 0;         // row id in the table "Resource"

  void SetAlpha(float alpha);
  // Reports the muzzle's position to the battle, relative to the centre of the view.
  void SetMuzzleLocal(vec3 position);
  template<class T> void SetComponentEnable(bool on) {
    if (World) World->setEnabled<T>(Entity, on);
  }

  virtual void OnLinked() {} // called when the view gets its entity
  virtual void OnReuse() {}  // called when the pool reuses the view; resets the state of the script
};

using View = Ref<HybridBridge>;

// A view whose look can be changed. Sets material properties of all its sprites, except the shadow and the death
// animation.
struct ResourceController : HybridBridge {
  void Set(Prop property, vec4 value);
  void ApplyOutline(float thickness, vec4 color);
  void SetFpsStart(int cell); // sets the first picture of the animation
  void SetGray(bool gray);
  void SetBlack(bool black);

private:
  const std::vector<Ref<Sprite>>& materials();
  std::vector<Ref<Sprite>> changeableSprites_; // sprites whose materials `Set` changes; empty until the first use
};

struct EffectController : ResourceController {};      // view of an effect, a bullet or an item on the ground
struct ProgressBarController : ResourceController {}; // view of a progress display at a monster: a bar or a row of dots

// One glyph of a damage number.
struct DamageNumberChild : HybridBridge {
  void Init(int tile, vec4 color); // tile: cell of the glyph sheet
};

// Plays a sprite sheet once. Ignores sheets that loop. At the end, calls OnFinished if it is set. Otherwise hides the
// sheet or, if `stayLast` is set, keeps its last picture.
struct MaterialController : Behaviour {
  bool stayLast = false;
  FIELDS(MaterialController, stayLast)

  std::function<void()> OnFinished;

  void Reset(); // shows the sheet and plays it from the start
  void created() override;
  void update(float dt) override;

private:
  Ref<Sprite> sheet_;
  int frames_ = 0;
  float fps_ = 0, time_ = 0;
  bool playing_ = false;
};

// Plays a sprite sheet on request, forwards or backwards.
struct MaterialControllerManual : Behaviour {
  bool Reverse = false;
  FIELDS(MaterialControllerManual, Reverse)

  void Play(std::function<void()> onFinished);
  void Stop();
  void created() override;
  void update(float dt) override;

private:
  Ref<Sprite> sheet_;
  std::function<void()> onFinished_;
  int frames_ = 0;
  float fps_ = 0, time_ = 0;
  bool playing_ = false;
};

// Spins its own node.
struct SelfRotate : Behaviour {
  float rotateSpeed = 720; // degrees a second
  FIELDS(SelfRotate, rotateSpeed)
  void update(float dt) override;
};

// Spins another node.
struct RotateObject : Behaviour {
  Node rotateObj;  // node that rotates
  vec3 mySpeed{0}; // degrees a frame
  FIELDS(RotateObject, rotateObj, mySpeed)
  void update(float dt) override;
};

} // namespace Combat
