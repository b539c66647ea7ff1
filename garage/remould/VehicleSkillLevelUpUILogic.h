#pragma once

#include "state/garage/vehicles/VehicleDatas.h"
#include "state/garage/vehicles/VehicleRemouldData.h"
#include "widgets/growth/CostView.h"
#include "widgets/skills/SkillText.h"

// An ability of a vehicle in any layout that has some of these widgets.
class VSkillLevUpItem : public LooseCell<std::int32_t> {
public:
  explicit VSkillLevUpItem(Ref<engine::Node> object) : LooseCell(std::move(object), true) {}
  TFunctionCallback<std::int32_t> OnSelect;  // with the skill's row of StdScience

  void Init(const AVehicle& vehicle, const ProtoVehicleSkill& skill, bool chosen = false);
  void OnClickItem(Ref<engine::Node>) override { OnSelect(mTData); }
};

struct VehicleSkillParam {
  VehicleDatas::Vehicle vehicle;
  std::int32_t skill = 0;  // the ability to select first
};

// The abilities of a vehicle: on the left the list, on the right the selected one, the effect of its next level, and
// the price.
//
//   UISubsystem::PushUIPlugin<VehicleSkillLevelUpUILogic>(nullptr, VehicleSkillParam{vehicle});
class VehicleSkillLevelUpUILogic : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void ReloadDatas() override;
  bool IsHidePreUI() const override { return false; }

private:
  void ShowChosen(const ProtoVehicleSkill& skill);
  void OnClickVehicleSkillItem(std::int32_t skill);
  void OnClickUnlockButton();

  VehicleDatas::Vehicle mCurAvechile;
  std::int32_t mPVSData = 0;  // the selected skill
  CellList<VSkillLevUpItem> mListVskillList;
  std::shared_ptr<SkillText> mSkill;
  std::shared_ptr<CostView> mCost;
};
