#pragma once

#include "core/state/RunDatas.h"

#include <algorithm>
#include <deque>
#include <memory>
#include <type_traits>
#include <typeindex>
#include <unordered_map>

// Keeps objects for reuse, by their exact class.
// Nothing in the game uses this.
namespace GameUtil {

inline constexpr std::size_t MAX_POOL_ELEMENT_COUNT = 50;  // of one class

struct ObjectPools : RunDatas<ObjectPools> {
  std::unordered_map<std::type_index, std::deque<std::shared_ptr<void>>> pools;
};

// The object that was returned first, unchanged: the caller resets it. A new one if all are in use.
template <class T> std::shared_ptr<T> GetValidPoolObject() {
  auto& pool = ObjectPools::Ins().pools[typeid(T)];
  while (!pool.empty()) {
    const std::shared_ptr<void> oldest = std::move(pool.front());
    pool.pop_front();
    if (oldest.use_count() == 1) return std::static_pointer_cast<T>(oldest);
  }
  return std::make_shared<T>();
}

template <class T> void RecyclePoolObject(const std::shared_ptr<T>& object) {
  if (!object) return;
  void* whole = object.get();
  if constexpr (std::is_polymorphic_v<T>) whole = dynamic_cast<void*>(object.get());
  auto& pool = ObjectPools::Ins().pools[typeid(*object)];
  if (pool.size() < MAX_POOL_ELEMENT_COUNT && std::ranges::find(pool, whole, &std::shared_ptr<void>::get) == pool.end())
    pool.emplace_back(object, whole);
}

inline void ClearObjectPool() { ObjectPools::Ins().pools.clear(); }

}  // namespace GameUtil
