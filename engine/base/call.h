// A function object that holds small captures in itself, so that making, copying and dropping one allocates nothing.
#pragma once

#include <cstddef>
#include <memory>
#include <new>
#include <type_traits>
#include <utility>

namespace engine {

// Stores a callable of any type behind a pointer to a table of three functions that call, copy and
// destroy it. The constructor puts the callable into room_, or a Boxed that owns it on the heap if
// it is too large or too strictly aligned. All later access goes through kind_, which is null
// while the Call is empty.
template<class Signature> class Call;

template<class R, class... Args> class Call<R(Args...)> {
  static constexpr std::size_t kRoom = 48;

public:
  Call() = default;
  template<class F>
  requires(!std::is_same_v<std::remove_cvref_t<F>, Call> && std::is_invocable_r_v<R, std::decay_t<F>&, Args...>)
      Call(F&& fn) {
    using Held = std::decay_t<F>;
    if constexpr (sizeof(Held) <= kRoom && alignof(Held) <= alignof(std::max_align_t)) hold<Held>(std::forward<F>(fn));
    else hold<Boxed<Held>>(Boxed<Held>{std::make_unique<Held>(std::forward<F>(fn))});
  }
  // There is no move constructor, so moving a Call also copies the callable, which must therefore
  // be copyable.
  Call(const Call& other) : kind_(other.kind_) {
    if (kind_) kind_->copy(room_, other.room_);
  }
  Call& operator=(const Call& other) {
    if (this == &other) return *this;
    // reset() leaves kind_ null until the copy is complete. If copying throws, this Call is empty
    // and its destructor does not touch the unfinished object.
    reset();
    if (other.kind_) other.kind_->copy(room_, other.room_);
    kind_ = other.kind_;
    return *this;
  }
  ~Call() { reset(); }
  void reset() {
    if (const Kind* kind = std::exchange(kind_, nullptr)) kind->end(room_);
  }

  explicit operator bool() const { return kind_ != nullptr; }
  // Needs a held callable, since kind_ is dereferenced without a check.
  R operator()(Args... args) { return kind_->call(room_, std::forward<Args>(args)...); }

private:
  struct Kind {
    R (*call)(void*, Args...);
    void (*copy)(void* to, const void* from);
    void (*end)(void*);
  };
  template<class F> struct Boxed {
    std::unique_ptr<F> fn;
    explicit Boxed(std::unique_ptr<F> fn) : fn(std::move(fn)) {}
    Boxed(const Boxed& other) : fn(std::make_unique<F>(*other.fn)) {}
    R operator()(Args... args) { return (*fn)(std::forward<Args>(args)...); }
  };
  template<class Held, class F> void hold(F&& fn) {
    // One table exists per Held type and lives as long as the program, so Calls can share the
    // pointer to it.
    static constexpr Kind kind{
        [](void* held, Args... args) -> R { return (*static_cast<Held*>(held))(std::forward<Args>(args)...); },
        [](void* to, const void* from) { new (to) Held(*static_cast<const Held*>(from)); },
        [](void* held) { static_cast<Held*>(held)->~Held(); }};
    new (room_) Held(std::forward<F>(fn));
    kind_ = &kind;
  }

  alignas(std::max_align_t) std::byte room_[kRoom];
  const Kind* kind_ = nullptr;
};

} // namespace engine
