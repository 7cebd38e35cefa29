// A record names its fields once, an enumeration its members; tables, JSON, templates and the content checker
// read these lists.
//
//   struct SoundRow { int id = 0; std::string url; float volume = 1;  FIELDS(SoundRow, id, url, volume) };
//   struct Loud : SoundRow { float gain = 1;  FIELDS_AFTER(SoundRow, Loud, gain) };  // its own come last
//   enum class Fire { Default, Laser, Charge = 5 };
//   NAMES(Fire, Default, Laser, Charge)  // in the namespace of the enumeration
#pragma once

#include <array>
#include <charconv>
#include <optional>
#include <string_view>
#include <type_traits>

// Applies step(fixed, argument) to each further argument, up to 340 of them.
#define VT_PARENS ()
#define VT_EXPAND(...) VT_EXPAND4(VT_EXPAND4(VT_EXPAND4(VT_EXPAND4(__VA_ARGS__))))
#define VT_EXPAND4(...) VT_EXPAND3(VT_EXPAND3(VT_EXPAND3(VT_EXPAND3(__VA_ARGS__))))
#define VT_EXPAND3(...) VT_EXPAND2(VT_EXPAND2(VT_EXPAND2(VT_EXPAND2(__VA_ARGS__))))
#define VT_EXPAND2(...) VT_EXPAND1(VT_EXPAND1(VT_EXPAND1(VT_EXPAND1(__VA_ARGS__))))
#define VT_EXPAND1(...) __VA_ARGS__
#define VT_EACH(step, fixed, ...) __VA_OPT__(VT_EXPAND(VT_EACH_NEXT(step, fixed, __VA_ARGS__)))
#define VT_EACH_NEXT(step, fixed, first, ...)                                                                          \
  step(fixed, first) __VA_OPT__(VT_EACH_AGAIN VT_PARENS(step, fixed, __VA_ARGS__))
#define VT_EACH_AGAIN() VT_EACH_NEXT

#define VT_VISIT_FIELD(self, field) visit(std::string_view(#field), self.field);
#define VT_ENUM_MEMBER(Enum, member) ::engine::Member{#member, static_cast<long long>(Enum::member)},

#define FIELDS(Type, ...)                                                                                              \
  template<class Self, class Visit>                                                                                    \
  static void visitFields([[maybe_unused]] Self& self, [[maybe_unused]] Visit& visit) {                                \
    static_assert(std::is_same_v<std::remove_const_t<Self>, Type> ||                                                   \
                  std::is_base_of_v<Type, std::remove_const_t<Self>>);                                                 \
    VT_EACH(VT_VISIT_FIELD, self, __VA_ARGS__)                                                                         \
  }
#define FIELDS_AFTER(Base, Type, ...)                                                                                  \
  template<class Self, class Visit> static void visitFields(Self& self, Visit& visit) {                                \
    Base::visitFields(self, visit);                                                                                    \
    VT_EACH(VT_VISIT_FIELD, self, __VA_ARGS__)                                                                         \
  }
#define NAMES(Enum, ...)                                                                                               \
  [[maybe_unused]] constexpr auto membersOf(Enum) {                                                                    \
    return std::to_array<::engine::Member>({VT_EACH(VT_ENUM_MEMBER, Enum, __VA_ARGS__)});                              \
  }

namespace engine {

struct Member {
  std::string_view name;
  long long value = 0;
};

template<class T>
concept Record = requires(T& record, int& visit) {
  std::remove_const_t<T>::visitFields(record, visit);
};

template<class E>
concept NamedEnum = std::is_enum_v<E> && requires(E e) {
  membersOf(e);
};

// Calls visit(name, value) for each field, in the order of declaration.
template<class T, class Visit> void forEachField(T& record, Visit&& visit) {
  std::remove_const_t<T>::visitFields(record, visit);
}

// The member's name, or nothing for a value that has none.
template<NamedEnum E> constexpr std::string_view enumName(E value) {
  for (const Member& member : membersOf(value))
    if (member.value == static_cast<long long>(value)) return member.name;
  return {};
}

constexpr bool equalIgnoringCase(std::string_view a, std::string_view b) {
  const auto lower = [](char c) { return c >= 'A' && c <= 'Z' ? static_cast<char>(c + 32) : c; };
  if (a.size() != b.size()) return false;
  for (std::size_t i = 0; i < a.size(); ++i)
    if (lower(a[i]) != lower(b[i])) return false;
  return true;
}

// A member by its name in any letter case, or by its number; a number needs no member.
template<NamedEnum E> std::optional<E> enumFrom(std::string_view text) {
  for (const Member& member : membersOf(E{}))
    if (equalIgnoringCase(member.name, text)) return static_cast<E>(member.value);
  std::underlying_type_t<E> number{};
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
  if (text.empty() || error != std::errc{} || end != text.data() + text.size()) return std::nullopt;
  return static_cast<E>(number);
}

} // namespace engine
