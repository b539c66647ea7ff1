#pragma once

#include "state/garage/paint/PaintUIHelper.h"
#include "state/garage/vehicles/VehicleDatas.h"
#include "ui/Screen.h"
#include "ui/lists/CellList.h"

class NewDVehicleTypeSelectUILogic;
class PaintItemUI;
class PaintNewGoodsUI;
class PaintPropertyInfoUI;
class TitleUILogic;
class VehicleSelectionUILogic;

// The paint shop: the player chooses a vehicle's paints, one of each type, and sees them immediately on the vehicle in
// the hall. They can go on to their other vehicles here; afterwards the selected one is back in the hall.
class PaintMainNewUILogic : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void HideUI() override;
  void ReloadDatas() override;

private:
  class PaintNewTabItem;
  class BuyModeItem;
  void EverySecond() override;
  void Close();  // closes the frontmost part: the free view, the list of vehicles, or the screen
  void OnView(bool view);
  void ShowBottom();  // unless the player only wants to see the vehicle
  void AnnounceNewGoods();
  void ShowVehicles(bool shown);  // shows the list of vehicles instead of the paints
  void OnVehicleSelectChangeVehicle(VehicleDatas::Vehicle vehicle);

  void OnClickTabItem(EPaintType kind);
  void OnClickPaintIteam(const StdPaint* paint);
  void JumpTo(const StdPaint* paint);  // selects the paint, and the tab that contains it
  void OnClickUninstallButton();       // applies or removes the selected paint
  void Wear(const StdPaint& paint, bool on);
  void OnClickBuyButton(std::uint32_t mode);
  void OnSelectOnOffBtn();  // whether weapons show their own paints, or the vehicle shows its theme
  void OnReceivePaintUpdateCallback();

  const StdPaint* Chosen() { return mCurSelectedPaint[mCurType]; }
  const StdPaint* Worn(EPaintType kind) const;
  bool NeverPainted() const;  // the player has never applied a paint, and EPaintType::Paint is selected
  const StdPaint* FirstChoice(const std::vector<const StdPaint*>& list) const;
  void RefreshPaintUIData();
  std::string SwitchName() const;  // of the switch for themes, or for paints of weapons
  std::string TipOf(const StdPaint& paint) const;
  bool ShowBuyModes(const StdPaint* paint);  // returns whether the paint can be bought
  void TryChosenOn();

  VehicleDatas::Vehicle mVehicle;
  std::uint32_t mBought = 0;  // the requested paint
  std::int64_t mMinute = 0;   // minute of the last update of the cells
  EPaintType mCurType = EPaintType::Paint;
  std::map<EPaintType, const StdPaint*> mCurSelectedPaint;  // null: none
  std::vector<const StdPaint*> mListPaints;                 // of mCurType, as they are shown
  CellList<PaintNewTabItem> mTabItems;
  CellList<PaintItemUI> mPaintItems;
  CellList<BuyModeItem> mBuyModes;
  std::shared_ptr<PaintPropertyInfoUI> mPropertyInfoUI;
  Ref<TitleUILogic> mTitle;
  Ref<PaintNewGoodsUI> mNewGoods;
  Ref<VehicleSelectionUILogic> mVehicles;
  Ref<NewDVehicleTypeSelectUILogic> mVehicleTypes;
};
