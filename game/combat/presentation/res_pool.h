// Pool of views, the node trees that display entities. Views that are needed often are created in advance and reused.
#pragma once

#include "game/combat/presentation/view_scripts.h"

namespace Combat {

struct ResPool {
  static constexpr int kMaxGlyphs = 500; // glyphs of damage numbers that can exist at the same time

  // InitPool decides how many views to create in advance, from the "Resource" table and the heroes of the next battle.
  // Fill creates some of them in each frame, while the scene transition still hides the battle.
  static void InitPool();
  static void Fill();
  // Returns a view in its initial state. `resourceId` is a row id in the table "Resource". Returns null if the row or
  // its template doesn't exist, which is logged once, or if there are already kMaxGlyphs glyphs.
  template<class Script> static Ref<Script> TryGet(int resourceId) {
    const Node view = takeView(resourceId);
    if (!view) return {};
    const Ref<Script> script = view.getOrAdd<Script>();
    script->ResId = resourceId;
    return script;
  }
  static void Recycle(View view);
  static void DestroyAll();

private:
  static Node takeView(int resourceId);
};

} // namespace Combat
