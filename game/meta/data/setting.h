// The player's settings, his language among them.
#pragma once

#include <string>
#include <string_view>

struct Setting {
  static void Init();  // reads the record and hands it to XGameSetting
  static void Clear(); // forgets the record; the next access reads it again
  // The text of that id in the player's language; the id itself when there is none.
  static std::string GetLocalString(std::string_view locId);
};
