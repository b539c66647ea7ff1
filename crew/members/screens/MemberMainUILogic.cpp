/*
 * Hosts the crew screens: it creates the sub-screens, wires their callbacks to its own methods and
 * shows them on a stack, with the crew list at the bottom. memberVeType_ is the type that the
 * tabs, the crew list and the reserve share, and OnType either rebuilds the stack for it or
 * switches the open reserve. A change of members reloads the top screen through OnMembersChanged,
 * while shop, club and item events only refresh the marks. ShowTabs reads the type and the
 * reserve's visibility, so it runs after they change.
 */
#include "crew/members/screens/MemberMainUILogic.h"

#include "base/Enum.h"
#include "base/Format.h"
#include "crew/club/MemberClubMainUILogic.h"
#include "crew/members/screens/MemberLeavePanels.h"
#include "crew/members/screens/MemberPanels.h"
#include "crew/school/MemberSchoolMainUILogic.h"
#include "engine/ui/controls/button.h"
#include "net/session/NetSubsystem.h"
#include "protocol/PROTO_SHOP.h"
#include "resources/looks/Ink.h"
#include "state/garage/items/ItemPackMessages.h"
#include "state/lobby/unlock/FunctionUnlockManager.h"
#include "state/lobby/unlock/Refusals.h"
#include "tables/row_names.h"
#include "tables/rows_guide.h"
#include "tables/store.h"
#include "ui/UISoundPlayer.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>
#include <utility>

namespace {

using enum MemberVehicleTypeEnum;
// Three loops walk this table, for the clicks, the enabled state and the red marks, so a new row
// needs a button of that name with a RedSprite node in it.
constexpr std::pair<const char*, MemberVehicleTypeEnum> kCrewTabs[] = {{"RaziButton", MemberVehicle_Razi},
                                                                       {"VavovaButton", MemberVehicle_Vavova},
                                                                       {"HelicopterButton", MemberVehicle_Helicopter},
                                                                       {"ArtilleryButton", MemberVehicle_Artillery}};

}  // namespace

void MemberMainUILogic::LoadResource() {
  ClosesWith("BackButton", &MemberMainUILogic::BackMember);
  need("RoleCurrencyGrid", playerCurrency_, this);
  playerCurrency_->ShowUsual();
  crew_ = AddSubUI<MemberCurSelectSubUILogic>("MemberList");
  handle_ = AddSubUI<MemberHandleSubUILogic>("HandleMember");
  replace_ = AddSubUI<MemberReplaceSubUILogic>("ChangeMemberList");
  leave_ = AddSubUI<MemberLeaveSubUILogic>("LeaveMember");
  break_ = AddSubUI<MemberBreakSubUILogic>("MemberBreakSubUILogic");
  leave_->OnSelect = {this, &MemberMainUILogic::ShowHandleUI};
  leave_->OnDismiss = {this, &MemberMainUILogic::ShowBreakUI};
  need("ViewNoTeamButton").click(this, &MemberMainUILogic::OnReserve);
  need("MilitaryschoolButton").click(this, &MemberMainUILogic::OnSchool);
  need("MemberClubButton").click(this, &MemberMainUILogic::OnClub);
  crew_->OnSelect = {this, &MemberMainUILogic::ShowHandleUI};
  handle_->OnReplace = {this, &MemberMainUILogic::ShowReplaceUI};
  for (const auto& [button, type] : kCrewTabs)
    need(button).click({*this, [this, type](const Ref<engine::Node>&) {
                          SoundReplace::PlayUISound("切换载具类型");
                          OnType(type);
                        }});
}

void MemberMainUILogic::ShowUI(const Param& param) {
  FunctionUnlockManager::OpenFunction(FunctionType::MemberSystem);
  SoundReplace::PlayUISound("打开军官");
  NetSubsystem::Send(PROTO_SHOP::TCM_SHOP_REQUEST{.type = PROTO_SHOP::eShop_Lottery3});  // the school's draws
  Screen::ShowUI(param);
  // A stack that is still there is reloaded where it stands, because OnType could clear it.
  // Without one, the crew of the last type is opened.
  if (GetSubTopUI())  // the player may come back with what somebody's upgrade costs
    OnMembersChanged();
  else
    OnType(memberVeType_);
  Listen(MemberEvents::Ins().OnMembersChanged, &MemberMainUILogic::OnMembersChanged);
  Listen(ShopLotteryEvents::Ins().OnReceiveShopLotteryUpdate, &MemberMainUILogic::JudgCanLevelStageUp);
  Listen(MemberClubEvents::Ins().OnClubChanged, &MemberMainUILogic::JudgCanLevelStageUp);
  Listen(ItemPackEvents::Ins().changed, &MemberMainUILogic::JudgCanLevelStageUp);  // badges promote
}

void MemberMainUILogic::HideUI() {
  SoundReplace::PlayUISound("关闭（退出）军官");
  // Only a real close empties the stack. Under another screen it is kept, so that ShowUI can go on
  // from it.
  if (!IsCovered()) PopAllUI();
  Screen::HideUI();
}

// Goes back one step at a time. With nothing or the crew list on top the whole screen closes; a
// sub-screen that has opened one of its own closes that first; otherwise the top one is popped.
void MemberMainUILogic::BackMember() {
  const Ref<UIBase> shown = GetSubTopUI();
  if (!shown || shown == Ref<UIBase>(crew_)) return UISubsystem::CloseUI(this);
  if (shown->GetSubTopUI()) return shown->PopUIBase();
  if (shown == Ref<UIBase>(leave_)) {
    // Emptying the stack first hides the reserve, so OnType takes the branch that opens the crew
    // list.
    PopAllUI();
    return OnType(memberVeType_);  // the tab may have changed in the list of the reserve
  }
  PopUIBase();
  ShowTabs();
}

void MemberMainUILogic::OnType(MemberVehicleTypeEnum type) {
  memberVeType_ = type;
  if (break_->IsVisible()) PopUIBase();  // it asks about people of the other tab
  // With the reserve open, a tab only changes whom it lists and the stack stays. The marks can be
  // skipped, since they don't depend on the selected tab.
  if (leave_->IsVisible()) {
    leave_->ShowType(type);
    return ShowTabs();
  }
  PopAllUI();
  PushUIBase(crew_, Num(type));
  ShowTabs();
  JudgCanLevelStageUp();
}

// Pops down to the crew list before the reserve goes on top: from crew, details and replacement,
// two screens are popped. An empty stack ends the loop as well.
void MemberMainUILogic::OnReserve() {
  SoundReplace::PlayUISound("查看未编队士兵");
  while (GetSubTopUI() && GetSubTopUI() != Ref<UIBase>(crew_)) PopUIBase();
  // The type in the param tells the reserve that this is a new visit, so it clears its ticks and
  // star filter.
  PushUIBase(leave_, Num(memberVeType_));
  ShowTabs();
}

void MemberMainUILogic::OnSchool() {
  SoundReplace::PlayUISound("点击军校");
  UISubsystem::PushUIPlugin<MemberSchoolMainUILogic>();
}

void MemberMainUILogic::OnClub() {
  SoundReplace::PlayUISound("点击军校");
  if (UICommon::FunctionUnlockPrompt(Num(FunctionType::MemberClub))) UISubsystem::PushUIPlugin<MemberClubMainUILogic>();
}

void MemberMainUILogic::ShowTabs() {
  // The current tab's button is disabled, so it can't be chosen again.
  for (const auto& [button, its] : kCrewTabs) UpdateEnabled(Find<engine::Button>(button), its != memberVeType_);
  UpdateActive("ViewNoTeamButton", !leave_->IsVisible());
}

// The question gets a copy of the list as it is now; later changes reach it only when it is opened
// again.
void MemberMainUILogic::ShowBreakUI() { PushUIBase(break_, leave_->DismissMemList()); }

void MemberMainUILogic::ShowHandleUI(MemberDataManager::Member member) {
  SoundReplace::PlayUISound("打开军官信息");
  PushUIBase(handle_, std::move(member));
}
void MemberMainUILogic::ShowReplaceUI(MemberDataManager::Member member) { PushUIBase(replace_, std::move(member)); }

// The question is popped first, so that the reserve beneath it is on top and gets reloaded. It
// then returns only if somebody ticked is left: with A and B ticked and A gone, it asks about B
// alone; with both gone, it stays closed.
void MemberMainUILogic::OnMembersChanged() {
  const bool asks = break_->IsVisible();  // over the reserve, whether to dismiss people who may be gone by now
  if (asks) PopUIBase();
  if (const auto shown = GetSubTopUI()) shown->ReloadDatas();
  if (asks && !leave_->DismissMemList().empty()) ShowBreakUI();
  JudgCanLevelStageUp();
}

void MemberMainUILogic::JudgCanLevelStageUp() {
  UpdateActive("SchoolRed", MemberSchoolMainUILogic::HasFreeDraw());
  const bool club = FunctionUnlockManager::QueryFunctionUnlockState(Num(FunctionType::MemberClub));
  UpdateActive("ClubLock", !club);
  UpdateActive("ClubFrom", !club);
  if (const auto* row = GetMetaData<StdFunctionOpen>(Num(FunctionType::MemberClub)))
    UpdateLabel("ClubFrom", Format(L("ID_FromRank"), row->level));
  UpdateColor(Find<engine::Label>("ClubLabel"), UICommonUtil::Ink(club ? "text" : "dim"));
  // A locked club shows no red mark, and its manager isn't even asked.
  UpdateActive("ClubRed", club && MemberClubManager::Ins().G_IsShowMemberClubRedPoint());
  for (const auto& [button, type] : kCrewTabs) {
    // One member who passes either check is enough to mark the tab, and an empty crew leaves it
    // unmarked. Tabs are checked whether or not they are selected.
    const auto crew = MemberDataManager::Ins().GetCurSelectMemberListByVehicletype(type);
    UpdateActive(
        GetUIGameObject(Find<engine::Node>(button), "RedSprite"),
        std::ranges::any_of(crew, [](const auto& one) { return one->bMemberISStageup() || one->bCanReplaceMember(); }));
  }
}
