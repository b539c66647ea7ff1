/*
 * Runs the waiting room of a team: it shows members, limits and what still holds up the battle,
 * and sends the player's choices to the server. Buttons send requests and leave the team's record
 * alone; when the record changes, OnTeam redraws through ReloadDatas, or closes the room if the
 * team is gone. ReloadDatas ends in ShowMore, where a derived room adds its own parts. Such a room
 * also supplies Team, which must work as early as LoadResource, since the panels get its address
 * there.
 */
#include "match/team/TeamRoom.h"

#include "base/Clock.h"
#include "base/Format.h"
#include "core/state/GlobalConfig.h"
#include "core/state/GlobalDatas.h"
#include "crew/science/screens/ScienePageSelectUILogic.h"
#include "engine/ui/arrange.h"
#include "engine/ui/markup.h"
#include "lobby/main/Arrival.h"
#include "lobby/showroom/DepotVehicleDatas.h"
#include "lobby/vehicles/NewDVehicleTypeSelectUILogic.h"
#include "match/MatchFuel.h"
#include "match/queue/MatchWait.h"
#include "match/team/VehicleRange.h"
#include "resources/looks/Ink.h"
#include "rules/battle/ModeFuel.h"
#include "rules/battle/TeamVehicle.h"
#include "rules/lobby/Errors.h"
#include "state/garage/vehicles/AVehicle.h"
#include "state/lobby/unlock/Refusals.h"
#include "state/match/MatchDatas.h"
#include "state/match/MatchRequests.h"
#include "state/match/ladder/SeasonDataManager.h"
#include "state/match/pve/PVEDataManager.h"
#include "state/match/queue/QueueEvents.h"
#include "state/match/team/TeamRecord.h"
#include "state/social/chat/ChatRequests.h"
#include "state/social/people/OtherRoles.h"
#include "tables/enums.h"
#include "tables/rows_match.h"
#include "tables/store.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"
#include "widgets/people/InvitFriendsUILogic.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <random>
#include <utility>

using PROTO_TEAM::stTeamMember;

namespace {

// The page of a special mode; null: it has none.
const StdPveMode* PageOf(const StdTeamMode& mode) {
  // A page without a RewardDesc has no rules to show, so it counts as none.
  const auto* page = GetMetaData<StdPveMode>(mode.battle_mode);
  return page && !page->RewardDesc.empty() ? page : nullptr;
}

// For each of ClassLimits::classes its label and its name.
constexpr std::array<std::pair<const char*, const char*>, 4> kLimitLabels{{{"LimitItem", "ID_Razi"},
                                                                           {"LimitItem1", "ID_Vavova"},
                                                                           {"LimitItem2", "ID_Helicopter"},
                                                                           {"LimitItem3", "ID_VehicleArtillery"}}};

ClassLimits LimitsOf(const TeamRecord& team) {
  std::vector<std::uint32_t> vehicles;
  // One entry for each member, repeats included, since the limits are about how many vehicles of a
  // class the team has.
  for (const stTeamMember& member : team->Members) vehicles.push_back(member.VehicleID);
  return ClassLimitsOf(team->StdModeID, vehicles);
}

// "Artillery 3 (0 to 2)"
std::string LimitText(const ClassLimits& limits, std::size_t place, const std::string& count = "{0}") {
  const ClassLimits::Of& one = limits.classes[place];
  // The parameter count is itself a format, filled first, so that ShowLimits can put a colour
  // around the number while WhyNotYet leaves it plain.
  return Format(L("ID_TeamVehicleLimit"), one.min, one.max, Format(count, one.count), L(kLimitLabels[place].second));
}

}  // namespace

void TeamRoom::LoadResource() {
  ClosesWith("BackButton");
  need("QuitTeamButton").click(this, &TeamRoom::OnQuitTeam);
  need("StarFightButton").click(this, &TeamRoom::OnStarFight);
  need("Label", mStartLabel);
  need("InviteTeamButton").click(this, &TeamRoom::OnInviteAll);
  need("TFBackground", mInviteWait);
  LoadPlaces();
  mVehicleSeletionLogic = AddSubUI<VehicleSelectionUILogic>("UserVehicleList");
  mVehicleSeletionLogic->OnSelect = {this, &TeamRoom::SendToserverChangeVehicle};
  mVehicleSeletionLogic->OnlyReady();
  mVehicleKinds = AddSubUI<NewDVehicleTypeSelectUILogic>("VehicleTypeButton");
  mTeamChatUI = AddSubUI<TeamChatUILogic>("TweenBottom");
  mTeamChatUI->Team = &Team();
  mInvitFriendUI = AddInviter();
  mInvitFriendUI->Team = &Team();
  need("OperateBox", mOperateBox);
  // A room's layout may lack these two parts. Their members then stay null, so later code tests
  // them before use.
  if (engine::FindBelow(*mRoot, "RulesButton")) need("RulesButton", mRules).click(this, &TeamRoom::OnRules);
  if (engine::FindBelow(*mRoot, "SkillPageObj")) mSkillPages = AddSubUI<ScienePageSelectUILogic>("SkillPageObj");
}

void TeamRoom::LoadPlaces() {
  // Set before the grid is bound, so that each cell gets its callbacks and its team when it is
  // made.
  mOtherPlayerList.OnNew([this](OtherPlayerItem& place) {
    place.OnInvite = {this, &TeamRoom::OnInvite};
    place.OnTap = {this, &TeamRoom::OnMember};
    place.Team = &Team();
  });
  need("PlayerGrid", mOtherPlayerList);
}

void TeamRoom::ShowUI(const Param& param) {
  Listen(Team().changed, &TeamRoom::OnTeam);
  Listen(OtherRoles::Ins().changed, &TeamRoom::OnPerson);
  Listen(VehicleEvents::Ins().OnReceiveUseingVehicle, &TeamRoom::OnTeam);
  // With no vehicle remembered, ReloadDatas hands the own one to the hall again, even if it is the
  // same as last time.
  mInHall.reset();  // the invitation may have come while they looked at another one in the garage
  Screen::ShowUI(param);
  // They may have been promoted in their last battle.
  for (const stTeamMember& member : Team()->Members)
    OtherRoles::Ins().GetOtherRoleInfo(member.MemberID, {}, true, false);
  mVehicleSeletionLogic->ShowUI({});
  mVehicleKinds->ShowUI({});
  mTeamChatUI->ShowUI({});
  // Taken out in any case, so that an old event can't appear at a later visit. It is shown only if
  // the player still waits.
  const auto missed = std::exchange(QueueEvents::Ins().missed, std::nullopt);
  if (missed && MatchDatas::Ins().Waits) ShowMatchWait(*missed);
}
void TeamRoom::HideUI() {
  // A room that is merely covered comes back, so its panels stay open.
  if (!IsCovered()) PopAllUI();  // the next team begins without the panels of this one
  mOperateBox->Close();
  mVehicleSeletionLogic->HideUI();
  mVehicleKinds->HideUI();
  mTeamChatUI->HideUI();
  if (mSkillPages) mSkillPages->HideUI();
  Screen::HideUI();
}

bool TeamRoom::IsOutdated() const { return !Team(); }

// Teams can fight one battle after another from here, so promotions are celebrated here too.
void TeamRoom::OnUpdate(float) {
  Arrival::Ins().CelebrateOver(this);
  // The bar runs from full to empty. With a pause of 15 s of which 6 s are left, it stands at 6 /
  // 15 = 0.4. If both times are equal, nothing is divided and it is empty.
  const double all = mInviteAgain - mInviteFrom;
  UpdateFillAmount(mInviteWait, all > 0 ? float(std::clamp((mInviteAgain - Clock::Now()) / all, 0.0, 1.0)) : 0);
}

void TeamRoom::OnTeam() {
  if (Team())
    ReloadDatas();
  else
    UISubsystem::CloseUI(this);
}

// A member has another name or rank, fights, or has lost the connection.
void TeamRoom::OnPerson(const std::string& role) {
  if (Team().Member(role)) ReloadDatas();
}

void TeamRoom::ShowHint(std::string text) {
  // The text is tested here before it is moved into the label, so the two steps can't change
  // places.
  if (UpdateActive("StartHint", !text.empty())) engine::ArrangeSoon(*Find<engine::Node>("StartHint")->Parent());
  UpdateLabel("StartHint", std::move(text));
}

void TeamRoom::ShowMoney(const std::vector<std::int32_t>& types) {
  // Looked up at the first call, so a room that shows no money needn't have the grid.
  if (!mMoney) need("RoleCurrencyGrid", mMoney, this);
  mMoney->ReloadDatas(types);
}

void TeamRoom::ReloadDatas() {
  const StdTeamMode* mode = Team().Mode();
  if (!mode) return;
  UpdateLabel("ModeLabel", Headline());
  ShowPlaces();
  // The result is passed on to ShowMore, so that derived rooms needn't count again.
  const ClassLimits limits = ShowLimits();
  UpdateLabel(mStartLabel, L(Team().OwnerisCaptain() ? "ID_StarFighting"
                             : Team().OwnerisReady() ? "ID_TeamReadyCancle"
                                                     : "ID_TeamReady"));
  // Empty if nothing holds the player up. The hint and the glow use the same text, so they agree.
  const std::string waitsFor = WhyNotYet();
  ShowHint(waitsFor);
  // For a ready member, the button takes their readiness back, so it doesn't glow even if nothing
  // is missing.
  UpdateActive("Glow", waitsFor.empty() && (Team().OwnerisCaptain() || !Team().OwnerisReady()));  // tap this now
  const stTeamMember* own = Team().Own();
  const auto vehicle = VehicleDatas::Ins().GetVehicleById(own ? int(own->VehicleID) : 0);
  mVehicleSeletionLogic->HighlightUserVehicle(vehicle);  // first, since the list then scrolls to it
  mVehicleSeletionLogic->FilterVehicleByVehicleGradeScore(float(mode->min_vehicle_score),
                                                          float(mode->max_vehicle_score));
  // Redraws come with every change in the team, so the hall hears only of another vehicle.
  if (mInHall != vehicle) {
    mInHall = vehicle;
    DepotVehicleDatas::Ins().KeepOwn(vehicle);
  }
  if (own && vehicle) SendNewRank(*own, *vehicle);
  if (mSkillPages) mSkillPages->ShowUI(vehicle ? int(vehicle->VehicleType()) : 0);
  if (UpdateActive("InviteTeamButton", Team().OwnerisCaptain() && GlobalConfig::Ins().EnableChat))
    engine::ArrangeSoon(*Find<engine::Node>("InviteTeamButton")->Parent());
  if (mRules && UpdateActive(mRules, PageOf(*mode) != nullptr)) engine::ArrangeSoon(*mRules->Node().Parent());
  ShowMore(limits);
}

// Sends the current state of the vehicle, since it may have been upgraded in the meantime; the server checks it again.
void TeamRoom::SendNewRank(const stTeamMember& own, const AVehicle& vehicle) {
  stTeamMember now = own;
  now.VehicleRank = std::uint32_t(vehicle.CurRank);
  // The score is compared in tenths: 7.26 becomes lround(72.6) = 73.
  now.VehicleScore = std::uint32_t(std::lround(10 * vehicle.GradeScore()));
  // Stops if the team already has this state or if it was the last one sent. Without the second
  // test, each redraw before the server's answer would send it again.
  if (TeamVehicle(now) == TeamVehicle(own) || TeamVehicle(now) == TeamVehicle(mSent)) return;
  mSent = now;
  // Only the id goes out. The new rank and score serve for the comparison above.
  DepotStageEvent::SendToServerTeamChangeVehicle(own.VehicleID);
}

std::string TeamRoom::Headline() const {
  const StdTeamMode* mode = Team().Mode();
  std::string name = WithRange(L(NameOfMode(*mode)), *mode);
  if (PVEDataManager::IsMission(mode)) name += " · " + PVEDataManager::GetPveDiffTextByDiff(int(mode->difficulty));
  // Three members in a mode for five give "3/5".
  name += Format("   {0}/{1}", Team()->Members.size(), mode->team_count);
  if (const auto cost = ModeFuel::CostOf(*mode); cost > 0) name += "   " + Format(L("ID_PveTeamCost"), cost);
  return name;
}

std::size_t TeamRoom::Places() const { return Team().Mode() ? std::size_t(Team().Mode()->team_count) : 0; }

// The captain comes first, then the others, then free places.
void TeamRoom::ShowPlaces() {
  std::vector<const stTeamMember*> places;
  for (const stTeamMember& member : Team()->Members) places.push_back(&member);
  // False sorts before true, so the captain leads. Members with an equal OrderOf keep the order of
  // the record, since the sort is stable.
  std::ranges::stable_sort(places, {},
                           [this](const stTeamMember* one) { return std::pair(one->IsCaptain != 1, OrderOf(*one)); });
  // Adds null pointers, which the cells show as free places. Three members and five places give
  // two of them; if there are more members than places, max keeps them all.
  places.resize(std::max(places.size(), Places()));
  // Count still gives the old size here. With the same size the list keeps its place, otherwise it
  // is laid out anew.
  const bool sameSize = mOtherPlayerList.Count() == int(places.size());  // somebody came, left or is ready
  mOtherPlayerList.Show(std::move(places), &OtherPlayerItem::ReloadDatas, sameSize ? kKeepPlace : WrapReload());
}

ClassLimits TeamRoom::ShowLimits() {
  const ClassLimits limits = LimitsOf(Team());
  UpdateActive("Limits", limits.limited);
  for (std::size_t i = 0; i < kLimitLabels.size(); ++i)
    UpdateLabel(
        kLimitLabels[i].first,
        LimitText(limits, i, engine::InColor("{0}", UICommonUtil::Ink(limits.classes[i].Met() ? "good" : "bad"))));
  return limits;
}

std::string TeamRoom::WhyClosed(const StdTeamMode& mode) const {
  return PVEDataManager::IsMission(&mode) ? PVEDataManager::Ins().WhyClosed(std::uint32_t(mode.battle_mode)) : "";
}

// Returns the first obstacle, or an empty text. What stops the player themselves comes first: a
// closed mission, then a vehicle that doesn't fit or is still in battle. Only the captain goes on
// to the other members and the class limits.
std::string TeamRoom::WhyNotYet() const {
  const StdTeamMode* mode = Team().Mode();
  const stTeamMember* own = Team().Own();
  if (!mode) return {};
  if (std::string closed = WhyClosed(*mode); !closed.empty()) return closed;
  if (own && Fights(*own) && !HasVehicleFor(*mode, *own)) return L("ID_PleaseSelectVehicle");
  // They have left a battle early. The list below has their other vehicles.
  const auto vehicle = own && Fights(*own) ? VehicleDatas::Ins().GetVehicleById(int(own->VehicleID)) : nullptr;
  if (vehicle && vehicle->VehicleUseing) return L("ID_InBattle");
  if (!Team().OwnerisCaptain()) return {};
  for (const stTeamMember& member : Team()->Members) {
    // Passes over those who don't fight, the captain, and ready members with a fitting vehicle. A
    // ready member whose vehicle doesn't fit still holds up the team.
    if (!Fights(member) || member.IsCaptain == 1 || (member.IsReady == 1 && HasVehicleFor(*mode, member))) continue;
    const auto who = OtherRoles::Ins().GetOtherRoleInfo(member.MemberID);
    // A name that isn't known yet is left empty until OtherRoles reports it and OnPerson redraws.
    return Format(L("ID_TeamWaitsFor"), who ? std::string(who->about.RoleName) : "");
  }
  const ClassLimits limits = LimitsOf(Team());
  for (std::size_t i = 0; limits.limited && i < limits.classes.size(); ++i)
    if (!limits.classes[i].Met()) return LimitText(limits, i);
  return {};
}

// ---- buttons

void TeamRoom::OnStarFight() {
  // True if the tap leads towards a battle. A member who takes their readiness back skips the
  // checks of fuel and credit.
  const bool declares = Team().OwnerisCaptain() || !Team().OwnerisReady();
  const StdTeamMode* mode = Team().Mode();
  if (mode && declares && !MatchFuel::Need(*mode)) return;
  if (mode && declares && EMatchMode(mode->battle_mode) == EMatchMode::EMatchModeLadder &&
      !GlobalDatas::Datas().CreditEnough())
    return UIHelper::ShowToast({.mDesc = UICommon::TextOfRefusal(eTeam_Credit)});
  // Asks who is captain when it runs and not when it is made, so a change in between counts.
  const VoidFunctionCallback go{*this, [this] {
                                  if (Team().OwnerisCaptain())
                                    Fight();
                                  else
                                    DepotStageEvent::SendToServerTeamReady();
                                }};
  SeasonDataManager::CheckRankSeasonIsEnd(mode && declares ? mode->battle_mode : 0, go);
}
void TeamRoom::Fight() { DepotStageEvent::SendToServerTeamMatchEnter(); }
// Players who were invited may not know the mode.
void TeamRoom::OnRules() {
  const StdTeamMode* mode = Team().Mode();
  if (const StdPveMode* page = mode ? PageOf(*mode) : nullptr)
    UIHelper::ShowRuleDes({.Title = L(page->name), .Rule = L(page->RewardDesc)});
}
// The room stays open until the server's answer ends the team and OnTeam closes it.
void TeamRoom::OnQuitTeam() { DepotStageEvent::SendToServerExitTeam(); }
void TeamRoom::OnInvite() { PushUIBase(mInvitFriendUI); }

Ref<InvitFriendsUILogic> TeamRoom::AddInviter() { return AddSubUI<InvitFriendsUILogic>("InvitFriend"); }

// Who taps their own place wants another vehicle, from the list below.
void TeamRoom::OnMember(const OtherPlayerItem& place) {
  if (GlobalDatas::Datas().IsSelf(place.MemberID()))
    MayChangeVehicle();
  else
    OpenMenu(place.MemberID(), place.GetItemObj());
}
void TeamRoom::OpenMenu(const std::string& role, const Ref<engine::Node>& beside,
                        std::vector<PlayerOperateBox::Further> more) {
  if (role == GlobalDatas::Datas().Uid) return;
  if (Team().OwnerisCaptain())
    more.insert(more.begin(), {"ID_MakeCaptain", &DepotStageEvent::SendToServerTeamChangeCaptain});
  mOperateBox->Open(role, "", beside, std::move(more));
}

// Any player who reads the line can join, as long as the server knows the token.
void TeamRoom::OnInviteAll() {
  const StdTeamMode* mode = Team().Mode();
  if (!mode) return;
  if (Clock::Now() < mInviteAgain) return UIHelper::ShowToast({L("ID_InvitSendCD")});
  const bool isRoom = EMatchMode(mode->battle_mode) == EMatchMode::EMatchModeCustom;
  // Custom rooms draw from 1500 to 3499 and other teams from 251 to 1248, so the two ranges don't
  // overlap.
  const std::uint32_t token = isRoom ? 1500 + std::random_device()() % 2000 : 251 + std::random_device()() % 998;
  // Sent before the line, so that the server hears of the token before anybody can tap the link.
  DepotStageEvent::SendToServerTeamInvitationToken(token);
  const std::string hard = PVEDataManager::IsMission(mode) ? PVEDataManager::DifficultyId(int(mode->difficulty)) : "";
  const std::string name = NameOfMode(*mode) + (hard.empty() ? "" : " · " + hard);
  const std::string about = Format("{0}  {1}/{2}  ", WithRange(name, *mode, "  "), Team()->Members.size(), Places());
  Announce(ChatLink::Write(about, isRoom ? "ID_AddFreedomRoom" : "ID_AddTeam", InviteLink(token)));
  mInviteFrom = Clock::Now();
  constexpr double kRoomPause = 15;  // s; tables needn't have one for custom rooms
  // Team_invited is in milliseconds, so 20000 gives a pause of 20 s.
  mInviteAgain = mInviteFrom + (isRoom ? kRoomPause : double(mode->Team_invited) / 1000);
  UIHelper::ShowToast({L("ID_InvitSendedChat")});
}
void TeamRoom::Announce(const std::string& line) const {
  DepotStageEvent::SendWorldChatMsgToServer(line, WorldChatMsgType::TeamInvite);
}
ChatLink::Fields TeamRoom::InviteLink(std::uint32_t token) const {
  // TeamChatLinks relies on this order and on there being three fields.
  return {"ZDYQ", std::to_string(token), GlobalDatas::Datas().Uid};
}

bool TeamRoom::MayChangeVehicle() const {
  // A ready member must take their readiness back first. The captain counts as ready too, but may
  // still change. The tip is shown here, so callers only have to stop.
  const bool fixed = Team().OwnerisReady() && !Team().OwnerisCaptain();
  if (fixed) UIHelper::ShowToast({L("ID_ChangeVehicleReadyTip")});
  return !fixed;
}
void TeamRoom::SendToserverChangeVehicle(VehicleDatas::Vehicle vehicle) {
  if (!vehicle) return;
  if (!MayChangeVehicle()) return ReloadDatas();  // the list selects the old vehicle again
  // The own place shows the new vehicle once the server's answer has reached the record.
  DepotStageEvent::SendToServerTeamChangeVehicle(std::uint32_t(vehicle->Id()));
}
