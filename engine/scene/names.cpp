/*
 * Numbers distinct strings by their place in a list and finds the numbers again through a map;
 * place 0 holds the empty string, so 0 can also mean "not found".
 */
#include "engine/scene/names.h"

#include <deque>
#include <unordered_map>

namespace engine {
namespace {

struct Names {
  std::deque<std::string> texts{std::string()};
  std::unordered_map<std::string_view, uint32_t> ids;
};
Names& names() {
  static auto& names = *new Names;
  return names;
}

} // namespace

uint32_t findNameId(std::string_view name) {
  const auto found = names().ids.find(name);
  return found == names().ids.end() ? 0 : found->second;
}

uint32_t nameId(std::string_view name) {
  if (name.empty()) return 0;
  if (const uint32_t known = findNameId(name)) return known;
  Names& table = names();
  const auto id = static_cast<uint32_t>(table.texts.size());
  // The keys are views of the stored strings. They stay valid because a deque doesn't move its
  // elements when it grows at the end.
  table.ids.emplace(table.texts.emplace_back(name), id);
  return id;
}

const std::string& nameOf(uint32_t id) { return names().texts[id]; }

} // namespace engine
