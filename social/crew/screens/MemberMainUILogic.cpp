/*
 * Shows the crews by vehicle type and leads from one member to his details and on to his
 * replacement. LoadResource creates the three panels and wires their callbacks, so it must run
 * before anything is shown. A tab goes through OnType, which empties the panel stack and puts the
 * crew list at its bottom; a tap on a member pushes the details, and from there the replacement
 * list. While the screen is shown, MembersChanged events reload the top panel and the tabs' red
 * dots.
 */
#include "social/crew/screens/MemberMainUILogic.h"

#include "base/Enum.h"
#include "engine/ui/controls/button.h"
#include "lobby/unlock/FunctionUnlockManager.h"
#include "social/crew/screens/MemberPanels.h"
#include "ui/UISoundPlayer.h"
#include "ui/UISubsystem.h"

#include <algorithm>
#include <utility>

namespace {

using enum MemberVehicleTypeEnum;
// Shared by the click handlers, the tab highlighting and the red dots, so that a button and its
// type stay paired. The names must match the nodes of the layout.
constexpr std::pair<const char*, MemberVehicleTypeEnum> kCrewTabs[] = {{"RaziButton", MemberVehicle_Razi},
                                                                      {"VavovaButton", MemberVehicle_Vavova},
                                                                      {"HelicopterButton", MemberVehicle_Helicopter},
                                                                      {"ArtilleryButton", MemberVehicle_Artillery}};

}  // namespace

void MemberMainUILogic::LoadResource() {
  ClosesWith("CloseButton", &MemberMainUILogic::BackMember);
  mCrew = AddSubUI<MemberCurSelectSubUILogic>("MemberList");
  mHandle = AddSubUI<MemberHandleSubUILogic>("HandleMember");
  mReplace = AddSubUI<MemberReplaceSubUILogic>("ChangeMemberList");
  mCrew->OnSelect = {this, &MemberMainUILogic::ShowHandleUI};
  mHandle->OnReplace = {this, &MemberMainUILogic::ShowReplaceUI};
  for (const auto& [button, type] : kCrewTabs)
    need(button).click({*this, [this, type](const Ref<engine::Node>&) {
                          SoundReplace::PlayUISound("切换载具类型");
                          OnType(type);
                        }});
}

void MemberMainUILogic::ShowUI(const Param& param) {
  FunctionUnlockManager::OpenFunction(FunctionType::MemberSystem);
  SoundReplace::PlayUISound("打开军官");
  Screen::ShowUI(param);
  // MemberVeType outlives HideUI, so the screen reopens on the tab that was last chosen; Razi is
  // only the initial value.
  OnType(MemberVeType);
  Listen(MemberEvents::Ins().OnMembersChanged, &MemberMainUILogic::OnMembersChanged);
}

void MemberMainUILogic::HideUI() {
  // Must undo the Listen of ShowUI, with the same event and method.
  Unlisten(MemberEvents::Ins().OnMembersChanged, &MemberMainUILogic::OnMembersChanged);
  SoundReplace::PlayUISound("关闭（退出）军官");
  PopAllUI();
  Screen::HideUI();
}

void MemberMainUILogic::BackMember() {
  // Goes by the top of the stack. With list, details and replacements open, the first tap pops the
  // replacements, the second the details, and the third finds the list on top and closes the
  // screen.
  if (GetSubTopUI() != Ref<UIBase>(mCrew)) return PopUIBase();
  UISubsystem::CloseUI(this);
}

void MemberMainUILogic::OnType(MemberVehicleTypeEnum type) {
  MemberVeType = type;
  // The tab in use is the one button that is disabled, so a tap can't choose the current type
  // again.
  for (const auto& [button, its] : kCrewTabs) UpdateEnabled(Find<engine::Button>(button), its != type);
  // Details of a member of the former crew may still be open. Without this the new list would lie
  // on top of them, and going back would return to the wrong crew.
  PopAllUI();
  PushUIBase(mCrew, Num(type));
  JudgCanLevelStageUp();
}

void MemberMainUILogic::ShowHandleUI(MemberDataManager::Member member) { PushUIBase(mHandle, std::move(member)); }
void MemberMainUILogic::ShowReplaceUI(MemberDataManager::Member member) { PushUIBase(mReplace, std::move(member)); }

void MemberMainUILogic::OnMembersChanged() {
  // Panels further down aren't reloaded here, only the one on top. The stack may have none, hence
  // the check.
  if (const auto shown = GetSubTopUI()) shown->ReloadDatas();
  JudgCanLevelStageUp();
}

void MemberMainUILogic::JudgCanLevelStageUp() {
  for (const auto& [button, type] : kCrewTabs) {
    const auto crew = MemberDataManager::Ins().GetCurSelectMemberListByVehicletype(type);
    // One member for whom bCanReplaceMember is true lights the dot of his tab; an empty crew
    // leaves it dark.
    UpdateActive(GetUIGameObject(Find<engine::Node>(button), "RedSprite"),
                 std::ranges::any_of(crew, [](const auto& one) { return one->bCanReplaceMember(); }));
  }
}
