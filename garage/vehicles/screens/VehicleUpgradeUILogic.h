#pragma once

#include "garage/advance/screens/AdvancePartSlots.h"
#include "garage/bonuses/VehicleRewardUILogic.h"
#include "garage/equipment/SwapAll.h"
#include "garage/remould/VehicleSkillLevelUpUILogic.h"
#include "garage/vehicles/screens/RDEquipItem.h"
#include "garage/vehicles/screens/RDPartItem.h"
#include "garage/vehicles/screens/VehicleCelebration.h"
#include "garage/vehicles/screens/VehicleNextRank.h"
#include "garage/vehicles/screens/VehicleUpgradeProperty.h"
#include "garage/vehicles/screens/ViewAllPCMUILogic.h"
#include "net/wait/AnswerWait.h"
#include "state/garage/vehicles/VehicleDatas.h"

struct VehicleButton;
class TitleUILogic;
class VehicleUpgradeEffectLogic;

// The garage of one vehicle, over the hall: its values, parts and weapons, and its next rank. Panels of the features
// slide in from the right (VehiclePanels.h).
//
//   UISubsystem::PushUIPlugin<VehicleUpgradeUILogic>(nullptr, VehicleDatas::Ins().Of(id));  // or its row
class VehicleUpgradeUILogic : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;  // without a parameter: the selected vehicle
  void HideUI() override;
  void ReloadDatas() override;

  // ---- for the panels
  const VehicleDatas::Vehicle& mCurVehicleData() const { return curAvehicle_; }
  // Opens a panel above the visible ones.
  template <class T> void Open(Param param = {}) { PushUIBase(GetSubUI<T>(), std::move(param)); }
  void ClosePanel();  // closes the panel that was opened last

  // Shows another vehicle in the hall, with its values, until the panels are closed. A null vehicle switches back.
  void ReplacePromotionVehicle(const VehicleDatas::Vehicle& vehicle);

  void OnAddFightList();  // adds the vehicle to the battle list, or removes it
  // The player has just received this vehicle: shows it instead of the current one. The praise says so unless it is
  // given.
  void CelebrateNew(const VehicleDatas::Vehicle& vehicle, VehicleCelebration::Occasion occasion = {});
  void View(bool view);  // hides everything but the vehicle until the next tap

private:
  class SignCell;
  struct Panel {
    std::string_view name;
    Ref<UIBase> ui;
  };

  void OnUpdate(float) override;
  void EverySecond() override;
  // The server has disabled the chat, or enabled it again: players show their vehicles there.
  bool IsNeedSyncServerFunctionSwitch() const override { return IsVisible(); }
  void OnSyncFunctionSwitchState() override { ReloadDatas(); }
  void OpenAlone(std::string_view panel, Param param);
  void Close();  // closes the frontmost part: a panel, the preview, or the screen
  bool IsViewing() { return UIHelper::IsActive(Find<engine::Node>("CanleViewButton")); }
  void ShowSides();  // unless the player only wants to see the vehicle
  void OnSelectPart(std::size_t part);
  void OnSelectEquip(RDEquipItem& cell);
  void OpenEquip(const StdEquipSlot* slot);
  void OnClickAdvencePart(const StdEquipSlot* slot);
  void AimAt(const StdEquipSlot* slot);
  void OnPutOnAllEquip() { Swap(SwapAll::ForTheBest); }
  void OnPutDownAllEquip() { Swap(SwapAll::ForTheWeakest); }
  void Swap(SwapAll way);

  void ShowEquipList();
  void ShowSigns();
  void ShowPreview();
  void OnCancleUpgrade();  // ends the preview; also called when the server has answered
  void EnterDarkHall();    // the vehicle alone, for previews and celebrations
  void LeaveDarkHall();
  void Celebrate(const VehicleCelebration::Occasion& occasion, int rankBefore = 0);
  std::string OpenedBy(const VehicleUpdate& update) const;
  void ShowUnlocked(int rankBefore);
  void OnVehicleUpdated(const VehicleUpdate& update);
  void OnVehicle(std::uint32_t id);  // the player has received this vehicle
  bool ShowsNewVehicle() const;      // the player has just bought it here, or is promoting theirs
  // The panel that scrapped or rebuilt the shown one may have been closed before the answer.
  void OnVehicleGone(std::uint32_t) { ReloadDatas(); }

  VehicleDatas::Vehicle curAvehicle_;
  VehicleDatas::Vehicle lookedAt_;  // temporarily shown instead of curAvehicle_
  std::shared_ptr<VehicleCelebration> celebration_;
  AnswerWait swapping_;
  AnswerWait listing_;                           // the battle list is about to change
  const StdEquipSlot* curSelectSlot_ = nullptr;  // the slot that the camera shows
  std::vector<Panel> panels_;
  std::function<void()> reopen_;       // the panel that is open: the player may leave for what its upgrade costs
  std::vector<Ref<UIBase>> leftOpen_;  // it and those above it, while another screen covers this one
  Ref<TitleUILogic> titleUIL_;
  Ref<VehicleUpgradeEffectLogic> upgradeEffect_;
  std::shared_ptr<VehicleUpgradeProperty> upgradeProperty_;
  std::shared_ptr<VehicleNextRank> nextRank_;
  std::shared_ptr<AdvancePartSlots> advanceParts_;
  std::shared_ptr<VehicleRewardUILogic> vehicleRewardUI_;
  std::shared_ptr<ViewAllPCMUILogic> viewAllPCMUI_;
  CellList<RDPartItem> rdPartList_;
  CellList<RDEquipItem> rdEquipList_;
  CellList<VSkillLevUpItem> vehicleSkills_;
  CellList<SignCell> butsTable_;
  const VehicleButton* becomes_ = nullptr;
};
