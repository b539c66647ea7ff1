#pragma once

#include "protocol/PROTO_VEHICLE.h"
#include "rules/garage/AdvanceParts.h"

#include <string>
#include <variant>
#include <vector>

struct StdEquip;

// A weapon or an advance part in the player's storage.
struct StoredEquip {
  std::variant<PROTO_VEHICLE::stEquip, AdvanceParts::Part> record;

  static std::vector<StoredEquip> All();  // best first

  const std::string& Id() const;
  const StdEquip& Row() const;
  int Rank() const;
  int Level() const;  // 1 for advance parts
  std::optional<Items> Returns(int plan) const;
};
