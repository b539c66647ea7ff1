#pragma once

#include "battle/nodegraph/Fields.h"
#include "battle/nodegraph/OpBase.h"

#include <concepts>
#include <span>

// What is known of a class of graph objects. Its address is the class's identity. Ports are those of its `kPorts`; an
// operation without one has "In" and "Out".
struct OpClass {
  std::string_view name;
  const Ports* ports;  // null for variables: nothing leads to them
  std::unique_ptr<OPObject> (*create)();
  std::unique_ptr<OPObject> (*copy)(const OPObject& from);
  std::vector<graph::Field> (*fields)();
  void (*read)(OPObject& object, const std::vector<ValueSession>& values);
  std::string (*write)(const OPObject& object);
};

namespace detail {
inline constexpr Ports kCommonPorts{};
template <class T> constexpr const Ports* PortsOf() {
  if constexpr (!std::derived_from<T, OpBase>)
    return nullptr;
  else if constexpr (requires { T::kPorts; })
    return &T::kPorts;
  else
    return &kCommonPorts;
}
template <class T> constexpr OpClass DescribeOp();
}  // namespace detail

template <std::derived_from<OPObject> T> inline constexpr OpClass kOpClass = detail::DescribeOp<T>();

template <class T> constexpr OpClass detail::DescribeOp() {
  return {.name = kClassName<T>,
          .ports = PortsOf<T>(),
          .create = []() -> std::unique_ptr<OPObject> {
            auto made = std::make_unique<T>();
            made->Class = &kOpClass<T>;
            return made;
          },
          .copy = [](const OPObject& from) -> std::unique_ptr<OPObject> {
            return std::make_unique<T>(static_cast<const T&>(from));
          },
          .fields = &graph::FieldsOf<T>,
          .read = [](OPObject& object,
                     const std::vector<ValueSession>& values) { graph::ReadFields(static_cast<T&>(object), values); },
          .write = [](const OPObject& object) { return graph::WriteFields(static_cast<const T&>(object)); }};
}

// Graph files refer to classes by name. Each subject registers its own in a file that ends with "Nodes.cpp" and has one
// function, named like the file:
//
//   // battle/ai/DrivingNodes.cpp
//   void DrivingNodes(OpClasses& classes) { classes.Add<AIMove, AIMoveStop, AIGetPos>(); }
struct OpClasses {
  OpClasses();
  template <class... T> void Add() { (all.push_back(&kOpClass<T>), ...); }
  std::vector<const OpClass*> all;
};

using OpClassRows = void(OpClasses&);
std::span<OpClassRows* const> AllGraphNodes();  // gathered by the build

const OpClass* FindOpClass(std::string_view name);  // null when there is none
