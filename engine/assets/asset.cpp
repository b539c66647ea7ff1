/*
 * Gives assets their serial numbers and material properties their names, values and lookup.
 * AssetSerial counts atomically and PropertyId works under a lock, as both are used from several
 * threads. Properties stays sorted by id through Set, and Find, on which the typed getters rest,
 * needs that order for its binary search.
 */
#include "engine/assets/asset.h"

#include <algorithm>
#include <atomic>
#include <deque>
#include <mutex>
#include <unordered_map>

namespace engine {
namespace {

// Names are never removed, since constants throughout the program hold their ids. Loader threads add names as well.
struct PropertyNames {
  std::mutex lock;
  // A deque, because `ids` holds views into these strings. Adding at its end moves no element,
  // whereas a growing vector would move them and break the views of short names.
  std::deque<std::string> names;  // by id
  std::unordered_map<std::string_view, std::uint32_t> ids;
};
PropertyNames& AllNames() {
  // Created at the first call, so constants in other files can make ids before this file's own
  // statics would be ready.
  static PropertyNames all;
  return all;
}

}  // namespace

AssetSerial::AssetSerial() {
  static std::atomic<std::uint32_t> last = 0;  // atomic, since loader threads create assets too
  value_ = ++last;
}

PropertyId::PropertyId(std::string_view name) {
  PropertyNames& all = AllNames();
  std::scoped_lock hold(all.lock);
  const auto found = all.ids.find(name);
  if (found != all.ids.end()) {
    id_ = found->second;
    return;
  }
  // The id is the index that the name is about to get, so it must be taken before the name is
  // added.
  id_ = std::uint32_t(all.names.size());
  all.ids.emplace(all.names.emplace_back(name), id_);
}

std::string_view PropertyId::Name() const {
  // Reading needs the lock too, as another thread may be adding a name. The view stays valid
  // afterwards, since names are never removed.
  std::scoped_lock hold(AllNames().lock);
  return AllNames().names[id_];
}

void Properties::Set(PropertyId id, PropertyValue value) {
  const auto at = std::ranges::lower_bound(values_, id, {}, &std::pair<PropertyId, PropertyValue>::first);
  if (at != values_.end() && at->first == id)
    at->second = std::move(value);
  else
    values_.emplace(at, id, std::move(value));
}

const PropertyValue* Properties::Find(PropertyId id) const {
  const auto at = std::ranges::lower_bound(values_, id, {}, &std::pair<PropertyId, PropertyValue>::first);
  return at != values_.end() && at->first == id ? &at->second : nullptr;
}

float Properties::Float(PropertyId id, float fallback) const {
  const PropertyValue* value = Find(id);
  // A value of another type counts as missing: a Vec4 asked for as a number gives the fallback.
  const float* number = value ? std::get_if<float>(value) : nullptr;
  return number ? *number : fallback;
}

Vec4 Properties::Vector(PropertyId id, Vec4 fallback) const {
  const PropertyValue* value = Find(id);
  const Vec4* vector = value ? std::get_if<Vec4>(value) : nullptr;
  return vector ? *vector : fallback;
}

std::shared_ptr<const Texture> Properties::Picture(PropertyId id) const {
  const PropertyValue* value = Find(id);
  const auto* picture = value ? std::get_if<std::shared_ptr<const Texture>>(value) : nullptr;
  return picture ? *picture : nullptr;
}

void Mesh::Finish() {
  bounds = {};
  for (const Vertex& vertex : vertices) bounds.Add(vertex.position);
  // Parts that exist are left as they are, so a second call after adding indices doesn't widen the
  // part made by the first.
  if (parts.empty()) parts.push_back({0, std::uint32_t(indices.size()), {}});
}

std::shared_ptr<Material> Material::Copy() const {
  // The copy gets a serial of its own, while its textures are shared with the original.
  auto copy = std::make_shared<Material>(*this);
  copy->name += " (Instance)";
  return copy;
}

}  // namespace engine
