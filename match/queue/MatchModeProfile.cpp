/*
 * Draws the card of a battle mode and leads from a click on it to the request for a battle. The
 * click first passes the checks for rank, the tower's own screen, the daily limit and the team,
 * and then goes to Fight, which screens can also call without a card. Fight may put questions to
 * the player before it stores the mode and sends the request. The mode stored there in the
 * preferences is what CanRepeat later compares with.
 */
#include "match/queue/MatchModeProfile.h"

#include "base/Format.h"
#include "core/setting/GamePrefs.h"
#include "core/state/GlobalDatas.h"
#include "net/wait/AnswerWait.h"
#include "resources/GamePathHelper.h"
#include "resources/looks/Quality.h"
#include "rules/battle/ModeFunctions.h"
#include "state/activities/challenge/ChallengeActivityManger.h"
#include "state/garage/vehicles/SelectedVehicle.h"
#include "state/lobby/unlock/FunctionUnlockManager.h"
#include "state/lobby/unlock/Refusals.h"
#include "state/match/MatchDatas.h"
#include "state/match/MatchRequests.h"
#include "state/match/ladder/SeasonDataManager.h"
#include "state/match/pve/PVEDataManager.h"
#include "tables/enums.h"
#include "tables/rows_match.h"
#include "tables/store.h"
#include "ui/UISoundPlayer.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/motion/Effects.h"
#include "widgets/UIHelper.h"
#include "widgets/UIUnlockStateSwitcher.h"
#include "widgets/jumps/UICommon.h"

#include <algorithm>

class TowerOfChallengeUILogic;

namespace {

// The Uid is part of the key, so accounts that share a device each keep their own last mode.
std::string LastKey() { return GlobalDatas::Datas().Uid + "_LastMode"; }

constexpr bool IsLadder(const StdRoomMatchMode& row) { return EMatchMode(row.id) == EMatchMode::EMatchModeLadder; }
// Battles for bases, which are limited to a few per day.
constexpr bool IsBases(const StdRoomMatchMode& row) { return EMatchMode(row.id) == EMatchMode::EMatchModePVPDefend; }
std::uint32_t LeftToday(const StdRoomMatchMode& row) {
  return PVEDataManager::Ins().GetPveSurplusTimes(std::uint32_t(row.id));
}
// Only battles for bases can be used up; for other modes the count is not even asked for.
bool IsSpentToday(const StdRoomMatchMode& row) { return IsBases(row) && LeftToday(row) == 0; }
bool HasCreditFor(const StdRoomMatchMode& row) { return !IsLadder(row) || GlobalDatas::Datas().CreditEnough(); }

// Whether the player has selected the peak event's vehicle without having a task of the event, though one is open.
bool LacksPeakTask() {
  // All of it must hold for the warning to make sense. If no task can be accepted at the moment,
  // the player couldn't act on it, so there is none. std::cmp_equal compares the ids by value even
  // if one is signed and the other isn't.
  const ChallengeActivityManger& event = ChallengeActivityManger::Ins();
  const auto vehicle = SelectedVehicle::Ins().Get();
  return event.CanPlay() && !event.CurChallengeTask() && vehicle &&
         std::cmp_equal(vehicle->Id(), event.CountLimitStdVehicleID) &&
         std::ranges::any_of(event.AllTaskList, [&event](const auto& task) { return event.CanAccept(task); });
}

}  // namespace

bool MatchModeProfile::IsOpen(const StdRoomMatchMode& row) {
  return FunctionUnlockManager::QueryFunctionUnlockState(std::int32_t(FunctionOfMode(EMatchMode(row.id))));
}

bool MatchModeProfile::CanRepeat(EMatchMode mode) {
  const auto* row = GetMetaData<StdRoomMatchMode>(std::int64_t(mode));
  // The stored mode is just a memory: rank, battles left today and credit are looked at again. The
  // check of row has to come first, as the later ones dereference it.
  return row && GamePrefs::GetIntValue(LastKey()) == int(mode) && IsOpen(*row) && !IsSpentToday(*row) &&
         HasCreditFor(*row);
}

void MatchModeProfile::LoadUI() {
  AddWidgetClickCallback(RootObj, {*this, [this](const Ref<engine::Node>&) { OnSendSelectMatchMode(); }});
}

void MatchModeProfile::ReloadDatas(const StdRoomMatchMode* row) {
  mTData = row;
  UpdateTexture("Texture", GamePathHelper::GetVehicleTexturePath(row->team_mode_image));
  if (const auto color = UICommonUtil::ParseColor(row->frame_color))
    UpdateColor(Find<engine::Widget>("CurModeBg"), *color);
  UpdateLabel("ModeName", L(row->name));
  UpdateLabel("DesTitleLabel", L(row->desc_title));
  UpdateActive("DesTitleLabel", !row->desc_title.empty());
  UpdateLabel("DesLabel", L(row->desc));
  UpdateActive("Cost", row->cost_energy > 0);
  UpdateLabel("CostLabel", std::to_string(row->cost_energy));
  const bool enough = HasCreditFor(*row);
  UpdateActive("CreditInsuffcientParent", !enough);
  // The effect marks a card that can be played, so it is off for a locked mode and for ranked
  // battles without enough credit.
  ShowEffect(enough && IsOpen(*row));
  UpdateLabel("CreditInsuffcientDes", Format(L("ID_CreditInsuffcientDes"), GlobalDatas::Datas().Credit));
  // The count of battles left appears for base battles, and not before they are unlocked.
  UpdateActive("ShengYu", IsBases(*row) && IsOpen(*row));
  if (IsBases(*row)) UpdateLabel("SYDes", Format(L("ID_LastTime"), LeftToday(*row)));
  if (const auto lock = RootObj->Get<UIUnlockStateSwitcher>())
    lock->Switcher(IsOpen(*row), FunctionOfMode(EMatchMode(row->id)));
}

// Goes through the whole table rather than starting one effect, because the cell may have shown
// another mode whose effect must stop. With shown false, all of them stop.
void MatchModeProfile::ShowEffect(bool shown) {
  using enum EMatchMode;
  static constexpr std::pair<EMatchMode, const char*> kEffects[] = {{EMatchModeNormal, "Effect1"},
                                                                    {EMatchModeLadder, "Effect2"},
                                                                    {EMatchModeClimbingTower, "Effect7"},
                                                                    {EMatchModePVPDefend, "Effect10"}};
  const auto own = std::ranges::find(kEffects, EMatchMode(mTData->id), &std::pair<EMatchMode, const char*>::first);
  // A mode without an entry borrows the first one: the climbing tower plays "Effect7", an unlisted
  // mode "Effect1".
  const auto* effect = own == std::end(kEffects) ? kEffects : own;
  for (const auto& one : kEffects) UIHelper::PlayParticles(Find<engine::Node>(one.second), shown && &one == effect);
}

void MatchModeProfile::OnSendSelectMatchMode() {
  // Played before the checks, so a click that is refused is heard too.
  SoundReplace::PlayUISound(IsLadder(*mTData) ? "点击天梯模式" : "点击普通模式");
  if (!UICommon::FunctionUnlockPrompt(std::int32_t(FunctionOfMode(EMatchMode(mTData->id))))) return;
  if (EMatchMode(mTData->id) == EMatchMode::EMatchModeClimbingTower)  // its floors are chosen there
    return UISubsystem::PushUIPlugin<TowerOfChallengeUILogic>();
  if (IsSpentToday(*mTData)) return UIHelper::ShowToast({L("ID_PVPDefend_CountNotEnough")});
  // The battle for a single player is requested only if the team check returns false. The card
  // needs no word of the outcome, hence the empty callbacks.
  if (!UICommon::EnterFightAndJudgIsMatchTeam()) Fight(std::uint32_t(mTData->id), wait, {}, {});
}

// Built from the inside out: the request is wrapped in the season check, and that in the question
// about the task. Each step holds copies of what it needs, since a dialog may answer long after
// this function has returned.
void MatchModeProfile::Fight(std::uint32_t mode, const Ref<AnswerWait>& wait, const VoidFunctionCallback& requested,
                             const VoidFunctionCallback& cancelled) {
  const auto request = [mode, wait, requested] {
    // The sending function takes no mode as an argument, so the choice is stored before the call.
    // As this happens in the innermost step, a player who cancels a question keeps the earlier
    // last mode.
    MatchDatas::Ins().SingleModeSelect = mode;
    GamePrefs::SetIntValue(LastKey(), int(mode));
    // Callers without a card pass no wait, and the request then goes out directly.
    if (wait)
      wait->Around(&DepotStageEvent::SendToServerStartRoomMatch);
    else
      DepotStageEvent::SendToServerStartRoomMatch();
    requested();
  };
  const auto unlessSeasonEnded = [mode, request, cancelled] {
    SeasonDataManager::CheckRankSeasonIsEnd(mode, request, cancelled);
  };
  // Without the warning the season check follows at once. With it, OK leads to the same check and
  // Cancel runs cancelled, so nothing is stored or sent.
  if (!LacksPeakTask()) return unlessSeasonEnded();
  UIHelper::PushDialog({.Desc = L("ID_ChallengeNoTaskTips"),
                        .OKStr = L("ID_OK"),
                        .OKCallback = unlessSeasonEnded,
                        .CancelStr = L("ID_Cancel"),
                        .CancelCallback = cancelled});
}
