// Access to the player's record. Call Save after each change; all changes within half a second are written together.
#pragma once

#include "game/meta/data/player_data.h"

#include <memory>
#include <string_view>

struct Player {
  static inline std::unique_ptr<PlayerData> m_data; // null before the login

  // Returns the record, reading it from the device on first use; null if there is none. Throws if it can't be read, so
  // that no new record replaces it.
  static PlayerData* data() { return m_data ? m_data.get() : Load(); }
  static std::unique_ptr<PlayerData> ParseJson(std::string_view text); // null for the text "null"; throws JsonError
  static bool CheckEmpty() { return !m_data; }                         // whether no record is loaded
  // Returns the record for game rules, which may run before the login. Without a player, returns an empty record that
  // is never written.
  static PlayerData& Record();
  // Returns a part of the record, and creates the part if an old record lacks it.
  template<class Part> static Part& Get(std::unique_ptr<Part> PlayerData::*part) {
    std::unique_ptr<Part>& found = Record().*part;
    if (!found) found = std::make_unique<Part>();
    return *found;
  }
  // Replaces the record with `text`. Returns false and changes nothing if `text` has no player; throws JsonError if it
  // is malformed.
  static bool FromCloud(std::string_view text);

  static void Save(bool toCloud); // toCloud: also uploads it to the player's account
  static bool SaveImm();          // saves immediately; returns false if the record is not on disk yet
  static void Update(float dt);   // writes changes after half a second
  static void Flush();            // passes unsaved changes to the storage
  static void Clear();            // calls Flush and unloads the record; the next access reads it again

private:
  static PlayerData* Load();

  static inline std::unique_ptr<PlayerData> m_emptyRecord; // what Record() returns without a player
  static inline bool m_bSave = false, m_toCloud = false;   // pending work: write the record, then upload it
  static inline float m_saveTimer = 0;                     // seconds since the first unsaved change
};
