#pragma once

#include "ui/LooseCell.h"
#include "ui/lists/CellList.h"

class AVehicle;
struct StdEquip;
struct StdEquipSlot;

// One slot for an advance part, and the mounted part.
class AdvencePartItem : public LooseCell<const StdEquipSlot*> {
public:
  using LooseCell<const StdEquipSlot*>::LooseCell;
  TFunctionCallback<const StdEquipSlot*> OnClickPart;

  void LoadUI() override;
  void Init(const AVehicle& vehicle, const StdEquipSlot* slot);

private:
  void OnHold(Ref<engine::Node>, bool held);

  const StdEquip* mKind = nullptr;  // of the mounted part; null: the slot is empty
  int mRank = 0;                    // of the part
  bool mPartIsLock = false;
};

// The slots of one vehicle, on the garage's page.
class AdvancePartSlots : public Cell<> {
public:
  using Cell<>::Cell;
  TFunctionCallback<const StdEquipSlot*> OnClickAdvencePart;

  void LoadUI() override;
  void Init(const AVehicle& vehicle);

private:
  CellList<AdvencePartItem> mAdPartList;
};
