#pragma once

#include "core/state/LoginDatas.h"
#include "core/state/RunDatas.h"
#include "garage/attributes/AttributeData.h"
#include "rules/garage/AdvanceParts.h"

#include <string_view>
#include <vector>

// The player's advance parts, mounted or in his storage, as the server has them. Only its messages change them
// (AdvancePartMessages.cpp).
struct AdvencePartManager : LoginDatas<AdvencePartManager> {
  using AdPart = AdvanceParts::Part;

  std::vector<AdPart> mAdPartList;  // in the order of their arrival

  const AdPart* GetAdPart(std::string_view id) const;
  const AdPart* GetEquipDataByEquipSlotId(std::uint32_t slot) const;  // what is mounted there
  std::vector<AdPart> GetAdPartList(
      const StdEquipSlot& slot) const;  // what lies in his storage and fits there; the best first
  bool GetCurAdPartEquipedIsChanged(const StdEquipSlot& slot) const;  // a better one lies there
  static bool IsCanRankUp(const AdPart& part);                        // and he can pay it

  void AddEquip(const AdPart& part);  // one that he has already stays as it is; what the game doesn't know is left out
  void UpdateEquip(const AdPart& part);  // never adds one
  void DelEquip(std::string_view id);
};

// For screens that show them.
struct AdvencePartEvents : RunDatas<AdvencePartEvents> {
  VoidFunctionCallback OnReceiveUpdateAdvencePartEquip;  // also when one comes or goes
  TFunctionCallback<const PROTO_VEHICLE::TSM_ADVENCEPART_REFINE_LIST&> OnReceiveAdvencePartRefineList;
};

// Its attributes with the places that open later, for garage/attributes/.
std::vector<AttributeData> AttributesOf(const AdvanceParts::Part& part, std::optional<AdvanceParts::Work> locks = {});
// With what he lacks of the materials in gold.
std::optional<Items> WorkPrice(const AdvanceParts::Part& part, AdvanceParts::Work work, int times = 1);
