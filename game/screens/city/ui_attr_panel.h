// All figures of a hero with a gun, and of everything that the player has.
#pragma once

struct UIAttrPanel {
  static void Show(int heroItemId, int gunItemId);
};
