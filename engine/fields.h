#pragma once

#include "base/Tracked.h"
#include "engine/assets/asset.h"
#include "engine/math/types.h"

#include <cstdint>
#include <functional>
#include <limits>
#include <memory>
#include <nlohmann/json_fwd.hpp>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

// Stored fields: what a component or a data asset reads from its file, and what a copy takes over. A class names each
// once; everything below follows from that:
//
//   static void Describe(auto& v) { v("mInstanceID", &BunkerBroken::mInstanceID); }
//
// A field is a number, enumeration (stored as its number), text, vector, colour, AssetRef, a shared asset (stored as
// its path), a link to a node or component (stored as its path in the tree), a type with `Numbers` and `FromNumbers`,
// a struct with its own `Describe`, or a std::vector of these.
namespace engine {

class Component;
class AssetStore;

// An asset by its path below data/assets, loaded when it is needed.
struct AssetRef {
  std::string path;
  explicit operator bool() const { return !path.empty(); }
  friend bool operator==(const AssetRef&, const AssetRef&) = default;
};

// What the values of one file may refer to.
struct FieldScope {
  std::string file;  // for log lines
  AssetStore& store;
  Ref<Node> root;  // links are paths below it; empty outside node trees
};

// One value of a scene or data file. Reading what doesn't fit throws std::runtime_error.
class FieldInput {
public:
  FieldInput(const nlohmann::json& value, const FieldScope& scope) : value_(value), scope_(scope) {}

  const FieldScope& Scope() const { return scope_; }

  void Read(bool& value) const;
  void Read(float& value) const;
  void Read(std::string& value) const;
  void Read(AssetRef& value) const { Read(value.path); }
  void Read(Vec2& value) const;
  void Read(Vec3& value) const;
  void Read(Vec4& value) const;
  void Read(Rect& value) const;
  void Read(Quat& value) const;   // three angles in degrees
  void Read(Color& value) const;  // "#RRGGBB", "#RRGGBBAA", or three or four numbers from 0 to 1

  std::int64_t Integer(std::int64_t least, std::int64_t most) const;

  std::vector<float> Numbers() const;  // a single one counts as a list
  std::size_t Count() const;           // of a list
  FieldInput At(std::size_t index) const;
  const nlohmann::json* Member(std::string_view name) const;  // null when there is none
  FieldInput Of(const nlohmann::json& member) const { return {member, scope_}; }
  void ReportUnknown(const std::vector<std::string_view>& known) const;  // a line for each other member

  std::shared_ptr<Asset> LoadAsset(const AssetKind& kind) const;  // null for an empty path
  void AddReference(const AssetKind& kind, std::vector<AssetReference>& references) const;
  Ref<Node> LinkedNode() const;  // null for an empty path
  std::vector<Component*> LinkedComponents() const;

private:
  void ReadNumbers(std::initializer_list<float*> numbers) const;

  const nlohmann::json& value_;
  const FieldScope& scope_;
};

// Redirects links inside a copied tree to the copy; all others stay.
class NodeLinks {
public:
  NodeLinks(const Node& from, Node& to) : from_(from), to_(to) {}
  Ref<Node> Of(const Ref<Node>& node) const;
  Component* Of(Component* component) const;

private:
  const Node& from_;
  Node& to_;
};

namespace detail {
struct AnyVisitor {
  template <class T, class B> void operator()(std::string_view, T B::*) {}
};
template <class T> inline constexpr bool kIsVector = false;
template <class T> inline constexpr bool kIsVector<std::vector<T>> = true;
template <class T> inline constexpr bool kIsAsset = false;
template <class T> inline constexpr bool kIsAsset<std::shared_ptr<T>> = true;
template <class T> inline constexpr bool kIsLink = false;
template <class T> inline constexpr bool kIsLink<Ref<T>> = true;
}  // namespace detail

template <class T>
concept Described = requires(detail::AnyVisitor& v) { T::Describe(v); };

template <class T> const AssetKind& KindOf();

// ---- reading

template <class T> void ReadField(const FieldInput& in, T& value);

template <class C> struct ReadVisitor {
  const FieldInput& in;
  C& object;
  std::vector<std::string_view> known{};
  template <class T, class B> void operator()(std::string_view name, T B::* member) {
    known.push_back(name);
    if (const nlohmann::json* stored = in.Member(name)) ReadField(in.Of(*stored), object.*member);
  }
};

template <class T> void ReadField(const FieldInput& in, T& value) {
  if constexpr (std::is_enum_v<T>) {
    std::underlying_type_t<T> number{};
    ReadField(in, number);
    value = static_cast<T>(number);
  } else if constexpr (std::is_integral_v<T> && !std::is_same_v<T, bool>) {
    value = static_cast<T>(in.Integer(std::numeric_limits<T>::min(), std::numeric_limits<T>::max()));
  } else if constexpr (requires { value.Numbers(); }) {
    value = T::FromNumbers(in.Numbers());
  } else if constexpr (detail::kIsVector<T>) {
    value.clear();
    for (std::size_t i = 0, count = in.Count(); i < count; ++i) {
      typename T::value_type item{};
      ReadField(in.At(i), item);
      value.push_back(std::move(item));
    }
  } else if constexpr (detail::kIsAsset<T>) {
    using A = typename T::element_type;
    value = std::static_pointer_cast<A>(in.LoadAsset(KindOf<std::remove_const_t<A>>()));
  } else if constexpr (std::is_same_v<T, Ref<Node>>) {
    value = in.LinkedNode();
  } else if constexpr (detail::kIsLink<T>) {
    value = nullptr;
    for (Component* component : in.LinkedComponents())
      if (T found = dynamic_cast<decltype(value.get())>(component); found && !value) value = found;
  } else if constexpr (Described<T>) {
    ReadVisitor<T> visitor{in, value};
    T::Describe(visitor);
    in.ReportUnknown(visitor.known);
  } else {
    in.Read(value);
  }
}

// ---- which assets a file names, so that they can be loaded ahead

template <class T> void FindAssets(const FieldInput& in, std::vector<AssetReference>& references);

struct AssetReferenceVisitor {
  const FieldInput& in;
  std::vector<AssetReference>& references;
  template <class T, class B> void operator()(std::string_view name, T B::*) {
    if (const nlohmann::json* stored = in.Member(name)) FindAssets<T>(in.Of(*stored), references);
  }
};

template <class T> void FindAssets(const FieldInput& in, std::vector<AssetReference>& references) {
  if constexpr (detail::kIsVector<T>) {
    for (std::size_t i = 0, count = in.Count(); i < count; ++i)
      FindAssets<typename T::value_type>(in.At(i), references);
  } else if constexpr (detail::kIsAsset<T>) {
    in.AddReference(KindOf<std::remove_const_t<typename T::element_type>>(), references);
  } else if constexpr (Described<T>) {
    AssetReferenceVisitor visitor{in, references};
    T::Describe(visitor);
  }
}

// ---- copying

template <class T> void Relink(T& value, const NodeLinks& links);

template <class C> struct LinkVisitor {
  C& object;
  const NodeLinks& links;
  template <class T, class B> void operator()(std::string_view, T B::* member) { Relink(object.*member, links); }
};

template <class T> void Relink(T& value, const NodeLinks& links) {
  if constexpr (std::is_same_v<T, Ref<Node>>) {
    value = links.Of(value);
  } else if constexpr (detail::kIsLink<T>) {
    value = dynamic_cast<decltype(value.get())>(links.Of(value.get()));
  } else if constexpr (detail::kIsVector<T>) {
    using Item = typename T::value_type;
    if constexpr (detail::kIsLink<Item> || detail::kIsVector<Item> || Described<Item>)
      for (Item& item : value) Relink(item, links);
  } else if constexpr (Described<T>) {
    LinkVisitor<T> visitor{value, links};
    T::Describe(visitor);
  }
}

template <class C> struct CopyVisitor {
  const C& from;
  C& to;
  const NodeLinks& links;
  template <class T, class B> void operator()(std::string_view, T B::* member) {
    to.*member = from.*member;
    Relink(to.*member, links);
  }
};

// ---- data files

// Runs `read` on the content of a JSON file.
void ReadData(const AssetFile& file, const std::function<void(const FieldInput& in)>& read);

namespace detail {
template <class T> std::shared_ptr<Asset> LoadData(const AssetFile& file) {
  auto data = std::make_shared<T>();
  ReadData(file, [&](const FieldInput& in) { ReadField(in, *data); });
  return data;
}
template <class T> std::shared_ptr<Asset> EmptyData() { return std::make_shared<T>(); }
template <class T> inline constexpr AssetKind kDataKind{"data", {".data.json"}, &LoadData<T>, &EmptyData<T>};
}  // namespace detail

// An asset class that describes its fields is read from "….data.json"; others bring their own `kKind`.
template <class T> const AssetKind& KindOf() {
  if constexpr (std::is_same_v<T, Asset>)
    return kAnyAsset;
  else if constexpr (Described<T>)
    return detail::kDataKind<T>;
  else
    return T::kKind;
}

}  // namespace engine
