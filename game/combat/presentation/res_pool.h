// Where views come from, and where they go. Those that are often needed wait here, out of sight, to be used again.
#pragma once

#include "game/combat/presentation/view_scripts.h"

namespace Combat {

struct ResPool {
  static constexpr int kMaxGlyphs = 500; // of damage numbers at a time

  // By the table's counts, and for the heroes of the battle that begins. They are made little by little, by `Fill` in
  // each frame, while the curtain is still closed.
  static void InitPool();
  static void Fill();
  // A view as new, by its row in "Resource". None, after one log line, when there is no such thing; none, too, for a
  // glyph beyond the most.
  template<class Script> static Ref<Script> TryGet(int resourceId) {
    const Node view = take(resourceId);
    if (!view) return {};
    const Ref<Script> script = view.need<Script>();
    script->ResId = resourceId;
    return script;
  }
  static void Recycle(View view);
  static void DestroyAll();

private:
  static Node take(int resourceId);
};

} // namespace Combat
