#pragma once

#include <concepts>
#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>
#include <vector>

// What the members of protocol records are made of. Records are plain values: set them with designated initialisers.
namespace proto {

// Text or bytes that may be absent. Absent and empty read alike, but optional bytes are sent if they are empty, and not
// if they are absent.
template <class Value> class Held : public Value {
  template <class T> static constexpr bool kFills =
      !std::same_as<std::remove_cvref_t<T>, Held> && !std::same_as<std::remove_cvref_t<T>, std::nullptr_t> &&
      (std::convertible_to<T, Value> ||
       (std::constructible_from<Value, T> && std::convertible_to<T, std::string_view>));

public:
  Held() = default;
  template <class T>
  requires kFills<T&&>
  Held(T&& value) : Value(std::forward<T>(value)), held_(true) {}

  bool has_value() const { return held_ || !this->empty(); }
  Value& Make() {
    held_ = true;
    return *this;
  }
  void reset() {
    this->clear();
    held_ = false;
  }

private:
  bool held_ = false;
};
using Text = Held<std::string>;
using Bytes = Held<std::vector<std::uint8_t>>;

// A record within a record, which may be absent. Reading an absent one yields its initial values; `Make()` creates it.
// Records hold hundreds of these and nearly every file sees them: much less to compile than a std::optional.
//
//   if (message.pos) Move(message.pos->x);
//   message.pos.Make().x = 3;
template <class T> class One {
public:
  One() = default;
  One(T value) : value_(std::move(value)), held_(true) {}

  bool has_value() const { return held_; }
  explicit operator bool() const { return held_; }
  const T& operator*() const { return value_; }
  const T* operator->() const { return &value_; }
  T& Make() {
    held_ = true;
    return value_;
  }
  void reset() { *this = One(); }

private:
  T value_{};  // the initial one while absent
  bool held_ = false;
};

// Fields that arrived but aren't in the schema, as they were; they go out again with the record.
class Extra {
public:
  Extra() = default;
  Extra(const Extra& other) : bytes_(other.bytes_ ? std::make_unique<Store>(*other.bytes_) : nullptr) {}
  Extra(Extra&&) noexcept = default;
  Extra& operator=(const Extra& other) { return *this = Extra(other); }
  Extra& operator=(Extra&&) noexcept = default;

  std::span<const std::uint8_t> Get() const {
    return bytes_ ? std::span<const std::uint8_t>(*bytes_) : std::span<const std::uint8_t>();
  }
  void Append(std::span<const std::uint8_t> field) {
    if (!bytes_) bytes_ = std::make_unique<Store>();
    bytes_->insert(bytes_->end(), field.begin(), field.end());
  }

private:
  using Store = std::vector<std::uint8_t>;
  std::unique_ptr<Store> bytes_;
};

struct Record;  // the table of a record's fields, see tables.h

enum class Sender : std::uint8_t { Client, Server };

}  // namespace proto
