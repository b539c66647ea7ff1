#pragma once

#include "base/Enum.h"
#include "base/Format.h"

#include <map>
#include <memory>
#include <stdexcept>
#include <string_view>

// Which class serves which kind: kinds are numbers that the tables hold.
template <class Kind, class Base> class KindRegistry {
public:
  explicit constexpr KindRegistry(std::string_view name) : name_(name) {}

  template <std::derived_from<Base> T> void Add(Kind kind) {
    const bool added = make_.emplace(kind, [] { return std::shared_ptr<Base>(std::make_shared<T>()); }).second;
    if (!added) throw std::logic_error(Format("{0} Type : {1} Has Registed!!!", name_, Num(kind)));
  }
  std::shared_ptr<Base> Make(Kind kind) const {  // null for an unknown kind
    const auto found = make_.find(kind);
    return found == make_.end() ? nullptr : found->second();
  }

private:
  std::string_view name_;
  std::map<Kind, std::shared_ptr<Base> (*)()> make_;
};
