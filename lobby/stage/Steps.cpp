#include "base/Guard.h"
#include "battle/offline/GuideStageEvent.h"
#include "battle/results/ModePage.h"
#include "battle/results/ShowResults.h"
#include "core/app/GameManager.h"
#include "core/state/ArenaMatch.h"
#include "core/util/BadWords.h"
#include "io/voice/LobbyVoice.h"
#include "io/voice/VoiceChatSubSystem.h"
#include "lobby/helper/HelperSDKManager.h"
#include "lobby/showroom/DepotVehicleDatas.h"
#include "lobby/stage/ComingBack.h"
#include "lobby/stage/DepotStageEvent.h"
#include "net/session/NetSubsystem.h"
#include "platform/Payment.h"
#include "platform/SDKChannelManager.h"
#include "platform/journal/PlayerReports.h"
#include "protocol/PROTO_EMAIL.h"
#include "state/lobby/LoginFlagDatas.h"
#include "state/lobby/unlock/FunctionUnlockManager.h"
#include "state/social/chat/ChatOutbox.h"
#include "widgets/teams/TeamRooms.h"

namespace DepotStageEvent {

namespace {

// When the platform has verified the player's real name, informs our server, which sends a reward.
void AuthenticationReward() {
  LoginFlagDatas& flags = LoginFlagDatas::Ins();
  if (flags.IsAuthentication && !std::exchange(flags.IsSendAuthentication, true))
    NetSubsystem::Send(PROTO_EMAIL::TCM_REAL_NAME{.status = 1});
}

}  // namespace

std::span<const AppStep> CreateSteps() {
  static constexpr AppStep kSteps[] = {
      {"GameManager.CachaeGuideFpsStateLowQuality", GuideStageEvent::LowerQuality},
      {"VehicleArmor.InitVehicleArmorRes"},
      // loads the list now, so that the first chat message doesn't wait for it
      {"BadWordsCheck", [] { BadWordsCheck::Ins(); }},
  };
  return kSteps;
}

std::span<const AppStep> LeaveSteps() {
  static constexpr AppStep kSteps[] = {
      {"SDKChannelManager.HideFloatButton", SDKChannelManager::HideFloatButton},
      {"DepotVehicleDatas.DestoryDepotVehicle", [] { DepotVehicleDatas::Ins().DestoryDepotVehicle(); }},
      {"PreviewVehicleScene"},
  };
  return kSteps;
}

std::span<const AppStep> ReloginSteps() {
  static constexpr AppStep kSteps[] = {
      {"TeamRooms.Clear",
       [] {
         for (const TeamRoomKind& room : TeamRooms()) room.team().Clear();
       }},
      {"SDKChannelManager.ForgetOrders", SDKChannelManager::ForgetOrders},
  };
  return kSteps;
}

std::span<const AppStep> DataBeginSteps() {
  static constexpr AppStep kSteps[] = {
      {"FunctionUnlockManager.Clear", FunctionUnlockManager::Clear},
  };
  return kSteps;
}

std::span<const AppStep> DataEndSteps() {
  static constexpr AppStep kSteps[] = {
      {"VehiclePropertyManager.GetRadarpropertyByType"},
      {"ChatOutbox.Return", [] { ChatOutbox::Ins().Return(); }},
      {"LobbyVoice.Return",
       [] {
         if (const auto voice = LobbyVoice::Running()) voice->Return();
       }},
  };
  return kSteps;
}

std::span<const AppStep> RoleSteps() {
  static constexpr AppStep kSteps[] = {
      {"FunctionUnlockManager.Init",
       [] { FunctionUnlockManager::Init(std::int32_t(GlobalDatas::Datas().Militaryrank())); }},
      {"GlobalDatas.GetOtherRoleInfo"},  // the player's own summary, as others see it
      {"PlayerReports.RoleArrived", [] { PlayerReports::RoleArrived(State::Ins().mIsNewCreateRole); }},
      {"WelfarePopManager.Init"},  // pop-ups that are shown once
      {"HelperSDKManager.Ask", [] { HelperSDKManager::Ins().Ask(); }},
  };
  return kSteps;
}

std::span<const AppStep> LogoutSteps() {
  static constexpr AppStep kSteps[] = {
      {"DepotStageEvent.State", [] { State::Ins() = {}; }},
      {"ComingBack.Clear", [] { ComingBack::Ins().Clear(); }},
      {"VoiceChatSubSystem.SDKLeaveChannel",
       [] {
         if (auto* voice = GameManager::GetSubsystem<VoiceChatSubSystem>()) voice->SDKLeaveChannel(true);
       }},
      {"GameArenaManager.OnlyBattleMode", [] { ArenaMatch::Ins().OnlyBattleMode = EBattleMode::EBattleModeNormal; }},
      {"FunctionGuideSubsystem.Clear"},
      {"VoiceSoundPlaySubsystem.Clear"},
      {"ShareManager.Init"},     // requests the sharing service's settings again
      {"WvntSDKManager.Level"},  // analytics report rank 0 until the next role arrives
      {"FlashSale.TaskRewards"},
      {"AdultMode"},  // the real-name check belongs to one account
  };
  return kSteps;
}

std::span<const AppStep> ResultSteps() {
  static constexpr AppStep kSteps[] = {
      {"AuthenticationReward", AuthenticationReward},
      {"ReturnToTeam", ReturnToTeam},  // first, so that it lies below the battle's results
      {"ModePage", ReturnToModePage},
      {"ShowBattleResultUI", ShowBattleResultUI},
      {"ShowBattleResultPveUI", ShowBattleResultPveUI},
      {"ShowBattleResultRaceUI", ShowBattleResultRaceUI},
      {"ShowBattleResultClimbTowerUI", ShowBattleResultClimbTowerUI},
      {"ShowBattleResultPveIntermainaleUI", ShowBattleResultPveIntermainaleUI},
  };
  return kSteps;
}

void Run(std::span<const AppStep> steps) {
  for (const AppStep& step : steps)
    if (step.run) Guard(step.name, step.run);
}

}  // namespace DepotStageEvent
