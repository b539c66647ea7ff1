#pragma once

#include "state/garage/items/ItemData.h"
#include "ui/Screen.h"
#include "widgets/count/CountControler.h"
#include "widgets/items/StorageItemUI.h"

bool IsUsedUp(const ItemData& item);  // it came from the bag, which doesn't have it any more

// The description of an item from the bag, and buttons to use or sell a number of it. It is a window or, inside
// another screen, a panel; its layout has an `ItemDialog`. Derived classes define the two buttons.
class ItemDialogUILogic : public Dialog<ItemData> {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void ReloadDatas() override;
  bool IsOutdated() const override { return mData && IsUsedUp(*mData); }

protected:
  void OnNewData() override;
  virtual void OnClickFunctionButton() { Leave(); }  // uses the selected count
  virtual void OnClickFOneKeyButton();               // uses all of them
  virtual void OnUpdateBuyCountCallback(std::uint32_t) {}
  virtual std::string Description() const;
  virtual std::uint32_t Most() const { return mData->mItem.Num; }  // that the player can pick

  const StdItem& Row() const { return *mData->mItemData; }
  std::uint32_t Picked() const { return mCountControler.GetItemCount(); }
  void KeepCount() { mCountControler.ReloadDatas(Most(), Picked()); }  // after a change of what can be picked
  // Closes the window, or the one that contains the panel, and returns the item; null if it is closed already.
  std::shared_ptr<ItemData> Leave();

private:
  void OnBag();
  void OnClickGotoButton();

  std::shared_ptr<StorageItemUI> mItem;
  CountControler mCountControler;
};
