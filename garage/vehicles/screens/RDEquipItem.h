#pragma once

#include "garage/equipment/EquipCard.h"
#include "tables/rows_equip.h"

#include <vector>

class AVehicle;

// A slot of the vehicle with its weapon, on the garage's screen. Slots that a higher rank unlocks are locked.
class RDEquipItem : public EquipCard {
public:
  using EquipCard::EquipCard;
  TFunctionCallback<RDEquipItem&> OnSelect;

  // The equipment in all slots, beginning with those that the lowest ranks unlock. Those of later ranks are included,
  // so that players see what is to come.
  static std::vector<PROTO_VEHICLE::stEquip> AllOf(const AVehicle& vehicle);

  void LoadUI() override;
  void Init(const AVehicle& vehicle, const PROTO_VEHICLE::stEquip& equip);
  void SetHighlight(bool on) { UpdateActive("SelectSprite", on); }
  bool CelebrateUnlock(int rankBefore);  // whether it was locked at that rank of the vehicle, and isn't now
  const StdEquipSlot* Slot() const { return mDatas; }

protected:
  void ExplainWhileHeld();
  int mRank = 0;  // rank of the weapon
  bool mLocked = false;

private:
  void OnHold(Ref<engine::Node>, bool held);

  const StdEquipSlot* mDatas = nullptr;
};
