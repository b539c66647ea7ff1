#pragma once

#include "tables/rows_vehicle.h"

#include <array>
#include <cstdint>
#include <span>
#include <string>
#include <vector>

// One property of a vehicle or of an upgrade, as players read it. StdPropShow defines the format.
class PropShowProperty {
public:
  PropShowProperty(const StdPropShow& row, float value) : row_(&row) { SetPropValue(value); }

  float PropValue() const { return value_; }
  // Rounds to the decimals of the row: down, unless the value is almost at the next step.
  void SetPropValue(float value);

  std::string PropName() const;
  std::string ShowUnit() const;           // "%" for percentages
  std::string AttrValueUI() const;        // "5"
  std::string ValueUI() const;            // "+5"
  std::string AttrFormatValueUI() const;  // "+5%" for percentages, else the same as ValueUI
  const StdPropShow& Row() const { return *row_; }

private:
  const StdPropShow* row_;
  float value_ = 0;
};

namespace VehiclePropertyManager {

// The visible properties that a row adds. Properties without a factor in the conversion row are skipped. Any row may be
// null.
std::vector<PropShowProperty> GetPropertys(const StdFightProp* props, const StdFightConvert* convert);
// The same for groups of four numbers: property, basic, percent, added.
std::vector<PropShowProperty> GetPropertys(std::span<const std::int32_t> props, const StdFightConvert* convert);

// Adds the properties of `more` to `total`.
void MergeProperty(const std::vector<PropShowProperty>& more, std::vector<PropShowProperty>& total);

}  // namespace VehiclePropertyManager
