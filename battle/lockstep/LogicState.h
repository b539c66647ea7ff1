#pragma once

#include "engine/math/types.h"

#include <concepts>
#include <cstdint>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

// The state of a battle's logic at one game frame, as named values with all their bits. Two runs of the same actions
// must give the same state on every machine; if not, this finds the first difference.
//
//   void MoveAndRotLogic::DescribeState(LogicState& state) const {
//     state("CalcRot", m_iCalcRot);
//     state("CheckDestPos", m_vCheckDestPos);
//   }
class LogicState {
public:
  // The values that follow belong to this owner.
  void Begin(std::string_view kind, int guid);

  template <class T>
  requires std::integral<T> || std::is_enum_v<T>
  void operator()(std::string_view name, T value) {
    Add(name, std::uint64_t(value));
  }
  void operator()(std::string_view name, float value);
  void operator()(std::string_view name, engine::Vec3 value);
  void operator()(std::string_view name, engine::Quat value);

  std::uint64_t Hash() const { return hash_; }

  struct Value {
    std::string name;  // "RaziVehicle 10001 CheckDestPos.x"
    std::uint64_t bits;
    bool isFloat;
    friend bool operator==(const Value&, const Value&) = default;
  };
  bool keepValues = false;  // otherwise only the hash is made
  std::vector<Value> values;

private:
  void Add(std::string_view name, std::uint64_t bits, bool isFloat = false);
  std::string owner_, name_;  // of the last value
  int repeated_ = 0;          // how often that name came before: the elements of a list may share one
  std::uint64_t hash_ = 0xcbf29ce484222325;
};

// "RaziVehicle 10001 CheckDestPos.x: 12.5 and 12.500001"; empty when both are equal.
std::string FirstDifference(const std::vector<LogicState::Value>& a, const std::vector<LogicState::Value>& b);
