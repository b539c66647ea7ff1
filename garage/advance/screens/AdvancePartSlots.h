#pragma once

#include "ui/LooseCell.h"
#include "ui/lists/CellList.h"

class AVehicle;
struct StdEquipSlot;

// One place for an advance part, with what is mounted there.
class AdvencePartItem : public LooseCell<const StdEquipSlot*> {
public:
  using LooseCell<const StdEquipSlot*>::LooseCell;
  TFunctionCallback<const StdEquipSlot*> OnClickPart;

  void LoadUI() override;
  void Init(const AVehicle& vehicle, const StdEquipSlot* slot);

private:
  bool mPartIsLock = false;
};

// The places of one vehicle, on the garage's page.
class AdvancePartSlots : public Cell<> {
public:
  using Cell<>::Cell;
  TFunctionCallback<const StdEquipSlot*> OnClickAdvencePart;

  void LoadUI() override;
  void Init(const AVehicle& vehicle);

private:
  CellList<AdvencePartItem> mAdPartList;
};
