#pragma once

#include "state/garage/equipment/storage/StoredEquip.h"
#include "ui/LooseCell.h"
#include "ui/lists/CellList.h"

// A weapon or an advance part from the storage: a `StorageEquip` in the layout. Its page stores the selection.
class EquipItem : public LooseCell<> {
public:
  using LooseCell<>::LooseCell;
  using Clicked = Callback<void(const StoredEquip&)>;

  void LoadUI() override;
  void Init(const StoredEquip& equip);
  void SetItemClickCallBack(Clicked click) { onDelegateClickItem_ = std::move(click); }
  Callback<bool(const StoredEquip&)> IsSelect;  // empty: the page has no selection

private:
  class Mark : public LooseCell<> {  // one per skill, and one in the attribute's colour per forged attribute
  public:
    using LooseCell<>::LooseCell;
    void Show(const engine::Color& colour);
  };
  CellList<Mark> marks_;
  Clicked onDelegateClickItem_;
  std::optional<StoredEquip> data_;
};
