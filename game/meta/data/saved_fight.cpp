#include "game/meta/data/saved_fight.h"

#include "engine/base/json.h"
#include "game/meta/data/player.h"
#include "game/meta/data/record_bounds.h"
#include "game/meta/data/stored_record.h"
#include "game/shell/g.h"
#include "game/shell/local_storage.h"

#include <algorithm>
#include <cmath>

using namespace engine;

namespace {

constexpr float kMaxPlausible = 1e9f; // the values of a real fight stay far below it

bool isPlausible(float value) { return std::abs(value) <= kMaxPlausible; }

struct SavedFight : FightStruct {
  std::shared_ptr<FightTempData> Statistics;
  FIELDS_AFTER(FightStruct, SavedFight, Statistics)
};

// Reads a record of the saved fight; null if there is none. Deletes an unreadable record: the player loses only the
// rest of that fight.
template<class Data> std::shared_ptr<Data> readOrClear(std::string_view key) {
  std::shared_ptr<Data> data;
  const StoredText stored = StoredRecord::Read(key, [&](const std::string& text) {
    data = fromJson<std::shared_ptr<Data>>(text);
    return true;
  });
  if (stored.state == StoredText::State::Unreadable) LocalStorage::Put(key, "null");
  return data;
}

} // namespace

// ---- the fight

std::shared_ptr<FightStruct> Lobby::Fight::data() {
  if (m_data) return m_data;
  const std::shared_ptr<SavedFight> saved = readOrClear<SavedFight>(G::SAVE_FIGHT);
  // The game was killed after paying the reward, but before deleting the saved fight: don't pay twice.
  if (!saved || (saved->No > 0 && saved->No <= Player::Get(&PlayerData::player).fights)) return nullptr;
  // Older versions stored the statistics under a key of their own.
  if (!saved->Statistics) saved->Statistics = readOrClear<FightTempData>(G::SAVE_FIGHT_TEMP);
  if (!saved->Statistics) return nullptr;
  RecordBounds::Apply(*saved);
  RecordBounds::Apply(*saved->Statistics);
  m_statistics = saved->Statistics;
  return m_data = saved;
}

std::shared_ptr<FightTempData> Lobby::Fight::statistics() { return data() ? m_statistics : nullptr; }

void Lobby::Fight::SetData(std::shared_ptr<FightStruct> fight, std::shared_ptr<FightTempData> statistics) {
  m_data = std::move(fight);
  m_statistics = m_data ? std::move(statistics) : nullptr;
  if (m_data) return LocalStorage::Put(G::SAVE_FIGHT, toJson(SavedFight{*m_data, m_statistics}));
  // Writes the rewards to disk before the saved fight is deleted.
  Player::Flush();
  LocalStorage::Put(G::SAVE_FIGHT, "null", {.after = std::string(G::SAVE_PLAYER)});
}

void Lobby::Fight::Clear() { m_data = nullptr, m_statistics = nullptr; }

// ---- helpers

const FightChrData* FightUtils::ActiveHero(const FightStruct& fight) {
  const auto hero = std::ranges::find(fight.ChrList, fight.PlayerProps.UseChrId, &FightChrData::ChrId);
  return hero == fight.ChrList.end() ? nullptr : &*hero;
}

const std::vector<int>& FightUtils::LearnedSkills(const FightStruct& fight) {
  static const std::vector<int> none;
  const auto& heroes = fight.Runtime.RuntimeChr;
  const auto hero = std::ranges::find(heroes, fight.PlayerProps.UseChrId, &RuntimeChr::ChrId);
  return hero == heroes.end() ? none : hero->List;
}

float FightUtils::SafeFloat(float value) { return isPlausible(value) ? value : 0; }

std::unique_ptr<FightStruct> FightUtils::SafeClone(const FightStruct& fight) {
  auto clone = std::make_unique<FightStruct>(fight);
  clone->TotalDropGold = SafeFloat(clone->TotalDropGold);
  for (FightChrData& hero : clone->ChrList) hero.Weak = SafeFloat(hero.Weak);
  return clone;
}

bool FightUtils::IsAbnormal(const FightStruct& fight) {
  return !isPlausible(fight.TotalDropGold) || std::ranges::any_of(fight.ChrList, [](const FightChrData& hero) {
    const ChrProps& props = hero.Props;
    return !isPlausible(props.BulletFactor) || !isPlausible(props.ElementFactor) || !isPlausible(props.DamageFactor) ||
           !isPlausible(props.MoveSpeed);
  });
}
