#pragma once

#include "garage/equipment/EquipCard.h"
#include "tables/rows_equip.h"

class AVehicle;

// A slot of the vehicle with its weapon, on the garage's screen. Slots that a higher rank unlocks are locked.
class RDEquipItem : public EquipCard {
public:
  using EquipCard::EquipCard;
  TFunctionCallback<RDEquipItem&> OnSelect;

  void LoadUI() override;
  void Init(const AVehicle& vehicle, const PROTO_VEHICLE::stEquip& equip);
  void SetHighlight(bool on) { Shown("SelectSprite", on); }
  void CelebrateUnlock(int rankBefore);  // if the slot was locked at that rank of the vehicle
  const StdEquipSlot* Slot() const { return mDatas; }

private:
  void OnHold(Ref<engine::Node>, bool held);

  const StdEquipSlot* mDatas = nullptr;
  int mRank = 0;  // rank of the weapon
  bool mLocked = false;
};
