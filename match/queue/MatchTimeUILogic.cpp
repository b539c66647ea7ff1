/*
 * Runs the screen on which a single player chooses a mode, and on which the search for a battle is
 * then shown. mChooses tells which half is visible: the mode cards with offers and skill pages, or
 * the search panel. ShowUI decides by the GamePlayType with which the screen is opened, and the
 * server's answer to a request leads to the search through ShowMatchTime. The effects of the
 * search follow from the wait kept by MatchWait, which OnUpdate compares with the state of the
 * last frame.
 */
#include "match/queue/MatchTimeUILogic.h"

#include "base/Format.h"
#include "core/state/GlobalDatas.h"
#include "crew/science/screens/ScienePageSelectUILogic.h"
#include "lobby/showroom/DepotVehicleDatas.h"
#include "protocol/PROTO_ITEMPACK.h"
#include "resources/GamePathHelper.h"
#include "state/activities/career/CareerManager.h"
#include "state/garage/vehicles/SelectedVehicle.h"
#include "state/lobby/unlock/FunctionUnlockManager.h"
#include "state/match/MatchDatas.h"
#include "state/match/MatchRequests.h"
#include "state/match/ladder/SeasonDataManager.h"
#include "state/match/pve/PVEDataManager.h"
#include "state/match/queue/QueueEvents.h"
#include "tables/enums.h"
#include "tables/rows_match.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/motion/Effects.h"
#include "ui/motion/TweenPlayback.h"
#include "widgets/UIHelper.h"
#include "widgets/teams/TeamRooms.h"

#include <algorithm>
#include <utility>

using namespace PROTO_TEAM;

namespace {

// The modes in the choice for single players, including locked ones.
std::vector<const StdRoomMatchMode*> SingleModes() {
  std::vector<const StdRoomMatchMode*> rows;
  for (const StdRoomMatchMode& row : GetMetaDataMap<StdRoomMatchMode>())
    if (row.choosecontrol == 1) rows.push_back(&row);
  // ShowModes finds a card by its place in this list, so the cards and the search there need the
  // same fixed order.
  std::ranges::sort(rows, {}, &StdRoomMatchMode::id);
  return rows;
}

}  // namespace

MatchTimeUILogic::MatchTimeUILogic() : MatchWait({"TimeLabel", "CancleButton", "VehicleIcon", "SelectVehicleName"}) {}

void MatchTimeUILogic::LoadResource() {
  MatchWait::LoadResource();
  ClosesWith("CloseButton", &MatchTimeUILogic::OnQuitMatch);
  need("Mask").click(this, &MatchTimeUILogic::OnQuitMatch);
  need("MapDescribe", mCurMatchDescribe);
  // Has to be set before the first Refresh, which reports its first page at once.
  mCurMatchDescribe->RefreshNextDescribeCallBack = {*this, [this](const StdRoomMatchDescribe& page) {
                                                      UpdateLabel("FightModeName", L(page.name));
                                                      UpdateLabel("FightModeDes", L(page.describe));
                                                      UpdateActive("LimitSprite", !page.icon.empty());
                                                      UpdateSprite("LimitSprite", page.icon);
                                                    }};
  need("ModeGrid", mModes);
  // The cards share one wait, so whichever is clicked, the screen has a single request to follow.
  mModes.OnNew([this](MatchModeProfile& card) {
    mAnswer.Holds(card.GetItemObj());
    card.wait = &mAnswer;
  });
  need("NextGradeRewards", mNextRewards);
  need("CreditHelpButton").click({*this, [this](const Ref<engine::Node>&) {
                                    constexpr double kTipTime = 3;  // s in which the explanation is visible
                                    UpdateActive("CreditTips", true);
                                    After(kTipTime, [this] { UpdateActive("CreditTips", false); });
                                  }});
  mBattleSellUI = AddSubUI<BattleSellUILogic>("FastBugObj");
  need("RoleCurrencyGrid", mMoney, this);
  mMoney->ReloadDatas({PROTO_ITEMPACK::CurrencyType_Gold});  // for those offers
  mPages = AddSubUI<ScienePageSelectUILogic>("SkillPageObj");
}

void MatchTimeUILogic::ShowUI(const Param& param) {
  Listen(QueueEvents::Ins().OnReceiveMatchTeamMatchEnter, &MatchTimeUILogic::OnMatchTeamMatchEnter);
  Listen(PVEDataManager::Ins().OnChange, &MatchTimeUILogic::ReloadDatas);
  // Cleared before the base class shows the screen, so that ReloadDatas doesn't redraw the cards
  // before the new type has been looked at.
  if (param) mChooses = false;
  MatchWait::ShowUI(param);
  if (!param) {  // the screen is only uncovered again: the player may have bought gold for the offers
    if (mChooses) mBattleSellUI->ShowUI({});
    return ShowPages();
  }
  const auto type = DataAs<GamePlayType>(param);
  EndWait();
  for (const char* effect : {"RadarPrompt", "Cancelling", "CancelScan"})  // of the last search
    UIHelper::PlayParitcle(Find<engine::Node>(effect), false);
  // ShowModes runs for a single game only, and may request a battle itself. It then returns false,
  // and the search panel is shown instead of the choice.
  mChooses = type == GamePlayType::Single_Game && ShowModes();
  UpdateActive("ModeSelect", mChooses);
  UpdateActive("MatchTimeMode", !mChooses);
  ShowPages();
  if (mChooses) return mBattleSellUI->ShowUI({});
  const bool again = type == GamePlayType::Again_Game;
  // For the three types named here the server's answer is still to come. For the others
  // MatchTeamCancel already says whether the player can cancel.
  const bool asked = type != GamePlayType::Single_Game && type != GamePlayType::Guide_Game && !again;
  if (!asked) MatchDatas::Ins().SingleVehicle = 0;  // not that of the last battle: the selected one fights
  ShowMatchTime(asked && MatchDatas::Ins().MatchTeamCancel);
  if (!asked) {
    // ShowMatchTime has just begun a wait, and OnQuitMatch closes the screen only without one. The
    // answer begins it again through OnMatchTeamMatchEnter.
    EndWait();                    // the player can leave until the server has answered
    constexpr double kUsual = 2;  // s in which it does so
    After(kUsual, [this] {
      // If the answer came in the meantime, its CanCancel governs the button, which must not be
      // overridden here.
      if (!Waits()) UpdateActive("CancleButton", true);
    });
  }
  if (!again) return;
  // Must come before Fight: if there is nothing to ask, the request may go out within that call,
  // and its callback shows the panel again. Cancelling closes the screen, as there is no choice to
  // return to.
  UpdateActive("MatchTimeMode", false);  // if there is a question first, the search hasn't begun
  MatchModeProfile::Fight(MatchDatas::Ins().SingleModeSelect, {},
                          {*this, [this] { UpdateActive("MatchTimeMode", true); }}, {*this, [this] { Close(); }});
}

void MatchTimeUILogic::HideUI() {
  mPages->HideUI();
  MatchWait::HideUI();
}

// While the player chooses a mode: the selected vehicle, and its skill pages.
void MatchTimeUILogic::ShowPages() {
  const auto vehicle = SelectedVehicle::Ins().Get();
  if (mChooses) DepotVehicleDatas::Ins().KeepOwn();  // a task may have led here from the garage
  // Passes 0 as the vehicle type while no mode is being chosen or no vehicle is selected.
  mPages->ShowUI(mChooses && vehicle ? int(vehicle->VehicleType()) : 0);
}

// False if only one mode is unlocked: its battle has been requested already.
bool MatchTimeUILogic::ShowModes() {
  UpdateActive("CreditTips", false);
  // The cards must exist before the only open one can be used below.
  ShowCards();
  const auto rows = SingleModes();
  const auto open = std::ranges::find_if(rows, [](const auto* row) { return MatchModeProfile::IsOpen(*row); });
  if (rows.empty() || std::ranges::count_if(rows, [](const auto* row) { return MatchModeProfile::IsOpen(*row); }) > 1)
    return true;
  // The distance from the start of the list is the index of the card: if just the third mode is
  // open, it is 2. Going through the card's click handler keeps the same checks and questions as a
  // real click.
  if (open != rows.end())
    mModes.Each([&](MatchModeProfile& card, int index) {
      if (index == open - rows.begin()) card.OnSendSelectMatchMode();
    });
  return false;
}

void MatchTimeUILogic::ShowCards() {
  constexpr auto kRanked = int(FunctionType::HighLadderBattle);
  // Credit matters for ranked battles alone, so it stays hidden until they are unlocked.
  UpdateActive("CreditParent", FunctionUnlockManager::QueryFunctionUnlockState(kRanked));
  UpdateLabel("CreditLabel", Format(L("ID_MatchCredit"), GlobalDatas::Datas().Credit));
  mModes.Show(SingleModes(), &MatchModeProfile::ReloadDatas);
}
void MatchTimeUILogic::ReloadDatas() {
  // Changes also arrive during a search, when the cards are hidden.
  if (mChooses) ShowCards();
}

// The mode of the team room goes before the player's own choice. An id that isn't in the table
// falls back to row 1; the result is null if that is missing too, so callers must check.
const StdRoomMatchMode* MatchTimeUILogic::CurrentMode() const {
  const TeamRoomKind* room = OwnTeamRoom();
  const StdTeamMode* team = room ? room->team().Mode() : nullptr;
  const auto* row =
      GetMetaData<StdRoomMatchMode>(team ? team->battle_mode : std::int64_t(MatchDatas::Ins().SingleModeSelect));
  return row ? row : GetMetaData<StdRoomMatchMode>(1);
}

// Reached from ShowUI and from the server's answer, so it closes the choice itself, whether or not
// it was open.
void MatchTimeUILogic::ShowMatchTime(bool canCancel) {
  mChooses = false;
  mBattleSellUI->HideUI();
  mPages->HideUI();
  UpdateActive("ModeSelect", false);
  constexpr int kPanelTween = 5;  // tween group
  // After the choice of a mode the panels slide in. Otherwise they come with the screen.
  if (UpdateActive("MatchTimeMode", true))
    UICommonUtil::PlayTweenByTarget(Find<engine::Node>("MatchTimeMode"), kPanelTween, {.includeInactive = true});
  // Begun before the mode is looked up, so the wait runs even if there is no row to describe it.
  BeginWait(canCancel);
  const StdRoomMatchMode* mode = CurrentMode();
  if (!mode) return;
  UpdateLabel("FightModeName", L(mode->name));
  UpdateLabel("CurModeDesLabel", L(mode->desc));
  // These two are cleared before Refresh below, whose first page fills them again. The other way
  // round, the page's text would be wiped.
  UpdateLabel("FightModeDes", "");  // empty if the mode has no pages
  UpdateActive("LimitSprite", false);
  const Seasons* season = CareerManager::Ins().GetCurSeason();
  UpdateActive("SeasonLabel", season != nullptr);
  UpdateLabel("SeasonLabel", season ? L(season->DisplayName) : "");
  ShowNextGrade(EMatchMode(mode->id) == EMatchMode::EMatchModeLadder);
  mCurMatchDescribe->Refresh(*mode);
  // Having exactly the cost is enough. The result only selects one of two hints and doesn't stop
  // the search.
  const bool energy = std::int64_t(GlobalDatas::Datas().Medals) >= mode->cost_energy;
  UpdateActive("NoEnergyCostTips", !energy);
  UpdateActive("TipsLabel", energy);
}

// In ranked battles the next grade and its rewards replace the mode's description.
void MatchTimeUILogic::ShowNextGrade(bool ladder) {
  const SeasonDataManager& season = SeasonDataManager::Ins();
  // The team's standing counts only if the season data says so and there are teammates; otherwise
  // it is the player's own.
  const bool team = season.IsSingleOrTeam && HasTeammates();
  const auto next = ladder ? season.NextLadderGradeSportData(team ? season.Team : season.Alone) : std::nullopt;
  UpdateActive("NextGrade", next.has_value());
  // Also shown in ranked battles if there is no next grade.
  UpdateActive("CurModeDesLabel", !next);
  if (!next) return;
  UpdateTexture("NextGradeIcon", GamePathHelper::GetIconPath(next->icon));
  UpdateLabel("NextGradeName", Format(L("ID_LadderNext"), next->name));
  UpdateLabel("NextGradeScore", next->text);
  mNextRewards.Show(next->rewards, &PublicRewardItem::ShowReward);
}

void MatchTimeUILogic::OnUpdate(float seconds) {
  if (Counts()) mCurMatchDescribe->Update();
  const bool searches = Waits() && Counts();
  // exchange stores the new state and returns the old one, so the effects are switched only when
  // it changes, not restarted in every frame.
  if (std::exchange(mSearches, searches) != searches) {
    for (const char* effect : {"Searching", "Countdown", "SparksBelow", "SparksTop", "SparksBottom"})
      UIHelper::PlayParitcle(Find<engine::Node>(effect), searches);
    // A wait that goes on without counting is being cancelled: the search effects stop and these
    // start. Once the wait is over as well, both groups are off.
    for (const char* effect : {"Cancelling", "CancelScan"})
      UIHelper::PlayParitcle(Find<engine::Node>(effect), Waits() && !searches);
  }
  MatchWait::OnUpdate(seconds);
}

void MatchTimeUILogic::OnQuitMatch() {
  // During a wait the close button and the mask do nothing, so a running search can't be left
  // behind by a stray click.
  if (!Waits()) Close();
}

// ---- messages of the server

void MatchTimeUILogic::OnMatchTeamMatchEnter(const TSM_TEAM_MATCH_ENTER& answer) {
  if (answer.Error == 0) return ShowMatchTime(answer.CanCancel);
  // After a refusal the player can pick another mode if the cards are still open. Without them
  // nothing is left to wait for.
  if (!mChooses) Close();
}

void MatchTimeUILogic::OnMatchTeamFightStart(const TSM_TEAM_FIGHT_START& fight) {
  MatchWait::OnMatchTeamFightStart(fight);
  // Keeps playing until ShowUI stops it at the next opening with a type.
  UIHelper::PlayParitcle(Find<engine::Node>("RadarPrompt"), true);
}
