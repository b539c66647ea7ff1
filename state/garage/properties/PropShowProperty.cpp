/*
 * Turns raw table numbers into the values and texts that players read. GetPropertys converts
 * groups of numbers, and each PropShowProperty rounds its value as it is set, so the texts, the
 * test for zero and MergeProperty work on the rounded value.
 */
#include "state/garage/properties/PropShowProperty.h"

#include "base/Format.h"
#include "core/util/Text.h"
#include "rules/growth/PropertyFactor.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>
#include <cmath>

void PropShowProperty::SetPropValue(float value) {
  const float scale = row_->Decimal == 0 ? 1.f : row_->Decimal == 2 ? 100.f : 10.f;
  // With no decimals, 5.85 becomes 5.45 and then 5, while 5.95 becomes 5.55 and then 6. The offset
  // takes the sign of the value, so -5.85 gives -5.
  const float kept = value - std::copysign(0.4f / scale, value);
  value_ = value > 0 || value < 0 ? float(std::nearbyint(double(kept) * scale) / scale) + 0.0f : 0;  // no "-0"
}

std::string PropShowProperty::PropName() const { return LParsed(row_->MiniName); }
std::string PropShowProperty::ShowUnit() const { return row_->AttrFormat == 1 ? "%" : LParsed(row_->Display); }
std::string PropShowProperty::AttrValueUI() const { return GameUtil::Localized(value_); }
std::string PropShowProperty::AttrFormatValueUI() const { return ValueUI() + (row_->AttrFormat == 1 ? "%" : ""); }
std::string PropShowProperty::ValueUI() const { return (value_ > 0 ? "+" : "") + AttrValueUI(); }

namespace {

auto FindProperty(std::vector<PropShowProperty>& all, std::int32_t id) {
  return std::ranges::find(all, id, [](const PropShowProperty& one) { return one.Row().Id; });
}

}  // namespace

std::vector<PropShowProperty> VehiclePropertyManager::GetPropertys(std::span<const std::int32_t> props,
                                                                   const StdFightConvert* convert) {
  std::vector<PropShowProperty> shown;
  // Without a conversion row the result is empty. A last group of fewer than four numbers is
  // ignored.
  for (; convert && props.size() >= 4; props = props.subspan(4)) {
    const auto* row = props[0] ? GetMetaData<StdPropShow>(props[0]) : nullptr;
    // The first group of a property wins. A later one counts only if the earlier ones came to 0
    // and so weren't added.
    if (!row || row->ShowType == 0 || FindProperty(shown, row->Id) != shown.end()) continue;
    // Basic 10, percent 2 and added 5 give 5 + 10 * 3 = 35. The product is taken in 64 bits, since
    // two large numbers could overflow 32.
    const std::int64_t sum = props[3] + std::int64_t(props[1]) * (props[2] + 1);
    const PropShowProperty property(*row, PropertyFactor(row->Id, *convert) * float(sum) * row->Conversion);
    if (property.PropValue() != 0) shown.push_back(property);
  }
  return shown;
}
std::vector<PropShowProperty> VehiclePropertyManager::GetPropertys(const StdFightProp* props,
                                                                   const StdFightConvert* convert) {
  return props ? GetPropertys(props->propList, convert) : std::vector<PropShowProperty>();
}

void VehiclePropertyManager::MergeProperty(const std::vector<PropShowProperty>& more,
                                           std::vector<PropShowProperty>& total) {
  // The sum is rounded again, which also removes float noise. Values that cancel out stay in the
  // list with 0.
  for (const PropShowProperty& one : more)
    if (const auto same = FindProperty(total, one.Row().Id); same != total.end())
      same->SetPropValue(same->PropValue() + one.PropValue());
    else
      total.push_back(one);
}
