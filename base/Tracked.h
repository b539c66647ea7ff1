#pragma once

#include <concepts>
#include <memory>
#include <stdexcept>
#include <type_traits>
#include <utility>

// Thrown when a destroyed or empty object is used; the guards of the frame loop catch it.
struct MissingObject : std::logic_error {
  using std::logic_error::logic_error;
};

// Base of everything that callbacks and handles can refer to. Its life ends at `EndLife()` or with its destructor,
// whichever comes first; after that, handles are empty and callbacks skip it.
class Tracked {
public:
  Tracked() = default;
  Tracked(const Tracked&) {}  // a copy has a life of its own
  Tracked& operator=(const Tracked&) { return *this; }
  virtual ~Tracked() = default;

  std::weak_ptr<const void> Life() const { return life_; }
  bool Alive() const { return life_ != nullptr; }

protected:
  void EndLife() { life_.reset(); }
  void BeginLife() { life_ = std::make_shared<char>(); }  // usable again: existing handles to it stay empty

private:
  std::shared_ptr<const void> life_ = std::make_shared<char>();
};

// A life that can end and restart, for callbacks that should last less long than their owner.
class LifeSpan : public Tracked {
public:
  void Restart() { BeginLife(); }
};

// Handle to an object that is owned elsewhere (a node, component, widget, screen). False once it is destroyed.
template <class T> class Ref {
public:
  Ref() = default;
  Ref(std::nullptr_t) {}
  Ref(T* object) : object_(object) {
    if (object) life_ = static_cast<const Tracked*>(object)->Life();
  }
  template <class D>
  requires(!std::same_as<D, T> && std::convertible_to<D*, T*>)
  Ref(const Ref<D>& other) : object_(other.object_), life_(other.life_) {}

  explicit operator bool() const { return !life_.expired(); }
  T* get() const { return *this ? object_ : nullptr; }
  T* operator->() const { return &**this; }
  T& operator*() const {
    if (!*this) throw MissingObject("a missing or destroyed object was used");
    return *object_;
  }

  // Two handles are equal when both are empty or both point at the same living object.
  friend bool operator==(const Ref& a, const Ref& b) { return a.get() == b.get(); }
  friend bool operator==(const Ref& a, std::nullptr_t) { return !a; }

private:
  template <class> friend class Ref;
  T* object_ = nullptr;
  std::weak_ptr<const void> life_;
};

// The same object seen as a derived class; empty when it is none.
template <class D, class B> Ref<D> RefCast(const Ref<B>& ref) { return Ref<D>(dynamic_cast<D*>(ref.get())); }
