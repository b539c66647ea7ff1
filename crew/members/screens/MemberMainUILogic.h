#pragma once

#include "state/crew/members/MemberDataManager.h"
#include "ui/Screen.h"
#include "widgets/currency/PlayerCurrencyUI.h"

#include <memory>

class MemberBreakSubUILogic;
class MemberCurSelectSubUILogic;
class MemberHandleSubUILogic;
class MemberLeaveSubUILogic;
class MemberReplaceSubUILogic;

// The player's crews: one for each kind of vehicle. A tap on a member opens their details, and from there possible
// replacements. Members without a place are in the reserve, and can be dismissed.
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
  void OnReserve();
  void OnSchool();
  void OnClub();
  void ShowBreakUI();
  void ShowTabs();  // the one that is shown is marked
  void OnMembersChanged();
  void JudgCanLevelStageUp();  // the red dots

  MemberVehicleTypeEnum memberVeType_ = MemberVehicleTypeEnum::MemberVehicle_Razi;
  Ref<MemberCurSelectSubUILogic> crew_;
  Ref<MemberHandleSubUILogic> handle_;
  Ref<MemberReplaceSubUILogic> replace_;
  Ref<MemberLeaveSubUILogic> leave_;
  Ref<MemberBreakSubUILogic> break_;
  std::unique_ptr<PlayerCurrencyUI> playerCurrency_;
};
