#include "match/team/MatchTeamUILogic.h"

#include "base/Clock.h"
#include "base/Format.h"
#include "engine/ui/arrange.h"
#include "match/team/VehicleRange.h"
#include "protocol/PROTO_ITEMPACK.h"
#include "resources/GamePathHelper.h"
#include "state/activities/double/DoubleRewards.h"
#include "state/lobby/unlock/FunctionUnlockManager.h"
#include "state/match/MatchDatas.h"
#include "state/match/MatchRequests.h"
#include "state/match/pve/PVEDataManager.h"
#include "tables/rows_battle.h"
#include "tables/rows_match.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"
#include "widgets/teams/TeamRooms.h"

#include <algorithm>
#include <cmath>
#include <tuple>
#include <utility>

using PROTO_TEAM::stTeamMember;

namespace {
constexpr double kCaptainTimeout = 20;  // s until a ready team acts without its captain
constexpr std::size_t kLargeTeam = 4;
TeamRecord& Record() { return MatchDatas::Ins().mTeamInfodata; }

// How many rewards this mission still brings today, if the server counts them, and the player's cards that count in it
// alone.
std::string AboutRewards(const StdTeamMode& mode) {
  const PVEDataManager& pve = PVEDataManager::Ins();
  const auto battle = std::uint32_t(mode.battle_mode);
  const std::uint32_t left = pve.GetPveSurplusTimes(battle);
  std::string about = left ? Format(L("ID_PveRewardsLeft"), left) : pve.IsSpent(battle) ? L("ID_PveRestTips") : "";
  const std::string cards = PVEBattleSellUILogic::Further(EMatchMode(mode.battle_mode), int(mode.difficulty));
  if (!cards.empty()) about += (about.empty() ? "" : "\n") + cards;
  return about;
}
}  // namespace

bool MatchTeamUILogic::B_IsTeam() { return bool(Record()); }
bool MatchTeamUILogic::IsTeam() { return Record().IsTeam(); }
bool MatchTeamUILogic::OwnerisCaptain() { return Record().OwnerisCaptain(); }
bool MatchTeamUILogic::OwnerisReady() { return Record().OwnerisReady(); }

// ---- MatchTeamUILogic: the room of a team

TeamRecord& MatchTeamUILogic::Team() const { return Record(); }
// Teams for the guild war have the same record, but a room of their own.
bool MatchTeamUILogic::IsOutdated() const {
  return OwnTeamRoom() != &TeamRoomOf(std::int64_t(EMatchMode::EMatchModeNormal));
}

void MatchTeamUILogic::LoadResource() {
  TeamRoom::LoadResource();
  need("ModeButton").click(this, &MatchTeamUILogic::OnModeSelection);
  mModes = AddSubUI<WidgetDropDown>("Modes");
  mModes->RegeditDropDownSelectHandler({this, &MatchTeamUILogic::OnMode});
  need("ShowHideButton").click(this, &MatchTeamUILogic::OnOffers);
  mBattleSellUI = AddSubUI<BattleSellUILogic>("FastBugObj");
  mMissionCards = AddSubUI<PVEBattleSellUILogic>("FightReady");
}

void MatchTeamUILogic::ShowUI(const Param& param) {
  // The countdown begins again, such as after a cancelled search. That of a mission goes on: all see the same one.
  mAllReady = mActsAt != 0 && PVEDataManager::IsMission(Record().Mode());
  TeamRoom::ShowUI(param);
  UpdateActive("ShowHideButton",
               FunctionUnlockManager::QueryFunctionUnlockState(std::int32_t(FunctionType::BeforeBattle)));
  Listen(DoubleRewards::Ins().OnReceiveDoubleRewardCallBack, &MatchTeamUILogic::ShowOffers);
  Listen(PVEDataManager::Ins().OnChange, &MatchTeamUILogic::ReloadDatas);  // the missions that are left today
  if (std::exchange(mOffers, false) && IsCovered()) OnOffers();            // the player has fetched gold for them
}
void MatchTeamUILogic::HideUI() {
  mOffers = mBattleSellUI->IsVisible();
  mModes->HideUI();
  mBattleSellUI->HideUI();
  TeamRoom::HideUI();
}

// For missions, the button shows the card that the player has bought.
void MatchTeamUILogic::ShowOffers() {
  const bool mission = PVEDataManager::IsMission(Record().Mode());
  const StdmobilizationPve* held = mission ? PVEBattleSellUILogic::Held() : nullptr;
  UpdateLabel("ShowHideButton", mission ? PVEBattleSellUILogic::NameOfHeld() : L("ID_TopChallengeDay4"));
  UpdateNormalSprite(Find<engine::Button>("ShowHideButton"), held ? "tab.on" : "button.quiet");
  UpdateActive("HeldCard", held != nullptr);
  if (held) UpdateTexture("HeldCard", GamePathHelper::GetIconPath(held->icon));
  UpdateActive("Rewards", mission);
  if (mission) UpdateLabel("FreadinfoLabel", AboutRewards(*Record().Mode()));
}

// The offers replace the chat while they are open.
void MatchTeamUILogic::OnOffers() {
  if (PVEDataManager::IsMission(Record().Mode())) return PushUIBase(mMissionCards);
  mBattleSellUI->IsVisible() ? mBattleSellUI->HideUI() : mBattleSellUI->ShowUI({});
  ShowChat(!mBattleSellUI->IsVisible());
}

void MatchTeamUILogic::ShowMore(const ClassLimits& limits) {
  using namespace PROTO_ITEMPACK;
  ShowMoney(PVEDataManager::IsMission(Record().Mode())
                ? std::vector<std::int32_t>{CurrencyType_Medals, CurrencyType_Gold}
                : std::vector<std::int32_t>{CurrencyType_Gold});
  ShowOffers();
  ShowModes();
  const bool before = std::exchange(mAllReady, JudgAllPlayerIsReady(limits));
  mShownLeft = -1;  // the hint has been written again
  if (!mAllReady) mActsAt = 0;
  if (!mAllReady || before) return;
  mActsAt = Clock::Now() + kCaptainTimeout;
  After(kCaptainTimeout, [this, at = mActsAt] {
    if (at == mActsAt) ActForCaptain();
  });
}

// ---- the captain's choice

// For teams in battles against other players: normal and ranked ones, and their ranges of vehicle scores; for teams in
// missions the difficulties.
std::vector<const StdTeamMode*> MatchTeamUILogic::Modes() const {
  std::vector<const StdTeamMode*> modes;
  const StdTeamMode* now = Record().Mode();
  for (const StdTeamMode& row : GetMetaDataMap<StdTeamMode>())
    if (PVEDataManager::IsMission(now)) {
      if (row.battle_mode == now->battle_mode) modes.push_back(&row);
    } else if (const auto mode = EMatchMode(row.battle_mode);
               mode == EMatchMode::EMatchModeNormal ||
               (mode == EMatchMode::EMatchModeLadder &&
                FunctionUnlockManager::QueryFunctionUnlockState(std::int32_t(FunctionType::HighLadderBattle))))
      modes.push_back(&row);
  std::ranges::sort(modes, {}, [](const StdTeamMode* row) {
    return std::tuple(row->max_vehicle_score, row->difficulty, row->mode_id);
  });
  return modes;
}

void MatchTeamUILogic::ShowModes() {
  const auto nameOf = [](const StdTeamMode& mode) {
    return PVEDataManager::IsMission(&mode) ? PVEDataManager::GetPveDiffTextByDiff(int(mode.difficulty))
                                            : WithRange(L(NameOfMode(mode)), mode, " ");
  };
  std::vector<DropDownData> entries;
  if (OwnerisCaptain())
    for (const StdTeamMode* mode : Modes()) entries.push_back({nameOf(*mode), int(mode->mode_id)});
  const bool chooses = entries.size() > 1;
  if (UpdateActive("ModeSelection", chooses)) engine::ArrangeSoon(*Find<engine::Node>("ModeSelection")->Parent());
  if (!chooses) return mModes->HideUI();
  mModes->SetData(entries);
  mModes->ShowSelectItem(int(Record()->StdModeID));
  UpdateLabel("ModeChoice", nameOf(*Record().Mode()));
}

void MatchTeamUILogic::OnModeSelection() {
  if (mModes->IsVisible()) return mModes->HideUI();
  ShowModes();  // the player may have been promoted
  mModes->ShowUI({});
}
void MatchTeamUILogic::OnMode(const std::string&, int mode) {
  if (std::cmp_not_equal(mode, Record()->StdModeID)) DepotStageEvent::SendToServerTeamChangeMode(std::uint32_t(mode));
}

bool MatchTeamUILogic::JudgAllPlayerIsReady(const ClassLimits& limits) const {
  const auto& members = Record()->Members;
  const StdTeamMode* mode = Record().Mode();
  const bool mission = PVEDataManager::IsMission(mode);
  if (mission && !PVEDataManager::Ins().WhyClosed(std::uint32_t(mode->battle_mode)).empty()) return false;
  const auto ready = [mode](const stTeamMember& one) {
    return one.IsCaptain == 1 || (one.IsReady == 1 && HasVehicleFor(*mode, one));
  };
  return mode && members.size() >= (mission ? std::size_t(mode->team_count) : kLargeTeam) && limits.Met() &&
         std::ranges::all_of(members, ready);
}

void MatchTeamUILogic::OnUpdate(float seconds) {
  TeamRoom::OnUpdate(seconds);
  const bool mission = PVEDataManager::IsMission(Record().Mode());
  if (mActsAt == 0 || (!mission && !OwnerisCaptain())) return;
  const int left = int(std::ceil(mActsAt - Clock::Now()));
  if (left > 0 && std::exchange(mShownLeft, left) != left)
    ShowHint(Format(L(mission ? "ID_AllReadyTip" : "ID_MatchTeamReadyTip"), left));
}

// A ready team doesn't wait long for its captain, who may be on another screen: a mission then starts, for which all
// see the countdown; if it may be too hard for a member, the captain is asked first. In other modes the captain leaves
// the team.
void MatchTeamUILogic::ActForCaptain() {
  StopCountdown();
  if (!OwnerisCaptain() || !JudgAllPlayerIsReady(ShowLimits())) return;
  if (PVEDataManager::IsMission(Record().Mode())) return Fight();
  DepotStageEvent::SendToServerExitTeam();
  UIHelper::ShowToast({L("ID_TeamLeaderKicked")});
}
void MatchTeamUILogic::StopCountdown() {
  if (std::exchange(mActsAt, 0) != 0) ShowHint("");
}

// ---- starting missions

// Asks the captain first if the team isn't full, or if the mission may be too hard for a member.
void MatchTeamUILogic::Fight() {
  const bool counted = mActsAt != 0;
  StopCountdown();
  const StdTeamMode* mode = Record().Mode();
  if (!PVEDataManager::IsMission(mode)) return TeamRoom::Fight();
  if (const std::string why = WhyNotYet(); !why.empty()) return UIHelper::ShowToast({why});
  const bool few = Record()->Members.size() < std::size_t(mode->team_count), green = HasGreenhorns();
  if (!few && !green) return TeamRoom::Fight();
  if (counted) DepotStageEvent::SendToServerTeamReady();  // the captain may cancel, and all see the countdown
  const char* const question = !green ? "ID_PveTeamNoFull" : few ? "ID_PveStartTipFew" : "ID_PveStartTip";
  UIHelper::PushDialog({.Desc = Format(L(question), PVEDataManager::GetPveDiffTextByDiff(int(mode->difficulty) - 1)),
                        .OKStr = L("ID_OK"),
                        .OKCallback = {*this, [this] { TeamRoom::Fight(); }},
                        .CancelStr = L("ID_Cancel")});
}

// Whether a member has won neither on this difficulty nor on the one below it.
bool MatchTeamUILogic::HasGreenhorns() const {
  const auto now = std::size_t(Record().Mode()->difficulty - 1);
  return now > 0 && std::ranges::any_of(Record()->Members, [now](const stTeamMember& one) {
           return now < one.PveFightCount.size() && one.PveFightCount[now - 1] == 0 && one.PveFightCount[now] == 0;
         });
}
