#include "match/queue/MatchTimeUILogic.h"

#include "base/Clock.h"
#include "base/Format.h"
#include "battle/stage/ArenaEntry.h"
#include "core/app/GameManager.h"
#include "core/util/Text.h"
#include "io/sound/VoiceSoundPlaySubsystem.h"
#include "lobby/guide/FunctionGuideSubsystem.h"
#include "lobby/showroom/DepotVehicleDatas.h"
#include "match/MatchDatas.h"
#include "match/MatchRequests.h"
#include "match/queue/QueueEvents.h"
#include "resources/GamePathHelper.h"
#include "tables/rows_match.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"
#include "ui/Effects.h"
#include "ui/UIHelper.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/loading/LoadingTipsData.h"

#include <algorithm>

using namespace PROTO_TEAM;

namespace {

constexpr int kBattleFound = 80001;  // a spoken line

// The modes that a player alone may choose, open or not.
std::vector<const StdRoomMatchMode*> SingleModes() {
  std::vector<const StdRoomMatchMode*> rows;
  for (const StdRoomMatchMode& row : GetMetaDataMap<StdRoomMatchMode>())
    if (row.choosecontrol == 1) rows.push_back(&row);
  std::ranges::sort(rows, {}, &StdRoomMatchMode::id);
  return rows;
}

}  // namespace

void MatchTimeUILogic::LoadResource() {
  ClosesWith("CloseButton", &MatchTimeUILogic::OnQuitMatch);
  need("Mask").click(this, &MatchTimeUILogic::OnQuitMatch);
  need("CancleButton").click(this, &MatchTimeUILogic::OnClickCancleMatch);
  need("TimeLabel", mTimeLabel);
  need("MapDescribe", mCurMatchDescribe);
  mCurMatchDescribe->RefreshNextDescribeCallBack = {*this, [this](const StdRoomMatchDescribe& page) {
                                                      UpdateLabel("FightModeName", L(page.name));
                                                      UpdateLabel("FightModeDes", L(page.describe));
                                                    }};
  need("ModeGrid", mModes);
  mBattleSellUI = AddSubUI<BattleSellUILogic>("FastBugObj");
}

void MatchTimeUILogic::ShowUI(const Param& param) {
  QueueEvents& events = QueueEvents::Ins();
  Listen(events.OnReceiveMatchTeamMatchEnter, &MatchTimeUILogic::OnMatchTeamMatchEnter);
  Listen(events.OnReceiveMatchTeamMatchCancel, &MatchTimeUILogic::OnMatchTeamMatchCancel);
  Listen(events.OnReceiveMatchTeamMatchLeave, &MatchTimeUILogic::OnMatchTeamMatchLeave);
  Listen(events.OnReceiveMatchTeamFightStart, &MatchTimeUILogic::OnMatchTeamFightStart);
  Listen(ArenaEntry::Ins().OnUnreachable, &MatchTimeUILogic::Close);
  UIBase::ShowUI(param);
  if (!param) return;  // what lay above it has closed
  mCurGameMatchType = DataAs<GamePlayType>(param);
  mWaits = mCurGameMatchType != GamePlayType::Single_Game && mCurGameMatchType != GamePlayType::Guide_Game;
  UpdateActive("CancleButton", mWaits && MatchDatas::Ins().MatchTeamCancel);
  mChooses = mCurGameMatchType == GamePlayType::Single_Game && ShowModes();
  UpdateActive("ModeSelect", mChooses);
  UpdateActive("MatchTimeMode", !mChooses);
  if (mChooses) mBattleSellUI->ShowUI({});
  else ShowMatchTime();
}

void MatchTimeUILogic::HideUI() {
  QueueEvents& events = QueueEvents::Ins();
  Unlisten(events.OnReceiveMatchTeamMatchEnter, &MatchTimeUILogic::OnMatchTeamMatchEnter);
  Unlisten(events.OnReceiveMatchTeamMatchCancel, &MatchTimeUILogic::OnMatchTeamMatchCancel);
  Unlisten(events.OnReceiveMatchTeamMatchLeave, &MatchTimeUILogic::OnMatchTeamMatchLeave);
  Unlisten(events.OnReceiveMatchTeamFightStart, &MatchTimeUILogic::OnMatchTeamFightStart);
  Unlisten(ArenaEntry::Ins().OnUnreachable, &MatchTimeUILogic::Close);
  UIBase::HideUI();
}

// False when there is nothing to choose: then he has asked for a battle already.
bool MatchTimeUILogic::ShowModes() {
  const auto rows = SingleModes();
  mModes.Show(rows, &MatchModeProfile::ReloadDatas);
  const auto open = std::ranges::find_if(rows, [](const auto* row) { return MatchModeProfile::IsOpen(*row); });
  if (rows.empty() || std::ranges::count_if(rows, [](const auto* row) { return MatchModeProfile::IsOpen(*row); }) > 1)
    return true;
  if (open != rows.end())
    mModes.Each([&](MatchModeProfile& card, int index) {
      if (index == open - rows.begin()) card.OnSendSelectMatchMode();
    });
  return false;
}

const StdRoomMatchMode* MatchTimeUILogic::CurrentMode() const {
  const MatchDatas& match = MatchDatas::Ins();
  const StdTeamMode* team = match.mTeamInfodata.Mode();
  const auto* row = GetMetaData<StdRoomMatchMode>(team ? team->battle_mode : std::int64_t(match.SingleModeSelect));
  return row ? row : GetMetaData<StdRoomMatchMode>(1);
}

void MatchTimeUILogic::ShowMatchTime() {
  mChooses = false;
  mBattleSellUI->HideUI();
  UpdateActive("ModeSelect", false);
  UpdateActive("MatchTimeMode", true);
  UpdateActive("TimeLabel", true);
  UpdateActive("MatchingPrompt", true);
  UpdateActive("CancleMatchPrompt", false);
  mCounts = true;
  mStartTime = Clock::Now();
  mShownSecond = -1;
  ShowVehicle();
  const StdRoomMatchMode* mode = CurrentMode();
  if (!mode) return;
  UpdateLabel("FightModeName", L(mode->name));
  UpdateLabel("CurModeDesLabel", L(mode->desc));
  mCurMatchDescribe->Refresh(*mode);
  const bool energy = std::int64_t(GlobalDatas::Datas().Medals) >= mode->cost_energy;
  UpdateActive("NoEnergyCostTips", !energy);
  UpdateActive("TipsLabel", energy);
  UpdateLabel("TipsLabel", LoadingTipsData::GetRandomTip());
}

void MatchTimeUILogic::ShowVehicle() {
  const auto* own = MatchDatas::Ins().mTeamInfodata.Own();
  const auto selected = DepotVehicleDatas::Ins().GetSelectedUserVehicle();
  const StdVehicle* row = own && own->VehicleID ? GetMetaData<StdVehicle>(own->VehicleID)
                          : selected           ? selected->VehicleData()
                                               : nullptr;
  UpdateActive("Vehicle", row != nullptr);
  if (!row) return;
  UpdateLabel("SelectVehicleName", L(row->name));
  UpdateTexture("VehicleIcon", GamePathHelper::GetIconPath(row->item_icon));
}

void MatchTimeUILogic::OnUpdate(float) {
  if (!mCounts) return;
  mCurMatchDescribe->Update();
  const int second = int(Clock::Now() - mStartTime);
  if (std::exchange(mShownSecond, second) == second) return;
  UpdateLabel(mTimeLabel, Format("{0}:{1}", GameUtil::GetTimeStr(second / 60), GameUtil::GetTimeStr(second % 60)));
}

// ---- what he does

void MatchTimeUILogic::OnQuitMatch() {
  if (!mWaits) Close();
}
void MatchTimeUILogic::Close() { UISubsystem::CloseUI(this); }

void MatchTimeUILogic::OnClickCancleMatch() {
  if (!FunctionGuideSubsystem::LeadsIntoBattle())  // else he can't change his mind
    DepotStageEvent::SendToServerTeamMatchCancel();
}

// ---- what the server says

void MatchTimeUILogic::OnMatchTeamMatchEnter(const TSM_TEAM_MATCH_ENTER& answer) {
  if (answer.Error == 0) {
    mWaits = true;
    UpdateActive("CancleButton", answer.CanCancel);
    return ShowMatchTime();
  }
  if (!mChooses) return Close();
  mModes.Each([](MatchModeProfile& card, int) { card.Free(); });
}

void MatchTimeUILogic::OnMatchTeamMatchCancel(const TSM_TEAM_MATCH_CANCEL& answer) {
  if (answer.Error != 0) return UIHelper::ShowSvrReceiveErrorMsg(answer.Error);
  mCounts = false;
  UpdateActive("TimeLabel", false);
  UpdateActive("MatchingPrompt", false);
  UpdateActive("CancleMatchPrompt", true);
  UpdateActive("CancleButton", false);
}

void MatchTimeUILogic::OnMatchTeamFightStart(const TSM_TEAM_FIGHT_START&) {
  UpdateActive("CancleButton", false);
  UIHelper::PlayParitcle(Find<engine::Node>("RadarPrompt"), true);
  if (auto* voice = GameManager::GetSubsystem<VoiceSoundPlaySubsystem>()) voice->PlayVoiceSound(kBattleFound, {}, {});
}
