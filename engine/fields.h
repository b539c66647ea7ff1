#pragma once

#include "base/Tracked.h"
#include "engine/math/types.h"

#include <cstdint>
#include <functional>
#include <memory>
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

// Fields that hold a loaded asset are `std::shared_ptr` to one of these; scene files write its path.
struct Asset;
struct Texture;
struct Mesh;
struct Material;
struct SoundClip;
struct TextAsset;
struct NodeTemplate;
enum class AssetKind : std::uint8_t { None, Texture, Mesh, Material, Sound, Text, Template };
template <class T> inline constexpr AssetKind kAssetKind = AssetKind::None;
template <> inline constexpr AssetKind kAssetKind<Texture> = AssetKind::Texture;
template <> inline constexpr AssetKind kAssetKind<Mesh> = AssetKind::Mesh;
template <> inline constexpr AssetKind kAssetKind<Material> = AssetKind::Material;
template <> inline constexpr AssetKind kAssetKind<SoundClip> = AssetKind::Sound;
template <> inline constexpr AssetKind kAssetKind<TextAsset> = AssetKind::Text;
template <> inline constexpr AssetKind kAssetKind<NodeTemplate> = AssetKind::Template;

// What a stored field may be: one of these or a list of them. Enumerations are stored as their number, and types that
// pack themselves into numbers (curves, …) as a list of them.
using FieldValue = std::variant<bool, int, float, std::string, Vec2, Vec3, Vec4, Quat, Color, AssetRef, Ref<Node>,
                                std::shared_ptr<Asset>, std::vector<bool>, std::vector<int>, std::vector<float>,
                                std::vector<std::string>, std::vector<Vec3>, std::vector<Color>, std::vector<AssetRef>,
                                std::vector<Ref<Node>>, std::vector<std::shared_ptr<Asset>>>;

struct Field {
  std::string name;
  std::function<FieldValue(const Tracked& component)> get;
  std::function<void(Tracked& component, FieldValue value)> set;  // the value has the kind that `get` returns
  AssetKind asset = AssetKind::None;  // of `std::shared_ptr<Asset>` and lists of it: what to load from a path
};

// The stored fields of a component class, in the order in which it names them.
using Fields = std::vector<Field>;

// How a member's type is kept in a FieldValue.
template <class T> struct Stored {
  static constexpr AssetKind kAsset = AssetKind::None;
  static FieldValue From(const T& value) {
    if constexpr (std::is_enum_v<T>) return static_cast<int>(value);
    else if constexpr (requires { value.Numbers(); }) return value.Numbers();
    else return value;
  }
  static T To(FieldValue value) {
    if constexpr (std::is_enum_v<T>) return static_cast<T>(std::get<int>(value));
    else if constexpr (requires(T t) { t.Numbers(); }) return T::FromNumbers(std::get<std::vector<float>>(value));
    else return std::get<T>(std::move(value));
  }
};
template <class A> struct Stored<std::shared_ptr<A>> {
  static constexpr AssetKind kAsset = kAssetKind<std::remove_const_t<A>>;
  static FieldValue From(const std::shared_ptr<A>& value) {
    return std::shared_ptr<Asset>(std::const_pointer_cast<std::remove_const_t<A>>(value));
  }
  static std::shared_ptr<A> To(FieldValue value) {
    return std::dynamic_pointer_cast<A>(std::get<std::shared_ptr<Asset>>(std::move(value)));
  }
};
template <class A> struct Stored<std::vector<std::shared_ptr<A>>> {
  static constexpr AssetKind kAsset = Stored<std::shared_ptr<A>>::kAsset;
  static FieldValue From(const std::vector<std::shared_ptr<A>>& value) {
    std::vector<std::shared_ptr<Asset>> all;
    for (const auto& one : value) all.push_back(std::const_pointer_cast<std::remove_const_t<A>>(one));
    return all;
  }
  static std::vector<std::shared_ptr<A>> To(FieldValue value) {
    std::vector<std::shared_ptr<A>> all;
    for (auto& one : std::get<std::vector<std::shared_ptr<Asset>>>(value))
      all.push_back(std::dynamic_pointer_cast<A>(std::move(one)));
    return all;
  }
};

// What `Describe` is called with: v("mInstanceID", &BunkerBroken::mInstanceID).
template <class C> struct FieldVisitor {
  Fields& fields;
  template <class T, class B> void operator()(std::string_view name, T B::*member) {
    fields.push_back({std::string(name),
                      [member](const Tracked& component) {
                        return Stored<T>::From(static_cast<const C&>(component).*member);
                      },
                      [member](Tracked& component, FieldValue value) {
                        static_cast<C&>(component).*member = Stored<T>::To(std::move(value));
                      },
                      Stored<T>::kAsset});
  }
};

}  // namespace engine
