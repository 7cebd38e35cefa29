#include "game/meta/data/cloud_link.h"

#include "engine/base/codecs.h"
#include "engine/base/json.h"
#include "engine/base/log.h"
#include "game/meta/data/player_data.h"
#include "game/shell/g.h"
#include "game/shell/local_storage.h"

#include <algorithm>
#include <map>

using namespace engine;

namespace {

constexpr std::string_view kStorageKey = "cloud_link";
constexpr std::size_t kMaxKnownDigests = 8;

using Links = std::map<std::string, CloudLink>;

Links readLinks() {
  Links links;
  LocalStorage::Read(kStorageKey, [&](const std::string& text) {
    return guarded("the links to accounts", [&] { links = fromJson<Links>(text); });
  });
  return links;
}

// Changes and saves the link of an account. It is written only after the player's record: otherwise, after a crash, an
// older record could overwrite a newer upload.
template<class Change> void changeLink(const std::string& uid, Change&& updateLink) {
  Links links = readLinks();
  updateLink(links[uid]);
  LocalStorage::Put(kStorageKey, toJson(links), {.after = std::string(G::SAVE_PLAYER)});
}

} // namespace

bool CloudLink::BelongsTo(const PlayerData& record) const {
  return record.player && createTime != 0 && record.player->createTime == createTime && record.player->id == id;
}

bool CloudLink::IsKnownSave(std::string_view save) const { return std::ranges::count(known, sha256(save)) > 0; }

std::string CloudLink::KnownDigests() const {
  std::string list;
  for (const std::string& digest : known) list += digest + ',';
  return list.empty() ? "none" : list;
}

CloudLink CloudLink::Read(const std::string& uid) { return readLinks()[uid]; }

void CloudLink::Bind(const std::string& uid, const PlayerData& record, std::string_view save) {
  changeLink(uid, [&](CloudLink& link) {
    link.createTime = record.player->createTime;
    link.id = record.player->id;
    link.apart = false;
    link.known.clear();
    if (!save.empty()) link.known.push_back(sha256(save));
  });
}

void CloudLink::DisableAutoSync(const std::string& uid, const PlayerData& record) {
  Bind(uid, record);
  changeLink(uid, [](CloudLink& link) { link.apart = true; });
}

void CloudLink::AddUpload(const std::string& uid, std::string_view save) {
  changeLink(uid, [&](CloudLink& link) {
    // Keeps the first digest, which belongs to the last confirmed save.
    if (link.known.size() == kMaxKnownDigests) link.known.erase(link.known.begin() + 1);
    link.known.push_back(sha256(save));
  });
}

// Removes the digests of earlier uploads, which can no longer reach the service.
void CloudLink::ConfirmUpload(const std::string& uid, std::string_view save) {
  changeLink(uid, [&](CloudLink& link) {
    link.apart = false;
    const auto found = std::ranges::find(link.known, sha256(save));
    if (found != link.known.end()) link.known.erase(link.known.begin(), found);
  });
}
