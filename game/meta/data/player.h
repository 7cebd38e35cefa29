// The player's record. Whoever changes it says so with Save; it is written a moment later, many changes at a time.
#pragma once

#include "game/meta/data/player_data.h"

#include <memory>
#include <string_view>

struct Player {
  static inline std::unique_ptr<PlayerData> m_data; // none before the login

  // Read from the device when it is not loaded. Null when there is no record; throws when there is one that can't be
  // read, so that nobody takes its place.
  static PlayerData* data() { return m_data ? m_data.get() : Load(); }
  static std::unique_ptr<PlayerData> ParseJson(std::string_view text); // null for "null"; throws JsonError
  static bool CheckEmpty() { return !m_data; }
  // For the rules, which are asked by windows and by the frame before anybody has logged in: the record or, without a
  // player, an empty one that is never written; and a part of it, made when an old record lacks it.
  static PlayerData& Record();
  template<class Part> static Part& Get(std::unique_ptr<Part> PlayerData::*part) {
    std::unique_ptr<Part>& found = Record().*part;
    if (!found) found = std::make_unique<Part>();
    return *found;
  }
  static bool FromCloud(std::string_view text); // false, and nothing is changed, when the text holds no record

  static void Save(bool toCloud); // toCloud: to the player's account as well
  static bool SaveImm();          // false when it is not on the disk yet
  static void Update(float dt);
  static void Flush(); // what has been changed is handed to the storage
  static void Clear(); // the same, and forgets the record; the next access reads it again

private:
  static PlayerData* Load();

  static inline std::unique_ptr<PlayerData> m_emptyRecord; // what Record() answers without a player
  static inline bool m_bSave = false, m_toCloud = false;   // to be written, and then taken to the account
  static inline float m_saveTimer = 0;
};
