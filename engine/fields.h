#pragma once

#include "base/Tracked.h"
#include "engine/math/types.h"

#include <functional>
#include <string>
#include <string_view>
#include <type_traits>
#include <variant>
#include <vector>

namespace engine {

class Node;

// An asset by its path below data/assets, loaded when it is needed.
struct AssetRef {
  std::string path;
  explicit operator bool() const { return !path.empty(); }
  friend bool operator==(const AssetRef&, const AssetRef&) = default;
};

// What a stored field may be: one of these or a list of them. Enumerations are stored as their number.
using FieldValue = std::variant<bool, int, float, std::string, Vec2, Vec3, Quat, Color, AssetRef, Ref<Node>,
                                std::vector<bool>, std::vector<int>, std::vector<float>, std::vector<std::string>,
                                std::vector<Vec3>, std::vector<Color>, std::vector<AssetRef>, std::vector<Ref<Node>>>;

struct Field {
  std::string name;
  std::function<FieldValue(const Tracked& component)> get;
  std::function<void(Tracked& component, FieldValue value)> set;  // the value has the kind that `get` returns
};

// The stored fields of a component class, in the order in which it names them.
using Fields = std::vector<Field>;

// What `Describe` is called with: v("mInstanceID", &BunkerBroken::mInstanceID).
template <class C> struct FieldVisitor {
  Fields& fields;
  template <class T, class B> void operator()(std::string_view name, T B::*member) {
    fields.push_back({std::string(name),
                      [member](const Tracked& component) -> FieldValue {
                        const T& value = static_cast<const C&>(component).*member;
                        if constexpr (std::is_enum_v<T>) return static_cast<int>(value);
                        else return value;
                      },
                      [member](Tracked& component, FieldValue value) {
                        using Stored = std::conditional_t<std::is_enum_v<T>, int, T>;
                        static_cast<C&>(component).*member = static_cast<T>(std::get<Stored>(std::move(value)));
                      }});
  }
};

}  // namespace engine
