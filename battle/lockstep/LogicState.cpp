/*
 * Turns a stream of named values into one 64-bit hash and, with keepValues, into a list that can
 * be compared value by value. The overloads split vectors and floats into single numbers, which
 * all pass through Add in order of arrival. FirstDifference then walks two such lists side by
 * side.
 */
#include "battle/lockstep/LogicState.h"

#include <algorithm>
#include <bit>
#include "base/Number.h"

void LogicState::Begin(std::string_view kind, int guid) {
  Add("guid", std::uint64_t(guid));
  // The prefix is built only here, so keepValues must be set before Begin, or the names lack their
  // owner.
  if (keepValues) owner_ = std::string(kind) + " " + std::to_string(guid) + " ";
}

void LogicState::operator()(std::string_view name, float value) {
  // Compares bits, not numbers: 0.0 and -0.0 count as different.
  Add(name, std::bit_cast<std::uint32_t>(value), true);
}

void LogicState::operator()(std::string_view name, engine::Vec3 value) {
  const std::string part = keepValues ? std::string(name) : std::string();
  (*this)(part + ".x", value.x);
  (*this)(part + ".y", value.y);
  (*this)(part + ".z", value.z);
}

void LogicState::operator()(std::string_view name, engine::Quat value) {
  (*this)(name, engine::Vec3{value.x, value.y, value.z});
  (*this)(keepValues ? std::string(name) + ".w" : std::string(), value.w);
}

void LogicState::Add(std::string_view name, std::uint64_t bits, bool isFloat) {
  // FNV-1a over whole words, with the high bits folded in.
  hash_ = (hash_ ^ bits) * 0x100000001b3;
  hash_ ^= hash_ >> 32;
  if (!keepValues) return;
  // Counts only equal names in direct succession: three times "Speed" gives "Speed", "Speed[1]"
  // and "Speed[2]".
  repeated_ = name == name_ ? repeated_ + 1 : 0;
  name_ = name;
  values.push_back({owner_ + name_ + (repeated_ ? "[" + std::to_string(repeated_) + "]" : ""), bits, isFloat});
}

namespace {

std::string Text(const LogicState::Value& value) {
  return value.isFloat ? WriteNumber(std::bit_cast<float>(std::uint32_t(value.bits)))
                       : WriteNumber(std::int64_t(value.bits));
}

}  // namespace

std::string FirstDifference(const std::vector<LogicState::Value>& a, const std::vector<LogicState::Value>& b) {
  const auto [x, y] = std::ranges::mismatch(a, b);
  if (x == a.end() && y == b.end()) return {};
  // With unequal names the lists no longer line up, so their values aren't compared.
  if (x == a.end() || y == b.end() || x->name != y->name) return "only one has " + (x != a.end() ? x->name : y->name);
  return x->name + ": " + Text(*x) + " and " + Text(*y);
}
