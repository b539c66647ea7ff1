#pragma once

#include "net/wait/AnswerWait.h"
#include "state/crew/members/MemberDataManager.h"
#include "widgets/growth/GrowthPanel.h"
#include "widgets/growth/LessonPicker.h"

// Upgrades of a crew member. The panels are over MemberHandleSubUILogic, which describes the member.
class MemberGrowthPanel : public GrowthPanel {
public:
  void ShowMember(MemberDataManager::Member member);

protected:
  // With the member's face, and what changes for them.
  void ShowNext(const MemberData& next, Growth growth);
  MemberDataManager::Member mMemberData;
};

// Levels, for manuals.
class MemberLevelUpExpend : public MemberGrowthPanel {
public:
  void LoadResource() override;
  void ReloadDatas() override;

private:
  void OnPaid() override;
  void OnUpdate(float DeltaTime) override;
  void OnAddDelBtnhandle();
  std::shared_ptr<LessonPicker> mLessons;
};

// Stages, for badges or for others like them.
class MemberStageUpExpend : public MemberGrowthPanel {
public:
  void LoadResource() override;
  void ReloadDatas() override;

private:
  void OnPaid() override;
  void Choose(bool others);
  void Send(std::vector<std::string> others);
  bool mWithOthers = false;  // the chosen way to pay
  AnswerWait mRising;
};
