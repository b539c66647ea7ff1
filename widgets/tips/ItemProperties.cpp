/*
 * Writes what an item gives to a vehicle as lines of text, for equipment, crew members, paints and
 * titles. DescribeProperties picks the table by what the item turns into, and DescribeRow looks up
 * the row and calls the Describe overload for its type. These collect the properties, merge those
 * from several sources, and format them line by line. A missing row or an empty list gives no text
 * instead of an error.
 */
#include "widgets/tips/ItemProperties.h"

#include "base/Format.h"
#include "resources/looks/Ink.h"
#include "resources/looks/Vehicles.h"
#include "rules/economy/ItemKind.h"
#include "state/garage/properties/PropShowProperty.h"
#include "tables/enums.h"
#include "tables/ids.h"
#include "tables/rows_crew.h"
#include "tables/rows_equip.h"
#include "tables/rows_paint.h"
#include "tables/rows_ranking.h"
#include "tables/rows_social.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"
#include "ui/language/AppendAnd.h"
#include "ui/language/StringMessageLoc.h"

#include <array>
#include <cstdint>

using namespace VehiclePropertyManager;

namespace {

// Each property has a line of its own.
void AppendLine(std::string& list, const std::string& line) { list += (list.empty() ? "" : "\n") + line; }
// Adds the unit: "5 m/s", which never wraps, but "5%".
std::string WithUnit(const std::string& value, const PropShowProperty& property) {
  const std::string unit = property.ShowUnit();
  return value + (unit.empty() || unit == "%" ? "" : "\u00A0") + unit;
}
void AppendValues(std::string& list, const std::vector<PropShowProperty>& properties) {
  for (const auto& one : properties)
    AppendLine(list, Format(L("ID_Tip_Value"), one.PropName(), WithUnit(one.AttrValueUI(), one)));
}
void AppendBonuses(std::string& list, const std::vector<PropShowProperty>& properties) {
  for (const auto& one : properties)
    AppendLine(list, Format(L("ID_Tip_Bonus"), one.PropName(), WithUnit(one.ValueUI(), one)));
}

// The bonuses that all ranks unlock together.
std::vector<PropShowProperty> UnlockedBonuses(const StdEquip& equip) {
  // MergeProperty adds the ranks up: if two ranks each give 2 of the same property, the list has
  // one line with 4. Ranks without a row are skipped.
  std::vector<PropShowProperty> all;
  for (int rank = 1; rank <= equip.rank_max; ++rank)
    if (const auto* one = GetMetaData<StdUnlockFightprop>(EquipRankBonus(equip, rank)))
      MergeProperty(GetPropertys(std::array{one->propid1, one->param11, one->param12, one->param13},
                                 GetMetaData<StdFightConvert>(equip.rank_unlockfightconvertid1)),
                    all);
  return all;
}

// An empty list stays empty, so callers can still test for it.
std::string Coloured(const std::string& list) { return list.empty() ? list : UICommonUtil::Inked(list, "accent"); }

// The heading appears only if there are lines below it.
std::string AtHighestLevel(const std::string& list) {
  return list.empty() ? list : Coloured(L("ID_MaxLevel") + "\n" + list);
}

std::string Describe(const StdEquip& equip) {
  // The highest level depends on the rank, with a column for each: a rank_max of 5 reads
  // "max_level5".
  const int level = equip.GetIntProperty("max_level" + std::to_string(equip.rank_max));
  auto properties = GetPropertys(GetMetaData<StdFightProp>(EquipProps(equip, equip.rank_max, level)),
                                 GetMetaData<StdFightConvert>(equip.fightconvertid));
  // Keeps what is marked to be shown for equipment and fits its type. A WeaponType of 0 fits all;
  // with 2, the property is dropped for equipment of type 3. The bonuses of the ranks are added
  // later and don't pass this filter.
  std::erase_if(properties, [&equip](const PropShowProperty& one) {
    const StdPropShow& row = one.Row();
    return !(row.ShowType & int(PropertyShowInUI::SHOW_EQUIP)) || (row.WeaponType && row.WeaponType != equip.Type);
  });
  std::string list;
  AppendValues(list, properties);
  AppendBonuses(list, UnlockedBonuses(equip));
  // Added after the colouring, so the restriction isn't in the accent colour.
  const std::string only = OnlyFor(equip);
  return AtHighestLevel(list) + (only.empty() ? "" : "\n" + only);
}

// The row of the highest stage contains the bonuses of all stages.
std::string Describe(const StdMember& member) {
  // Level and stage have separate rows, each with its own conversion. They are merged because both
  // may raise the same property, which should have one line.
  auto properties = GetPropertys(GetMetaData<StdFightProp>(MemberLevelProps(member, member.max_level)),
                                 GetMetaData<StdFightConvert>(member.member_fightconvertid));
  MergeProperty(GetPropertys(GetMetaData<StdFightProp>(MemberStageProps(member, member.max_stage)),
                             GetMetaData<StdFightConvert>(member.member_rank_attributeconversion)),
                properties);
  std::string list;
  AppendBonuses(list, properties);  // as the crew's cards have them
  return AtHighestLevel(list);
}

// Serves row types with both fightpropid and fightconvertid. The overloads above are preferred for
// their own types. These rows have no levels here, so the heading is left out.
template <class Row> std::string Describe(const Row& row) {  // paints and titles
  std::string list;
  AppendBonuses(
      list, GetPropertys(GetMetaData<StdFightProp>(row.fightpropid), GetMetaData<StdFightConvert>(row.fightconvertid)));
  return Coloured(list);
}

template <class Row> std::string DescribeRow(std::int64_t id) {
  const Row* row = GetMetaData<Row>(id);
  return row ? Describe(*row) : std::string();
}

}  // namespace

// Named vehicles take precedence over the class: with at least one of them, VehicleType1 isn't
// mentioned. The result is empty if the equipment has neither.
std::string OnlyFor(const StdEquip& equip) {
  std::string vehicles;
  // The columns are extra_vehicleid_1 to extra_vehicleid_5. Those that lead to no vehicle are
  // skipped, so gaps between them do no harm.
  for (int i = 1; i <= 5; ++i)
    if (const auto* vehicle = GetMetaData<StdVehicle>(equip.GetIntProperty("extra_vehicleid_" + std::to_string(i))))
      AppendAnd(vehicles, L(vehicle->name));
  if (!vehicles.empty()) return Format(L("ID_OnlyFor"), vehicles);
  return equip.VehicleType1 ? Format(L("ID_OnlyForClass"), UICommonUtil::GetVehicleTypeName(equip.VehicleType1)) : "";
}

// item_to_param2 is the row's id in the table that belongs to the type, so the type must be tested
// before the lookup. Other items have no such text.
std::string DescribeProperties(const StdItem& item) {
  using namespace PROTO_ITEMPACK;
  if (TurnsInto(&item, ItemType_Equip)) return DescribeRow<StdEquip>(item.item_to_param2);
  if (TurnsInto(&item, ItemType_Member)) return DescribeRow<StdMember>(item.item_to_param2);
  if (TurnsInto(&item, ItemType_Painting)) return DescribeRow<StdPaint>(item.item_to_param2);
  if (TurnsInto(&item, ItemType_Title)) return DescribeRow<StdTitle>(item.item_to_param2);
  return {};
}
