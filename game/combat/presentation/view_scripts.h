// The scripts on views: the only code that touches what is drawn, and the views' only way back into the battle.
#pragma once

#include "engine/draw/sprite.h"
#include "engine/scene/behaviour.h"
#include "game/combat/world/creature.h"

#include <functional>
#include <vector>

namespace Combat {

// On the top node of every view.
struct HybridBridge : Behaviour {
  engine::World* World = nullptr;
  engine::Entity Entity; // what it shows
  int ResId = 0;         // row of "Resource" that it was made from

  void SetAlpha(float alpha);
  // Of the muzzle, seen from the middle of the view.
  void SetMuzzleLocal(vec3 position);
  template<class T> void SetComponentEnable(bool on) {
    if (World) World->setEnabled<T>(Entity, on);
  }

  virtual void OnLinked() {} // it has its entity
  virtual void OnReuse() {}  // it comes back from the pool: what the script remembers is forgotten
};

using View = Ref<HybridBridge>;

// Changes the look of the whole view, apart from its shadow, its death and what flies around.
struct ResourceController : HybridBridge {
  void Set(Prop property, vec4 value);
  void ApplyOutline(float thickness, vec4 color);
  void SetFpsStart(int cell);
  void SetGray(bool gray);
  void SetBlack(bool black);

private:
  const std::vector<Ref<Sprite>>& materials();
  std::vector<Ref<Sprite>> materials_; // found on first use
};

struct EffectController : ResourceController {}; // effects, items on the ground, bullets
struct ProgressBarController : ResourceController {};

// One glyph of a damage number.
struct DamageNumberChild : HybridBridge {
  void Init(int tile, vec4 color);
};

// A sheet that plays once. In the end it hides, or stays at its last picture, or tells whoever asked for it. Sheets
// that run by themselves are left alone.
struct MaterialController : Behaviour {
  bool stayLast = false;
  FIELDS(MaterialController, stayLast)

  std::function<void()> OnFinished;

  void Reset(); // from the first picture, shown
  void created() override;
  void update(float dt) override;

private:
  Ref<Sprite> sheet_;
  int frames_ = 0;
  float fps_ = 0, time_ = 0;
  bool playing_ = false;
};

// A sheet that plays when asked, forwards or backwards.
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

struct SelfRotate : Behaviour {
  float rotateSpeed = 720; // degrees a second
  FIELDS(SelfRotate, rotateSpeed)
  void update(float dt) override;
};

struct RotateObject : Behaviour {
  Node rotateObj;
  vec3 mySpeed{0}; // degrees a frame
  FIELDS(RotateObject, rotateObj, mySpeed)
  void update(float dt) override;
};

} // namespace Combat
