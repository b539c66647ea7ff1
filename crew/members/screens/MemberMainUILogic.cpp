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
constexpr std::pair<const char*, MemberVehicleTypeEnum> kCrewTabs[] = {{"RaziButton", MemberVehicle_Razi},
                                                                       {"VavovaButton", MemberVehicle_Vavova},
                                                                       {"HelicopterButton", MemberVehicle_Helicopter},
                                                                       {"ArtilleryButton", MemberVehicle_Artillery}};

}  // namespace

void MemberMainUILogic::LoadResource() {
  ClosesWith("BackButton", &MemberMainUILogic::BackMember);
  need("RoleCurrencyGrid", mPlayerCurrency, this);
  mPlayerCurrency->ShowUsual();
  mCrew = AddSubUI<MemberCurSelectSubUILogic>("MemberList");
  mHandle = AddSubUI<MemberHandleSubUILogic>("HandleMember");
  mReplace = AddSubUI<MemberReplaceSubUILogic>("ChangeMemberList");
  mLeave = AddSubUI<MemberLeaveSubUILogic>("LeaveMember");
  mBreak = AddSubUI<MemberBreakSubUILogic>("MemberBreakSubUILogic");
  mLeave->OnSelect = {this, &MemberMainUILogic::ShowHandleUI};
  mLeave->OnDismiss = {this, &MemberMainUILogic::ShowBreakUI};
  need("ViewNoTeamButton").click(this, &MemberMainUILogic::OnReserve);
  need("MilitaryschoolButton").click(this, &MemberMainUILogic::OnSchool);
  need("MemberClubButton").click(this, &MemberMainUILogic::OnClub);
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
  NetSubsystem::Send(PROTO_SHOP::TCM_SHOP_REQUEST{.type = PROTO_SHOP::eShop_Lottery3});  // the school's draws
  Screen::ShowUI(param);
  if (GetSubTopUI())  // the player may come back with what somebody's upgrade costs
    OnMembersChanged();
  else
    OnType(MemberVeType);
  Listen(MemberEvents::Ins().OnMembersChanged, &MemberMainUILogic::OnMembersChanged);
  Listen(ShopLotteryEvents::Ins().OnReceiveShopLotteryUpdate, &MemberMainUILogic::JudgCanLevelStageUp);
  Listen(MemberClubEvents::Ins().OnClubChanged, &MemberMainUILogic::JudgCanLevelStageUp);
  Listen(ItemPackEvents::Ins().changed, &MemberMainUILogic::JudgCanLevelStageUp);  // badges promote
}

void MemberMainUILogic::HideUI() {
  SoundReplace::PlayUISound("关闭（退出）军官");
  if (!IsCovered()) PopAllUI();
  Screen::HideUI();
}

void MemberMainUILogic::BackMember() {
  const Ref<UIBase> shown = GetSubTopUI();
  if (!shown || shown == Ref<UIBase>(mCrew)) return UISubsystem::CloseUI(this);
  if (shown->GetSubTopUI()) return shown->PopUIBase();
  if (shown == Ref<UIBase>(mLeave)) {
    PopAllUI();
    return OnType(MemberVeType);  // the tab may have changed in the list of the reserve
  }
  PopUIBase();
  ShowTabs();
}

void MemberMainUILogic::OnType(MemberVehicleTypeEnum type) {
  MemberVeType = type;
  if (mBreak->IsVisible()) PopUIBase();  // it asks about people of the other tab
  if (mLeave->IsVisible()) {
    mLeave->ShowType(type);
    return ShowTabs();
  }
  PopAllUI();
  PushUIBase(mCrew, Num(type));
  ShowTabs();
  JudgCanLevelStageUp();
}

void MemberMainUILogic::OnReserve() {
  SoundReplace::PlayUISound("查看未编队士兵");
  while (GetSubTopUI() && GetSubTopUI() != Ref<UIBase>(mCrew)) PopUIBase();
  PushUIBase(mLeave, Num(MemberVeType));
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
  for (const auto& [button, its] : kCrewTabs) UpdateEnabled(Find<engine::Button>(button), its != MemberVeType);
  UpdateActive("ViewNoTeamButton", !mLeave->IsVisible());
}

void MemberMainUILogic::ShowBreakUI() { PushUIBase(mBreak, mLeave->DismissMemList()); }

void MemberMainUILogic::ShowHandleUI(MemberDataManager::Member member) {
  SoundReplace::PlayUISound("打开军官信息");
  PushUIBase(mHandle, std::move(member));
}
void MemberMainUILogic::ShowReplaceUI(MemberDataManager::Member member) { PushUIBase(mReplace, std::move(member)); }

void MemberMainUILogic::OnMembersChanged() {
  const bool asks = mBreak->IsVisible();  // over the reserve, whether to dismiss people who may be gone by now
  if (asks) PopUIBase();
  if (const auto shown = GetSubTopUI()) shown->ReloadDatas();
  if (asks && !mLeave->DismissMemList().empty()) ShowBreakUI();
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
  UpdateActive("ClubRed", club && MemberClubManager::Ins().G_IsShowMemberClubRedPoint());
  for (const auto& [button, type] : kCrewTabs) {
    const auto crew = MemberDataManager::Ins().GetCurSelectMemberListByVehicletype(type);
    UpdateActive(
        GetUIGameObject(Find<engine::Node>(button), "RedSprite"),
        std::ranges::any_of(crew, [](const auto& one) { return one->bMemberISStageup() || one->bCanReplaceMember(); }));
  }
}
