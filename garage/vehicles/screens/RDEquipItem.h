#pragma once

#include "garage/equipment/EquipCard.h"
#include "tables/rows_equip.h"

class AVehicle;

// A weapon of the vehicle with its place, on the garage's screen; places that a higher rank opens are locked.
class RDEquipItem : public EquipCard {
public:
  using EquipCard::EquipCard;
  TFunctionCallback<RDEquipItem&> OnSelect;

  void LoadUI() override;
  void Init(const AVehicle& vehicle, const PROTO_VEHICLE::stEquip& equip);
  void SetHighlight(bool on) { Shown("SelectSprite", on); }
  const StdEquipSlot* Slot() const { return mDatas; }

private:
  const StdEquipSlot* mDatas = nullptr;
  bool mLocked = false;
};
