/*
 * Shows which attributes an advance part can roll, with the ranges of its highest rank beside
 * those of its present rank; without a known part it fills in nothing.
 */
#include "garage/advance/screens/VehicleAdPartAttributeViewUILogic.h"

#include "rules/garage/AdvanceParts.h"
#include "tables/rows_equip.h"
#include "tables/rows_vehicle.h"

void VehicleAdPartAttributeViewUILogic::ShowUI(const Param& param) {
  AttributeView::ShowUI(param);
  const auto part = param.As<AdvanceParts::Part>();
  const auto* row = part ? GetMetaData<StdEquip>(part->AdvencePartStdID) : nullptr;
  if (!row) return;
  const auto at = [row](int rank) { return LibraryOf<StdFightAdvenceAttribute>(AdvanceParts::LibraryAt(*row, rank)); };
  ShowKinds(at(row->rank_max), at(int(part->Rank)));
}
