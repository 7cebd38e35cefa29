/*
 * Keeps the player's settings in one record, loaded on first access, and copies them to
 * XGameSetting. Init copies the whole record; after that, the setters for volumes and switches
 * update the record first, then XGameSetting, and then store the record. Switches are written at
 * once, volumes after a delay through SaveSoon.
 */
#include "game/meta/data/setting.h"

#include "engine/base/json.h"
#include "game/meta/data/stored_record.h"
#include "game/shell/battle_event_center.h"
#include "game/shell/battle_tables.h"
#include "game/shell/dbg.h"
#include "game/shell/g.h"
#include "game/shell/local_storage.h"
#include "game/shell/numbers.h"
#include "game/shell/x_game_setting.h"
#include "game/shell/x_platform.h"

#include <algorithm>
#include <cmath>

using namespace engine;

namespace {

constexpr std::string_view kEnglish = "en_US";

// The tolerance is a millionth of the larger magnitude: 0.5 and 0.5000001 differ by about 1e-7,
// below 5e-7, and count as equal. The tiny floor makes two zeros equal, since 0 < 0 would be
// false.
bool nearlyEqual(float a, float b) {
  return std::abs(a - b) < std::max(1e-6f * std::max(std::abs(a), std::abs(b)), 1e-44f);
}

// Sets a switch and returns whether it changed.
bool setIfChanged(bool& setting, bool on) { return std::exchange(setting, on) != on; }

} // namespace

// ---- the record

Lobby::SettingData& Setting::data() {
  if (m_data) return *m_data;
  StoredRecord::Read(G::SAVE_SETTING, [](const std::string& text) {
    m_data = fromJson<std::unique_ptr<Lobby::SettingData>>(text);
    return m_data != nullptr;
  });
  if (!m_data) {
    // Must be set before Save, which calls data() again and would otherwise recurse without end.
    m_data = std::make_unique<Lobby::SettingData>();
    m_data->LowQuality = XPlatform::DefaultLowQuality;
    Save();
  }
  return *m_data;
}

void Setting::Save() {
  // This write covers a delayed one too, so a waiting SaveSoon then finds nothing to do.
  savePending_ = false;
  LocalStorage::Put(G::SAVE_SETTING, toJson(data()));
}

// Writes after half a second, because a slider reports every step.
Task<> Setting::SaveSoon() {
  // Calls during the wait return here, and the one write takes the record as it is by then: steps
  // at 0, 0.1 and 0.4 s give a single write at 0.5 s with the last volume.
  if (std::exchange(savePending_, true)) co_return;
  co_await waitReal(0.5f);
  Flush();
}

void Setting::Flush() {
  if (savePending_) Save();
}

void Setting::Init() {
  XGameSetting::SetAudioVolume(AudioVolume());
  XGameSetting::SetMusicVolume(MusicVolume());
  XGameSetting::CameraShake = CameraShake();
  XGameSetting::Vibration = Vibration();
  XGameSetting::SetLowQuality(LowQuality());
  XGameSetting::BanHurtNumber = BanHurtNumber();
  XGameSetting::EffectAlpha = EffectAlpha();
  XGameSetting::LowEffect = LowEffect();
  XGameSetting::LanguageBranch = GetLanguageId();
  Numbers::CurrentSymbols(); // loads the number symbols now, because that takes some milliseconds
}

void Setting::Clear() {
  // Must come before the reset: Save serializes data(), which would reload the stored record and
  // lose the pending change.
  Flush();
  m_data = nullptr;
}

// ---- changes

void Setting::SetAudioVolume(float volume) {
  if (nearlyEqual(AudioVolume(), volume)) return;
  data().AudioVolume = volume;
  XGameSetting::SetAudioVolume(volume);
  Scope::process().start(SaveSoon);
}

void Setting::SetMusicVolume(float volume) {
  if (nearlyEqual(MusicVolume(), volume)) return;
  data().MusicVolume = volume;
  XGameSetting::SetMusicVolume(volume);
  Scope::process().start(SaveSoon);
}

void Setting::SetCameraShake(bool on) {
  if (!setIfChanged(data().CameraShake, on)) return;
  XGameSetting::CameraShake = on;
  Save();
}

void Setting::SetVibration(bool on) {
  if (!setIfChanged(data().Vibration, on)) return;
  XGameSetting::Vibration = on;
  Save();
}

void Setting::SetLowQuality(bool on) {
  if (!setIfChanged(data().LowQuality, on)) return;
  XGameSetting::SetLowQuality(on);
  // Comes after both the record and XGameSetting have the new value, so that a listener reading
  // either one sees it.
  BattleEventCenter::ChangeSetting();
  Save();
}

void Setting::SetBanHurtNumber(bool hidden) {
  if (!setIfChanged(data().BanHurtNumber, hidden)) return;
  XGameSetting::BanHurtNumber = hidden;
  BattleEventCenter::ChangeSetting();
  Save();
}

void Setting::SetEffectAlpha(bool transparent) {
  if (!setIfChanged(data().EffectAlpha, transparent)) return;
  XGameSetting::EffectAlpha = transparent;
  BattleEventCenter::ChangeSetting();
  Save();
}

void Setting::SetLowEffect(bool reduced) {
  if (!setIfChanged(data().LowEffect, reduced)) return;
  XGameSetting::LowEffect = reduced;
  BattleEventCenter::ChangeSetting();
  Save();
}

// ---- languages

const std::string& Setting::GetLanguageId() {
  std::string& id = data().LanguageId;
  if (!id.empty() && LanguageTypeDeploy::GetDeployByBranch(id)) return id;
  const LanguageTypeDeploy* deviceLanguage = LanguageTypeDeploy::First(
      [](const LanguageTypeDeploy& row) { return row.sys_lang == XGameSetting::GetSystemLanguage(); });
  // Puts the choice into the record without saving it; the next Save writes it. The returned
  // reference points into the record, so it must not be used after Clear.
  return id = deviceLanguage ? deviceLanguage->branch : kEnglish;
}

// Changes only the record; XGameSetting::LanguageBranch gets its value in Init.
void Setting::SetLanguageId(std::string_view languageId) {
  const bool supported = LanguageTypeDeploy::GetDeployByBranch(languageId);
  if (!supported) Dbg::LogWarning("Unsupported language, using English: " + std::string(languageId));
  data().LanguageId = supported ? languageId : kEnglish;
  Save();
}

std::string Setting::GetLocalString(std::string_view textId) { return G::R(textId); }
