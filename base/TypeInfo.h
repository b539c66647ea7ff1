#pragma once

#include "base/Shared.h"

#include <concepts>
#include <map>
#include <memory>
#include <string_view>
#include <type_traits>

// A class that data files call by name. Its address is the class's identity.
//
//   struct WaitNode : ActionNode {
//     static constexpr std::string_view kName = "WaitNode";
//     using Base = ActionNode;   // or nothing, when its base is no such class
//   };
struct TypeInfo {
  std::string_view name;
  const TypeInfo* base = nullptr;
  std::shared_ptr<Shared> (*create)() = nullptr;  // null when there can't be one

  bool IsSubClassOf(const TypeInfo& parent) const {  // also of itself
    return this == &parent || (base && base->IsSubClassOf(parent));
  }
};

namespace detail {
template <class T> constexpr TypeInfo DescribeType();
}
template <class T> inline constexpr TypeInfo kTypeInfo = detail::DescribeType<T>();
template <class T> constexpr const TypeInfo& TypeOf() { return kTypeInfo<T>; }

template <class T> constexpr TypeInfo detail::DescribeType() {
  TypeInfo type{.name = T::kName};
  if constexpr (requires { typename T::Base; })
    if constexpr (!std::same_as<typename T::Base, T>) type.base = &kTypeInfo<typename T::Base>;
  if constexpr (std::is_default_constructible_v<T>)
    type.create = [] { return std::shared_ptr<Shared>(std::make_shared<T>()); };
  return type;
}

// The classes of one subject, by name. Its register function adds them.
class Types {
public:
  template <std::derived_from<Shared> T> void Add() { byName_[T::kName] = &kTypeInfo<T>; }
  const TypeInfo* Find(std::string_view name) const {
    const auto found = byName_.find(name);
    return found == byName_.end() ? nullptr : found->second;
  }

private:
  std::map<std::string_view, const TypeInfo*> byName_;
};
