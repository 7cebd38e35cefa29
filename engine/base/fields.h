// Reflection: a record lists its fields once, an enumeration its members. Tables, JSON, templates and the content
// checker use these lists.
//
//   struct SoundRow { int id = 0; std::string url; float volume = 1;  FIELDS(SoundRow, id, url, volume) };
//   struct Loud : SoundRow { float gain = 1;  FIELDS_AFTER(SoundRow, Loud, gain) };  // after the fields of SoundRow
//   enum class Fire { Default, Laser, Charge = 5 };
//   NAMES(Fire, Default, Laser, Charge)  // in the namespace of the enumeration
#pragma once

#include <algorithm>
#include <array>
#include <charconv>
#include <optional>
#include <string_view>
#include <type_traits>

#define FIELDS(Type, ...)                                                                                              \
  template<class Visit> void visitFields(Visit& visit_) { VT_VISIT(__VA_ARGS__) }                                      \
  template<class Visit> void visitFields(Visit& visit_) const { VT_VISIT(__VA_ARGS__) }
#define FIELDS_AFTER(Base, Type, ...)                                                                                  \
  template<class Visit> void visitFields(Visit& visit_) {                                                              \
    Base::visitFields(visit_);                                                                                         \
    VT_VISIT(__VA_ARGS__)                                                                                              \
  }                                                                                                                    \
  template<class Visit> void visitFields(Visit& visit_) const {                                                        \
    Base::visitFields(visit_);                                                                                         \
    VT_VISIT(__VA_ARGS__)                                                                                              \
  }
#define NAMES(Enum, ...)                                                                                               \
  [[maybe_unused]] constexpr auto membersOf(Enum) {                                                                    \
    using enum Enum;                                                                                                   \
    return ::engine::detail::members(#__VA_ARGS__, std::array{__VA_ARGS__});                                           \
  }
// The names are passed as one string, because splitting the arguments with macros would add a second to the compile
// time of each source file.
#define VT_VISIT(...) ::engine::detail::visitEach<::engine::detail::Text(#__VA_ARGS__)>(visit_, __VA_ARGS__);

namespace engine {

struct Member {
  std::string_view name;
  long long value = 0;
};

namespace detail {

// A string literal as a template argument.
template<std::size_t N> struct Text {
  char letters[N];
  constexpr Text(const char (&text)[N]) { std::copy_n(text, N, letters); }
};

// Splits "a, b, c" into names.
template<std::size_t N> constexpr std::array<std::string_view, N> splitNames(std::string_view list) {
  std::array<std::string_view, N> names;
  for (std::string_view& name : names) {
    name = list.substr(0, list.find_first_of(", "));
    list.remove_prefix(std::min(list.find_first_not_of(", ", name.size()), list.size()));
  }
  return names;
}

template<Text list, class Visit, class... Fields> void visitEach(Visit& visit, Fields&... fields) {
  static constexpr auto names = splitNames<sizeof...(Fields)>({list.letters, sizeof list.letters - 1});
  std::size_t i = 0;
  (visit(names[i++], fields), ...);
}

template<class E, std::size_t N>
constexpr std::array<Member, N> members(std::string_view list, const std::array<E, N>& values) {
  std::array<Member, N> found;
  const auto memberNames = splitNames<N>(list);
  for (std::size_t i = 0; i < N; ++i) found[i] = {memberNames[i], static_cast<long long>(values[i])};
  return found;
}

} // namespace detail

template<class T>
concept Record = requires(T& record, int& visit) {
  record.visitFields(visit);
};

template<class E>
concept NamedEnum = std::is_enum_v<E> && requires(E e) {
  membersOf(e);
};

// Calls visit(name, value) for each field, in the order of declaration.
template<class T, class Visit> void forEachField(T& record, Visit&& visit) { record.visitFields(visit); }

namespace detail {
template<class E> inline constexpr auto kMembers = membersOf(E{});
// Returns the members without copying them, because names are looked up thousands of times a frame. membersOf returns a
// reference for enumerations to which members can be added at run time.
template<class E> constexpr const auto& allMembers() {
  if constexpr (std::is_reference_v<decltype(membersOf(E{}))>) return membersOf(E{});
  else return kMembers<E>;
}
} // namespace detail

// Returns the member's name, empty if no member has this value.
template<NamedEnum E> constexpr std::string_view enumName(E value) {
  const auto& members = detail::allMembers<E>();
  const auto number = static_cast<long long>(value);
  // Most enumerations count from 0, so the value is tried as an index first.
  if (number >= 0 && number < std::ssize(members) && members[static_cast<std::size_t>(number)].value == number)
    return members[static_cast<std::size_t>(number)].name;
  for (const Member& member : members)
    if (member.value == number) return member.name;
  return {};
}

constexpr bool equalIgnoringCase(std::string_view a, std::string_view b) {
  const auto lower = [](char c) { return c >= 'A' && c <= 'Z' ? static_cast<char>(c + 32) : c; };
  if (a.size() != b.size()) return false;
  for (std::size_t i = 0; i < a.size(); ++i)
    if (lower(a[i]) != lower(b[i])) return false;
  return true;
}

// Parses a member's name in any letter case, or a number, even if no member has that value.
template<NamedEnum E> std::optional<E> enumFrom(std::string_view text) {
  for (const Member& member : detail::allMembers<E>())
    if (equalIgnoringCase(member.name, text)) return static_cast<E>(member.value);
  std::underlying_type_t<E> number{};
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
  if (text.empty() || error != std::errc{} || end != text.data() + text.size()) return std::nullopt;
  return static_cast<E>(number);
}

} // namespace engine
