#pragma once

#include "social/crew/MemberDataManager.h"
#include "ui/Screen.h"

class MemberCurSelectSubUILogic;
class MemberHandleSubUILogic;
class MemberReplaceSubUILogic;

// The player's crews: one for each kind of vehicle. A tap on somebody leads to all about him, and from there to those who could
// take his place.
class MemberMainUILogic : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void HideUI() override;
  bool EnableGameCamera() const override { return false; }
  bool CanReflesh() const override { return false; }

private:
  void BackMember();  // a step back, in the end out of it
  void OnType(MemberVehicleTypeEnum type);
  void ShowHandleUI(MemberDataManager::Member member);
  void ShowReplaceUI(MemberDataManager::Member member);
  void OnMembersChanged();
  void JudgCanLevelStageUp();  // the tabs' red dots

  MemberVehicleTypeEnum MemberVeType = MemberVehicleTypeEnum::MemberVehicle_Razi;
  Ref<MemberCurSelectSubUILogic> mCrew;
  Ref<MemberHandleSubUILogic> mHandle;
  Ref<MemberReplaceSubUILogic> mReplace;
};
