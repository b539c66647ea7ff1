/*
 * Takes a new player through two stages on one screen: the usher's lines, then a form for the
 * name. ShowUI fills mNpcWordList, ShowNextWords uses it up, and once it is empty ShowCreatPart
 * opens the form and asks for a suggested name. Requests go out from here, and the answers arrive
 * in the handlers that Init registers. Input is blocked while a suggestion or the creation is
 * pending. The camera's circle begins in ShowUI and ends with success or when the screen is
 * hidden.
 */
#include "lobby/login/CreatRoleUILogic.h"

#include "base/Format.h"
#include "base/Split.h"
#include "core/Services.h"
#include "lobby/showroom/DepotVehicleDatas.h"
#include "net/session/NetSubsystem.h"
#include "platform/journal/PlayerReports.h"
#include "protocol/PROTO_ROLE.h"
#include "resources/ResourceSubsystem.h"
#include "resources/looks/Ink.h"
#include "scene/camera/DepotCameraFollow.h"
#include "state/lobby/LobbyState.h"
#include "state/lobby/PlayerNames.h"
#include "tables/constants.h"
#include "tables/rows_general.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/motion/Effects.h"
#include "ui/motion/TweenPlayback.h"

using engine::Node;

void CreatRoleUILogic::Init(Ref<UIBase> Owner, Ref<Node> UIObj, OnDelegateCloseUI CloseUI) {
  UIBase::Init(std::move(Owner), std::move(UIObj), std::move(CloseUI));
  auto& events = DepotStageEvent::Events::Ins();
  // The handlers stay registered while the screen is hidden, which is why OnReceiveRoleName checks
  // that it is visible.
  events.OnReceiveRoleName = {this, &CreatRoleUILogic::OnReceiveRoleName};
  events.onReceiveCreateRole = {this, &CreatRoleUILogic::OnCreatSuccess};
  events.onNameRefused = {this, &CreatRoleUILogic::OnNameRefused};
}

void CreatRoleUILogic::LoadResource() {
  need("BeforeCreat", mBeforeCreat);
  need("NpcName", mNpcName).text("ID_Guide_Usher");
  need("BeforeCreatTip", mNpcWords);
  need("Mask", mNextBut).click(this, &CreatRoleUILogic::OnClickNext);
  need("CreatName", mCreatNamePart);
  need("LimitTip", mLimitTip);
  need("RandomBut").click(this, &CreatRoleUILogic::OnClickRandom);
  need("CreatNameButton", mButton).click(this, &CreatRoleUILogic::OnCreatRole);
  need("ErrorTip", mErrorTip);
  need("Input", mInput);
  // Any edit puts the neutral hint back in place of an error about the earlier text.
  if (mInput) mInput->onChange = {*this, [this](const std::string&) { OnInputValueChange(); }};
  UpdateLabel(mLimitTip, PlayerNames::LengthLimit());
}

// ---- the usher's introduction

void CreatRoleUILogic::ShowUI(const Param& param) {
  UIBase::ShowUI(param);
  // Handed over as a callback, since the circle needs the vehicle and its camera; without a camera
  // it is left out.
  const auto circle = [](const Ref<DepotVehicle>& vehicle) {
    constexpr float kRound = 7;  // s
    if (const auto camera = DepotCameraFollow::Of(vehicle.get())) camera->SetCameraAutoRotate(360, kRound, {}, false);
  };
  DepotVehicleDatas::Ins().CreateDepotVehicle(std::make_shared<AVehicle>(Constant(OtherRow::UsherVehicle, 110024)),
                                              {*this, circle});
  Services::Ins().PointEvent("创角对话", "");
  const StdOther* words = GetMetaData<StdOther>(OtherRow::UsherLines);
  // The screen can be shown again, and lines left from the last time would come before the new
  // ones.
  mNpcWordList.clear();
  // "ID_A,ID_B" gives two lines. Without the row the list stays empty, and the form opens straight
  // away.
  if (words) ForEachPart(words->type_string, ",", [this](std::string_view id) { mNpcWordList.emplace_back(id); });
  // After a lost connection the screen returns as the player has left it.
  UpdateActive(mBeforeCreat, true);
  UpdateActive(mNextBut, true);
  UpdateActive(mCreatNamePart, false);
  // The effect may still be running from a name that was sent before the connection was lost.
  UIHelper::PlayParitcle(GetUIGameObject(mRoot, "Checking"), false);
  // Has to come last: with no lines it opens the form, which the calls above would hide again.
  ShowNextWords();
}

void CreatRoleUILogic::HideUI() {
  EndCircle();
  UIBase::HideUI();
}

// Quick players would otherwise see their own vehicle from the side where the camera has got to.
void CreatRoleUILogic::EndCircle() {
  const auto camera = DepotCameraFollow::Of(DepotVehicleDatas::Ins().GetCurDepotVehicle().get());
  // Called on success and again on hiding; a camera that isn't circling keeps its position.
  if (!camera || !camera->EnableAutoRotate()) return;
  camera->ResetAutoRotateState();
  camera->ResetCamaraParam();
}

void CreatRoleUILogic::ShowNextWords() {
  // ShowUI shows the first line itself, so with two lines the first tap brings the second and the
  // next tap the form.
  if (mNpcWordList.empty()) return ShowCreatPart();
  UpdateLabel(mNpcWords, L(mNpcWordList.front()));
  mNpcWordList.erase(mNpcWordList.begin());
}

void CreatRoleUILogic::OnClickNext(Ref<Node>) { ShowNextWords(); }

// ---- choosing a name

void CreatRoleUILogic::ShowCreatPart() {
  Services::Ins().PointEvent("创角面板", "");
  UpdateActive(mBeforeCreat, false);
  UpdateActive(mNextBut, false);
  UpdateActive(mCreatNamePart, true);
  // OnCreatSuccess switches the button off, so it is switched on again for a new round.
  UpdateEnabled(mButton, true);
  constexpr int kOpens = 1;  // tween group
  UICommonUtil::PlayTweenByTarget(mCreatNamePart, kOpens);
  OnInputValueChange();
  // The form starts with a suggestion, as if the player had tapped for one.
  OnClickRandom(nullptr);
}

void CreatRoleUILogic::OnInputValueChange() {
  UpdateLabel(mErrorTip, L("ID_Guide_Creat_Tip4"), UICommonUtil::Ink("dim"));
}

void CreatRoleUILogic::OnClickRandom(Ref<Node>) {
  // Until the suggestion comes, or for some seconds, a tap on OK would confirm an empty field or the previous name.
  ResourceSubsystem::UpdateCanTriggerEvent(false);
  mSuggestion.AskFor(mInput);
}

// The suggested name is selected, so that typing replaces it.
void CreatRoleUILogic::OnReceiveRoleName(const std::string& name) {
  // Tested first, so that an answer meant for the lobby neither unblocks input nor fills this
  // field.
  if (!IsVisible()) return;  // they are changing their name in the lobby
  ResourceSubsystem::UpdateCanTriggerEvent(true);
  if (mSuggestion.Fill(name)) SelectName();
}
void CreatRoleUILogic::SelectName() {
  if (mInput) mInput->SetSelected(true);
}

void CreatRoleUILogic::OnCreatRole(Ref<Node>) {
  // The trimmed name is both checked and sent: " Ace " goes out as "Ace".
  const std::string name(Trimmed(mInput ? mInput->Value() : ""));
  // A name with a problem is not sent; input stays open and the text is selected for another try.
  if (const std::string problem = PlayerNames::Problem(name); !problem.empty()) {
    SelectName();
    return UpdateLabel(mErrorTip, L(problem), UICommonUtil::Ink("bad"));
  }
  ResourceSubsystem::UpdateCanTriggerEvent(false);  // blocks input until the answer, or for some seconds
  Services::Ins().PointEvent("角色创建", "1|");
  // Runs until the name is refused, the role is created or the screen is shown anew.
  UIHelper::PlayParitcle(GetUIGameObject(mRoot, "Checking"), true);
  NetSubsystem::Send(PROTO_ROLE::TCM_CREATE_ROLE{.RoleName = name});
}
void CreatRoleUILogic::OnNameRefused() {
  UIHelper::PlayParitcle(GetUIGameObject(mRoot, "Checking"), false);
  SelectName();
}

void CreatRoleUILogic::OnCreatSuccess() {
  constexpr std::uint32_t kFirstFlag = 15;  // StdCountryFlag; they can choose another one in their profile
  NetSubsystem::Send(PROTO_ROLE::TCM_CHANGE_COUNTRY{.country = kFirstFlag});
  EndCircle();
  PlayerReports::Milestone(PlayerReports::RoleNamed);
  // The role exists now, so another tap must not send a second request to create one.
  UpdateEnabled(mButton, false);
  UIHelper::PlayParitcle(GetUIGameObject(mRoot, "Checking"), false);
  UIHelper::PlayParitcle(GetUIGameObject(mRoot, "Success"), true);
}
