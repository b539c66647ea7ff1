#pragma once

#include "core/state/LoginDatas.h"
#include "core/state/RunDatas.h"
#include "rules/garage/AdvanceParts.h"
#include "state/garage/attributes/AttributeData.h"

#include <string_view>
#include <vector>

// The player's advance parts, mounted or in the storage, as the server has them. Only its messages change them
// (AdvancePartMessages.cpp).
struct AdvencePartManager : LoginDatas<AdvencePartManager> {
  using AdPart = AdvanceParts::Part;

  std::vector<AdPart> mAdPartList;                      // in the order of their arrival
  PROTO_VEHICLE::TSM_ADVENCEPART_REFINE_LIST mRefined;  // the last ten refinings, until the player has chosen one

  const AdPart* GetAdPart(std::string_view id) const;
  const AdPart* GetEquipDataByEquipSlotId(std::uint32_t slot) const;  // the part mounted in this slot, or null
  // Parts in the storage that fit this slot, best first.
  std::vector<AdPart> GetAdPartList(const StdEquipSlot& slot) const;

  // Both expect a slot that is unlocked at this vehicle rank (state/garage/vehicles/Improvement.h).
  bool CanRaise(const StdEquipSlot& slot, int vehicleRank) const;   // the next rank is affordable
  bool HasBetter(const StdEquipSlot& slot, int vehicleRank) const;  // in the storage; any part beats an empty slot

  // Name of the part for which one of the last ten refinings can still be chosen; empty: there is none.
  std::string Refined() const;

  void AddEquip(const AdPart& part);     // existing parts stay unchanged; unknown ones are ignored
  void UpdateEquip(const AdPart& part);  // never adds a part
  void DelEquip(std::string_view id);
  void ReceiveRefined(const PROTO_VEHICLE::TSM_ADVENCEPART_REFINE_LIST& rolled);
};

// For screens that show advance parts.
struct AdvencePartEvents : RunDatas<AdvencePartEvents> {
  VoidFunctionCallback OnReceiveUpdateAdvencePartEquip;  // also when a part is added or removed
  VoidFunctionCallback OnReceiveAdvencePartRefineList;
};

// The part's attributes, including slots that a later rank unlocks, for widgets/attributes/. `rises`: with their values
// after the next rank, for screens that can upgrade the part.
std::vector<AttributeData> AttributesOf(const AdvanceParts::Part& part, std::optional<AdvanceParts::Work> locks = {},
                                        bool rises = false);
// The price; missing materials are replaced with gold. Empty: it is free.
Items WorkPrice(const AdvanceParts::Part& part, AdvanceParts::Work work, int times = 1);
