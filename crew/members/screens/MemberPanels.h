#pragma once

#include "ui/Screen.h"
#include "widgets/crew/MemberBigCard.h"

struct CommanderData;
class MemberGrowthPanel;
class MemberLevelUpExpend;
class MemberStageUpExpend;

// The panels of the crew's screen (MemberMainUILogic.h), which shows one at a time and refills it when something has
// changed.

// The active members of one kind of vehicle.
class MemberCurSelectSubUILogic : public Screen {
public:
  TFunctionCallback<MemberDataManager::Member> OnSelect;
  void LoadResource() override;
  void ShowUI(const Param& type) override;  // MemberVehicleTypeEnum
  void ReloadDatas() override;

private:
  void ShowCommander(const char* place, const std::optional<CommanderData>& commander);
  void OnCommanders();
  MemberVehicleTypeEnum memberVeType_ = MemberVehicleTypeEnum::MemberVehicle_Razi;
  CellList<MemberBigCard> memberItemList_;
};

// One of them, or of the reserve: all about them, what makes them better, and the way to their neighbours.
class MemberHandleSubUILogic : public Screen {
public:
  TFunctionCallback<MemberDataManager::Member> OnReplace;
  void LoadResource() override;
  void ShowUI(const Param& member) override;  // none: as before
  void HideUI() override;
  void ReloadDatas() override;

private:
  void ShowGrowth(const Ref<MemberGrowthPanel>& panel);
  void OnClickLevelUp();
  void OnClickStageUp();
  void Step(int way);
  void onLeftClick() { Step(-1); }
  void onRightClick() { Step(1); }
  void OnClickReplace() { OnReplace(memberdata_); }

  MemberDataManager::Member memberdata_;
  bool serves_ = true;  // if so, their replacement is shown next
  MemberDataManager::Members membersOfType_;
  Ref<MemberLevelUpExpend> memberLevelExplend_;
  Ref<MemberStageUpExpend> memberStageExplend_;
  std::shared_ptr<MemberBigCard> handleCard_;
  CellList<ValueRow> properties_;
  CellList<MemberBuffer> buffers_;
};

// Possible replacements for a member.
class MemberReplaceSubUILogic : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& member) override;
  void ReloadDatas() override;

private:
  void OnClickCurrent(MemberDataManager::Member) { GetOwner()->PopUIBase(); }  // back to all about them
  MemberDataManager::Member curMemberData_;
  std::shared_ptr<MemberBigCard> curMember_;
  CellList<MemberCandidate> replaceMembers_;
};
