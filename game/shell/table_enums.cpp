#include "game/shell/table_enums.h"

#include "engine/base/text.h"

#include <utility>

using engine::Member;

namespace {

constexpr int kMemberLimit = 2000; // larger than the value of each member

// Returns its own signature, in which the compiler lists the values: "BuffType::Crit" if the enumeration has a member
// with this value, otherwise "(BuffType)120".
template<auto... values> std::string_view signature() { return __PRETTY_FUNCTION__; }

// The enumeration needs a member for 0, because the text before the first value also contains "::".
template<class Enum, int... values> std::vector<Member> findMembers(std::integer_sequence<int, values...>) {
  std::vector<Member> members;
  int value = 0;
  for (const std::string_view text : engine::split(signature<static_cast<Enum>(values)...>(), ',')) {
    if (const std::size_t colons = text.rfind("::"); colons != text.npos)
      members.push_back({text.substr(colons + 2), value});
    ++value;
  }
  return members;
}

} // namespace

#define MEMBERS(Enum)                                                                                                  \
  std::vector<Member>& membersOf(Enum) {                                                                               \
    static std::vector<Member> members = findMembers<Enum>(std::make_integer_sequence<int, kMemberLimit>());           \
    return members;                                                                                                    \
  }
MEMBERS(EMonsterMoveMode)
MEMBERS(ESkillAction)
MEMBERS(BuffType)
