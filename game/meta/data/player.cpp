/*
 * Loads, replaces and saves the player's record. Text from the device and from the account passes
 * through ParseJson before it becomes m_data. Save only marks the record as changed; Update or
 * SaveImm leads to Flush, which hands the JSON to the storage and requests any upload from the
 * write's callback.
 */
#include "game/meta/data/player.h"

#include "engine/base/json.h"
#include "game/meta/data/record_bounds.h"
#include "game/meta/data/saved_fight.h"
#include "game/meta/data/stored_record.h"
#include "game/meta/progression/login_system.h"
#include "game/shell/g.h"
#include "game/shell/local_storage.h"

#include <stdexcept>
#include <utility>

using namespace engine;

namespace {

constexpr float kSaveDelay = 0.5f; // seconds until a change is written

} // namespace

// ---- reading

PlayerData* Player::Load() {
  // Tells a text that parses to null, meaning no player, from a damaged one. Both are rejected as
  // records, but only damage may end in the exception below.
  bool isEmptyRecord = false;
  const StoredText stored = StoredRecord::Read(G::SAVE_PLAYER, [&](const std::string& text) {
    m_data = ParseJson(text);
    isEmptyRecord = !m_data;
    return !isEmptyRecord;
  });
  if (stored.state == StoredText::State::Unreadable && !isEmptyRecord)
    throw std::runtime_error("neither the player's record nor its backup can be read");
  return m_data.get();
}

std::unique_ptr<PlayerData> Player::ParseJson(std::string_view text) {
  auto data = fromJson<std::unique_ptr<PlayerData>>(text);
  if (!data) return data;
  // Drops only the saved run, so the rest of the record still loads.
  if (data->endless && data->endless->mid && FightUtils::IsAbnormal(*data->endless->mid)) data->endless->mid = nullptr;
  RecordBounds::Apply(*data);
  return data;
}

PlayerData& Player::Record() {
  if (PlayerData* record = data()) return *record;
  if (!m_emptyRecord) m_emptyRecord = std::make_unique<PlayerData>();
  return *m_emptyRecord;
}

bool Player::FromCloud(std::string_view text) {
  std::unique_ptr<PlayerData> data = ParseJson(text);
  if (!data || !data->player) return false;
  m_data = std::move(data);
  return true;
}

// ---- writing

void Player::Save(bool toCloud) {
  // Comes before the early return, so that Save(true) after Save(false) adds the upload to the
  // write already pending.
  m_toCloud |= toCloud;
  // Keeps the timer running from the first change; restarting it would postpone the write for as
  // long as changes keep coming.
  if (m_bSave) return;
  m_bSave = true;
  m_saveTimer = 0;
}

bool Player::SaveImm() {
  if (!m_data) return true;
  // Makes Flush write even when no Save is pending.
  m_bSave = true;
  Flush();
  return LocalStorage::Flush();
}

void Player::Update(float dt) {
  if (m_bSave && (m_saveTimer += dt) > kSaveDelay) Flush();
}

void Player::Flush() {
  if (!std::exchange(m_bSave, false) || !m_data) return;
  const auto uploadIfRequested = [] {
    if (std::exchange(m_toCloud, false)) LoginSystem::SyncDataToCloudWait();
  };
  LocalStorage::Put(G::SAVE_PLAYER, toJson(*m_data), {.onWritten = uploadIfRequested});
}

void Player::Clear() {
  // Must come first, because Flush serializes m_data.
  Flush();
  m_data = nullptr;
  m_emptyRecord = nullptr;
  m_bSave = false;
}
