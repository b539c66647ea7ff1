/*
 * Runs the shared part of a waiting screen: the clock, the vehicle on show and the cancel button.
 * BeginWait sets mWaits and mCounts and takes the start time; OnUpdate then redraws the clock. The
 * messages heard through QueueEvents and ArenaEntry move the state on: an accepted cancel clears
 * only mCounts, so the screen shows its notice until a leave message or a timeout closes it.
 * Nothing here changes MatchDatas; the handlers of the server's messages do that before the screen
 * hears of them.
 */
#include "match/queue/MatchWait.h"

#include "base/Clock.h"
#include "base/Format.h"
#include "core/app/GameManager.h"
#include "core/util/Text.h"
#include "io/sound/VoiceSoundPlaySubsystem.h"
#include "lobby/guide/FunctionGuideSubsystem.h"
#include "lobby/showroom/DepotVehicleDatas.h"
#include "lobby/showroom/SceneWall.h"
#include "lobby/stage/ArenaEntry.h"
#include "resources/GamePathHelper.h"
#include "state/garage/vehicles/SelectedVehicle.h"
#include "state/garage/vehicles/VehicleDatas.h"
#include "state/match/MatchDatas.h"
#include "state/match/MatchRequests.h"
#include "state/match/queue/QueueEvents.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"
#include "ui/UISoundPlayer.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"
#include "widgets/loading/LoadingTipsData.h"
#include "widgets/teams/TeamRooms.h"

using namespace PROTO_TEAM;

namespace {

constexpr int kBattleFound = 80001;    // a spoken line
constexpr double kCancelledShows = 3;  // s

}  // namespace

void MatchWait::LoadResource() {
  need(mNames.cancel).click(this, &MatchWait::OnClickCancleMatch);
  need(mNames.clock, mTimeLabel);
  OnCloseUI = {*this, [](const Ref<engine::Node>&) {}};  // the Back key doesn't ask whether to quit the game
}

void MatchWait::ShowUI(const Param& param) {
  QueueEvents& events = QueueEvents::Ins();
  Listen(events.OnReceiveMatchTeamMatchCancel, &MatchWait::OnMatchTeamMatchCancel);
  Listen(events.OnReceiveMatchTeamMatchLeave, &MatchWait::OnMatchTeamMatchLeave);
  Listen(events.OnReceiveMatchTeamFightStart, &MatchWait::OnMatchTeamFightStart);
  // OnRoomFightStart passes on an empty TSM_TEAM_FIGHT_START, so an override of
  // OnMatchTeamFightStart can't count on the battle's id or addresses being filled in.
  Listen(ArenaEntry::Ins().OnReceiveAreanFightStart, &MatchWait::OnRoomFightStart);
  Listen(ArenaEntry::Ins().OnUnreachable, &MatchWait::Close);
  UIBase::ShowUI(param);
  UICommonUtil::SetWallGameobjectActive(false);  // the screen's texts cover the wall
}
void MatchWait::HideUI() {
  UICommonUtil::SetWallGameobjectActive(true);
  UIBase::HideUI();
}
// Until BeginWait has run, a cleared MatchDatas flag means nothing, so a screen that still offers
// a choice isn't outdated. After an accepted cancel this is true at once, while the notice is
// still shown.
bool MatchWait::IsOutdated() const { return mWaits && !MatchDatas::Ins().Waits; }
void MatchWait::Close() { UISubsystem::CloseUI(this); }

void MatchWait::BeginWait(bool canCancel) {
  mWaits = mCounts = true;
  mStartTime = Clock::Now();
  // No real second equals -1, so the first OnUpdate writes the label even at 0:0, and no time of
  // an earlier wait stays visible.
  mShownSecond = -1;
  UpdateActive(mNames.clock, true);
  UpdateActive(mNames.cancel, canCancel);
  UpdateActive("MatchingPrompt", true);
  UpdateActive("CancleMatchPrompt", false);
  UpdateLabel("TipsLabel", LoadingTipsData::GetRandomTip());
  ShowVehicle();
}
// From here OnClickCancleMatch closes the screen directly instead of asking the server.
void MatchWait::EndWait() { mWaits = false; }

void MatchWait::ShowVehicle() {
  const TeamRoomKind* room = OwnTeamRoom();
  const auto* own = room ? room->team().Own() : nullptr;
  const auto selected = SelectedVehicle::Ins().Get();
  const std::uint32_t asked = MatchDatas::Ins().SingleVehicle;
  // The vehicle in the team's record comes first, then the one asked for alone, then the one
  // selected in the garage. An id without a table row gives null; the later sources aren't tried
  // then.
  const StdVehicle* row = own && own->VehicleID ? GetMetaData<StdVehicle>(own->VehicleID)
                          : asked               ? GetMetaData<StdVehicle>(asked)
                          : selected            ? selected->VehicleData()
                                                : nullptr;
  UpdateActive(mNames.vehicleIcon, row != nullptr);
  UpdateLabel(mNames.vehicleName, row ? L(row->name) : "");
  if (row) UpdateTexture(mNames.vehicleIcon, GamePathHelper::GetIconPath(row->item_icon));
  // The team may have begun while the player looked at another one in the garage.
  DepotVehicleDatas::Ins().KeepOwn(VehicleDatas::Ins().GetVehicleById(row ? int(row->id) : 0));
}

void MatchWait::OnUpdate(float) {
  // mCounts is false both before a wait and after a cancel; mWaits tells them apart. A cancel at
  // 100.0 s closes the screen at the first update after 103.0 s.
  if (!mCounts) {
    // Servers end a cancelled wait with another message. Without it, the screen would have no way out.
    if (mWaits && Clock::Now() - mStartTime > kCancelledShows) Close();
    return;
  }
  const int second = int(Clock::Now() - mStartTime);
  // Stores the new second and compares the old one in one step, so the text is built once per
  // second and not in each frame. After 125.7 s, second is 125, which gives 2 minutes and 5
  // seconds.
  if (std::exchange(mShownSecond, second) == second) return;
  UpdateLabel(mTimeLabel, Format("{0}:{1}", GameUtil::GetTimeStr(second / 60), GameUtil::GetTimeStr(second % 60)));
}

// Sending the request changes nothing on the screen: the clock runs on until
// OnMatchTeamMatchCancel brings the answer.
void MatchWait::OnClickCancleMatch() {
  if (!mWaits) return Close();                     // the server hasn't answered
  if (!FunctionGuideSubsystem::LeadsIntoBattle())  // during the guide the battle can't be cancelled
    DepotStageEvent::SendToServerTeamMatchCancel();
}

void MatchWait::OnMatchTeamMatchCancel(const TSM_TEAM_MATCH_CANCEL& answer) {
  // A refused cancel leaves the clock and the button as they are, because the player is still in
  // the queue.
  if (answer.Error != 0) return UIHelper::ShowSvrReceiveErrorMsg(answer.Error);
  mCounts = false;
  // The start time is used again, now for the notice. mWaits stays true, since OnUpdate needs it
  // to close the screen.
  mStartTime = Clock::Now();
  UpdateActive(mNames.clock, false);
  UpdateActive(mNames.cancel, false);
  UpdateActive("MatchingPrompt", false);
  UpdateActive("CancleMatchPrompt", true);
}

void MatchWait::OnMatchTeamFightStart(const TSM_TEAM_FIGHT_START&) {
  // Only the button goes; mCounts is untouched, so the clock runs on.
  UpdateActive(mNames.cancel, false);
  SoundReplace::PlayUISound("a battle is found");
  if (auto* voice = GameManager::GetSubsystem<VoiceSoundPlaySubsystem>()) voice->PlayVoiceSound(kBattleFound, {}, {});
}
