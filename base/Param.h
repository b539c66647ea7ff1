#pragma once

#include "base/Callback.h"
#include "base/Shared.h"
#include "base/Tracked.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>

namespace param {

// What a boxed type can do besides being itself. Its address also names the type.
struct Type {
  std::optional<std::int64_t> (*number)(const void* value) = nullptr;
  std::shared_ptr<Shared> (*shared)(const std::shared_ptr<void>& value) = nullptr;
};

template <class T> constexpr Type Describe() {
  Type type;
  if constexpr (std::is_enum_v<T> || std::is_integral_v<T>)
    type.number = [](const void* value) -> std::optional<std::int64_t> {
      return static_cast<std::int64_t>(*static_cast<const T*>(value));
    };
  if constexpr (std::derived_from<T, Shared>)
    type.shared = [](const std::shared_ptr<void>& value) -> std::shared_ptr<Shared> {
      return std::static_pointer_cast<T>(value);
    };
  return type;
}
template <class T> inline constexpr Type kType = Describe<T>();

// Protocol records are known by their field table, so that the codec can box them without knowing their class.
template <class T> const void* Tag() {
  if constexpr (requires { &T::kRecord; })
    return &T::kRecord;
  else
    return &kType<T>;
}

template <class T> inline constexpr bool kIsShared = false;
template <class T> inline constexpr bool kIsShared<std::shared_ptr<T>> = true;
template <class T> inline constexpr bool kIsRef = false;
template <class T> inline constexpr bool kIsRef<Ref<T>> = true;

}  // namespace param

// The parameter of anything: an event's payload, a screen's argument. Holds nothing, a value or record by its exact
// type, or an engine object or shared data by class or base class. Asking for another type gives nothing.
class Param {
public:
  Param() = default;
  Param(std::nullptr_t) {}

  // For the codec: a record whose class is known only from its field table.
  Param(std::shared_ptr<void> value, const void* tag) : value_(std::move(value)), tag_(value_ ? tag : nullptr) {}
  const void* Record(const void* tag) const { return tag_ == tag ? value_.get() : nullptr; }

  template <class T> Param(std::shared_ptr<T> value) { Box(std::move(value)); }

  template <class T> Param(const Ref<T>& object) {
    if (object) Box(std::make_shared<Ref<Tracked>>(object));
  }

  // A table row, or other constant data that lives until exit.
  template <class T>
  requires std::is_class_v<T>
  Param(const T* row) {
    if (row) Box(std::make_shared<const T*>(row));
  }
  template <class T>
  requires(!std::is_const_v<T> && std::is_class_v<T>)
  Param(T*) = delete;  // unclear ownership: pass a Ref or a shared_ptr

  // Anything else is boxed as it is; what converts to text is boxed as std::string.
  template <class T>
  requires(!std::is_pointer_v<std::decay_t<T>> || std::is_convertible_v<T, std::string_view>) &&
          (!std::same_as<std::decay_t<T>, Param>) && (!param::kIsShared<std::decay_t<T>>) &&
          (!param::kIsRef<std::decay_t<T>>) && (!std::same_as<std::decay_t<T>, std::nullptr_t>)
  Param(T&& value) {
    if constexpr (std::is_convertible_v<T, std::string_view>)
      Box(std::make_shared<std::string>(std::string_view(value)));
    else
      Box(std::make_shared<std::decay_t<T>>(std::forward<T>(value)));
  }

  explicit operator bool() const { return value_ != nullptr; }

  // The boxed value, shared by all holders: exactly a T or, for classes derived from Shared, anything derived from it.
  template <class T> std::shared_ptr<T> As() const {
    if (!value_) return nullptr;
    if (tag_ == param::Tag<T>()) return std::static_pointer_cast<T>(value_);
    if constexpr (std::derived_from<T, Shared>)
      if (type_ && type_->shared) return std::dynamic_pointer_cast<T>(type_->shared(value_));
    return nullptr;
  }

  // The engine object, when it is alive and a T.
  template <class T> Ref<T> Object() const {
    auto ref = As<Ref<Tracked>>();
    return ref ? Ref<T>(dynamic_cast<T*>(ref->get())) : Ref<T>();
  }

  template <class T> const T* Row() const {
    auto row = As<const T*>();
    return row ? *row : nullptr;
  }

  // Any whole number or enumeration.
  std::optional<std::int64_t> Int() const {
    return type_ && type_->number ? type_->number(value_.get()) : std::nullopt;
  }
  bool Bool(bool fallback = false) const {
    auto value = As<bool>();
    return value ? *value : fallback;
  }
  std::string Text() const {
    auto value = As<std::string>();
    return value ? *value : std::string();
  }

private:
  template <class T> void Box(std::shared_ptr<T> value) {
    if (!value) return;
    tag_ = param::Tag<T>();
    type_ = &param::kType<T>;
    value_ = std::const_pointer_cast<std::remove_const_t<T>>(std::move(value));
  }

  std::shared_ptr<void> value_;
  const void* tag_ = nullptr;
  const param::Type* type_ = nullptr;  // null for records boxed by the codec
};

using ObjectFunctionCallback = Callback<void(const Param&)>;
using BoolFunctionCallback = Callback<bool(const Param&)>;
