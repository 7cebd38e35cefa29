// A copyable function object like std::function, which stores captures of up to 48 bytes without an allocation.
#pragma once

#include <cstddef>
#include <memory>
#include <new>
#include <type_traits>
#include <utility>

namespace engine {

template<class Signature> class SmallFunction;

template<class R, class... Args> class SmallFunction<R(Args...)> {
  static constexpr std::size_t kInlineSize = 48;

public:
  SmallFunction() = default;
  template<class F>
  requires(!std::is_same_v<std::remove_cvref_t<F>, SmallFunction> &&
           std::is_invocable_r_v<R, std::decay_t<F>&, Args...>) SmallFunction(F&& fn) {
    using Stored = std::decay_t<F>;
    // A lambda with 48 bytes of captures is stored in place, one with 56 goes to the heap. Its box
    // holds a single pointer and so fits in the storage.
    if constexpr (sizeof(Stored) <= kInlineSize && alignof(Stored) <= alignof(std::max_align_t))
      store<Stored>(std::forward<F>(fn));
    else store<Boxed<Stored>>(Boxed<Stored>{std::make_unique<Stored>(std::forward<F>(fn))});
  }
  // There is no move constructor, so a moved function is copied and the source keeps its own.
  SmallFunction(const SmallFunction& other) : operations_(other.operations_) {
    if (operations_) operations_->copy(storage_, other.storage_);
  }
  SmallFunction& operator=(const SmallFunction& other) {
    // Without this check, reset() would destroy the source before it is copied.
    if (this == &other) return *this;
    reset();
    if (other.operations_) other.operations_->copy(storage_, other.storage_);
    // Set only after the copy, so that a copy that throws leaves this function empty, not pointing
    // at an object that was never built.
    operations_ = other.operations_;
    return *this;
  }
  ~SmallFunction() { reset(); }
  void reset() {
    // Cleared before the destruction, so that a captured object whose destructor calls reset()
    // here again is not destroyed twice.
    if (const Operations* operations = std::exchange(operations_, nullptr)) operations->destroy(storage_);
  }

  explicit operator bool() const { return operations_ != nullptr; }
  // Must not be called while empty, as operations_ is null then.
  R operator()(Args... args) { return operations_->call(storage_, std::forward<Args>(args)...); }

private:
  struct Operations {
    R (*call)(void*, Args...);
    void (*copy)(void* to, const void* from);
    void (*destroy)(void*);
  };
  // Holds a function object that is too large for `storage_`.
  template<class F> struct Boxed {
    std::unique_ptr<F> fn;
    explicit Boxed(std::unique_ptr<F> fn) : fn(std::move(fn)) {}
    Boxed(const Boxed& other) : fn(std::make_unique<F>(*other.fn)) {}
    R operator()(Args... args) { return (*fn)(std::forward<Args>(args)...); }
  };
  template<class Held, class F> void store(F&& fn) {
    // One table exists for each stored type; the pointer to it is all that remembers the type.
    static constexpr Operations operations{
        [](void* held, Args... args) -> R { return (*static_cast<Held*>(held))(std::forward<Args>(args)...); },
        [](void* to, const void* from) { new (to) Held(*static_cast<const Held*>(from)); },
        [](void* held) { static_cast<Held*>(held)->~Held(); }};
    new (storage_) Held(std::forward<F>(fn));
    operations_ = &operations;
  }

  alignas(std::max_align_t) std::byte storage_[kInlineSize];
  const Operations* operations_ = nullptr;
};

} // namespace engine
