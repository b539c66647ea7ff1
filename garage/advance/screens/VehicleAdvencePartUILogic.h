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
  Work WorkNow() const { return handleType_ == Work::Remould && remouldSelect_ ? Work::ProtectedRemould : handleType_; }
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

  AdvancePartParam shown_;
  AdvanceParts::Part curAdPartData_;  // the displayed part; its ID is empty if the slot is empty
  Work handleType_ = Work::RankUp;
  bool remouldSelect_ = false;         // new attributes keep the colours of the old ones
  int curRefineSelectType_ = kPurple;  // the desired colour
  AttributeList attributes_;
  CellList<ActivationAttributeItem> activationAttributes_;
  std::shared_ptr<CostView> cost_;
};
