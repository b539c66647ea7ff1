#pragma once

#include "base/Tracked.h"

#include <concepts>
#include <memory>
#include <type_traits>
#include <utility>
#include <vector>

// The targets of a callback of any signature. It is compiled once: nearly every file makes callbacks, and would
// otherwise compile all this again for each signature.
class CallbackTargets {
public:
  // One target's code. Equality decides what `-=` removes.
  struct Code {
    virtual ~Code() = default;
    virtual bool Same(const Code& other) const { return this == &other; }
  };
  struct Target {
    std::shared_ptr<const Code> code;
    std::weak_ptr<const void> life;
    bool owned = false;  // false: a function or bare lambda, which nothing outlives
    bool Alive() const { return !owned || !life.expired(); }
    bool operator==(const Target& other) const;
  };
  using List = std::vector<Target>;

  CallbackTargets() = default;
  CallbackTargets(const Code* code, const Tracked* owner);  // takes the code; the owner may be null

  void Add(const CallbackTargets& added);
  void Remove(const CallbackTargets& removed);
  bool AnyAlive() const;
  std::shared_ptr<const List> Living() const;  // removes destroyed targets; null when none is left
  bool operator==(const CallbackTargets& other) const;

private:
  mutable std::shared_ptr<const List> list_;  // replaced on every change, never edited
};

template <class Signature> class Callback;

// A value that holds an ordered list of targets; empty by default and always safe to call.
//
//   Callback<void(int)> onChange{this, &Screen::OnChange};   // skipped once the screen is destroyed
//   onChange += {*this, [this](int n) { Show(n); }};         // the same for a lambda
//   onChange += {shown, this, &Screen::OnChange};            // skipped once `shown` has ended
//
// A call runs the list as it was when the call began, so a target may change the list, or destroy its owner or the
// callback itself. Exceptions pass through to the caller. Main thread only.
template <class R, class... A> class Callback<R(A...)> {
  struct Code : CallbackTargets::Code {
    virtual R Call(A... args) const = 0;
  };

  template <class F> struct Lambda final : Code {
    explicit Lambda(F f) : function(std::move(f)) {}
    R Call(A... args) const override {
      if constexpr (std::is_void_v<R>)
        function(std::forward<A>(args)...);
      else
        return function(std::forward<A>(args)...);
    }
    mutable F function;
  };

  struct Function final : Code {
    explicit Function(R (*f)(A...)) : function(f) {}
    R Call(A... args) const override { return function(std::forward<A>(args)...); }
    bool Same(const CallbackTargets::Code& other) const override {
      auto* same = dynamic_cast<const Function*>(&other);
      return same && same->function == function;
    }
    R (*function)(A...);
  };

  template <class T, class M> struct Method final : Code {
    Method(T* o, M m) : owner(o), method(m) {}
    R Call(A... args) const override { return (owner->*method)(std::forward<A>(args)...); }
    bool Same(const CallbackTargets::Code& other) const override {
      auto* same = dynamic_cast<const Method*>(&other);
      return same && same->owner == owner && same->method == method;
    }
    T* owner;
    M method;
  };

  template <class F> static constexpr bool kFunctor = std::is_class_v<std::decay_t<F>> &&
                                                      !std::same_as<std::decay_t<F>, Callback> &&
                                                      std::is_invocable_r_v<R, std::decay_t<F>&, A...>;

public:
  Callback() = default;
  Callback(std::nullptr_t) {}
  template <class T, class B>
  requires std::derived_from<T, B> && std::derived_from<T, Tracked>
  Callback(T* owner, R (B::*method)(A...)) : targets_(new Method<T, R (B::*)(A...)>(owner, method), owner) {}
  template <class T, class B>
  requires std::derived_from<T, B> && std::derived_from<T, Tracked>
  Callback(const T* owner, R (B::*method)(A...) const)
      : targets_(new Method<const T, R (B::*)(A...) const>(owner, method), owner) {}
  template <class T, class B>
  requires std::derived_from<T, B>
  Callback(const Tracked& life, T* owner, R (B::*method)(A...))
      : targets_(new Method<T, R (B::*)(A...)>(owner, method), &life) {}
  Callback(R (*function)(A...)) {
    if (function) targets_ = {new Function(function), nullptr};
  }
  template <class F>
  requires kFunctor<F>
  Callback(F&& lambda) : targets_(new Lambda<std::decay_t<F>>(std::forward<F>(lambda)), nullptr) {}
  template <class F>
  requires kFunctor<F>
  Callback(const Tracked& owner, F&& lambda) : targets_(new Lambda<std::decay_t<F>>(std::forward<F>(lambda)), &owner) {}

  // Appends the targets, including duplicates.
  Callback& operator+=(const Callback& added) {
    targets_.Add(added.targets_);
    return *this;
  }

  // Removes the last occurrence of the targets; nothing when they aren't there.
  Callback& operator-=(const Callback& removed) {
    targets_.Remove(removed.targets_);
    return *this;
  }

  // True if there are listeners.
  explicit operator bool() const { return targets_.AnyAlive(); }

  // Calls every living target in order. Returns the last one's result, or a default value if there was none.
  R operator()(A... args) const {
    const auto list = targets_.Living();  // the list may change, and `this` may go, during the calls
    if constexpr (std::is_void_v<R>) {
      if (list)
        for (const CallbackTargets::Target& target : *list)
          if (target.Alive()) static_cast<const Code&>(*target.code).Call(args...);
    } else {
      R result{};
      if (list)
        for (const CallbackTargets::Target& target : *list)
          if (target.Alive()) result = static_cast<const Code&>(*target.code).Call(args...);
      return result;
    }
  }

  friend bool operator==(const Callback& a, const Callback& b) { return a.targets_ == b.targets_; }

private:
  CallbackTargets targets_;
};

using VoidFunctionCallback = Callback<void()>;
template <class T> using TFunctionCallback = Callback<void(T)>;
template <class T> using TBoolFunctionCallback = Callback<bool(T)>;
