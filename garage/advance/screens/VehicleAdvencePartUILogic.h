#pragma once

#include "state/garage/advance/AdvancePartParam.h"
#include "widgets/attributes/AttributeItem.h"
#include "widgets/growth/CostView.h"

// An advance part of a vehicle. The player can raise its rank, or roll its attributes again: other attributes, or the
// same ones with other values.
class VehicleAdvencePartUILogic : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;  // AdvancePartParam
  void ReloadDatas() override;
  bool IsHidePreUI() const override { return false; }

private:
  using Work = AdvanceParts::Work;
  Work WorkNow() const { return HandleType == Work::Remould && RemouldSelect_B ? Work::ProtectedRemould : HandleType; }
  void Select(Work handle);
  void ShowWays();
  void OnLockHandle(int place);
  void OnPaid();
  void SendToHandle();
  void OnReplace();  // opens or closes the list of other parts
  void OnRefineTen();
  void OnViewAttribute();
  void OnProtect();
  void OnWish();
  void OnGuard();
  void OnHelp();
  const StdEquipSlot* NextSlot() const;
  void OnNextSlot();

  AdvancePartParam mShown;
  AdvanceParts::Part mCurAdPartData;  // the displayed part; its ID is empty if the slot is empty
  Work HandleType = Work::RankUp;
  bool RemouldSelect_B = false;        // new attributes keep the colours of the old ones
  int mCurRefineSelectType = kPurple;  // the desired colour
  AttributeList mAttrList;
  CellList<ActivationAttributeItem> mActAttrlist;
  std::shared_ptr<CostView> mCost;
};
