/*
 * Lists what has to happen at fixed moments of the lobby: creating and leaving it, a new login,
 * the begin and end of the server's data, the role's arrival, logout and the return to results.
 * Each function hands out a span over a static array, and Run executes it from front to back, so
 * the order in an array is the order of execution. Some steps depend on others in a different
 * list: the relogin steps record the open chat, and the result steps bring it back.
 */
#include "base/Guard.h"
#include "battle/offline/GuideStageEvent.h"
#include "battle/results/ModePage.h"
#include "battle/results/ShowResults.h"
#include "core/app/GameManager.h"
#include "core/state/LoginDatas.h"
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
#include "protocol/PROTO_BLUEPRINT.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_EMAIL.h"
#include "state/lobby/LoginFlagDatas.h"
#include "state/lobby/unlock/FunctionUnlockManager.h"
#include "state/social/chat/ChatMsgDataManager.h"
#include "state/social/chat/ChatOutbox.h"
#include "state/social/guild/GuildRequests.h"
#include "state/social/guild/LegionBasicInfoDataManager.h"
#include "state/social/guild/LegionDataMod.h"
#include "state/social/guild/LegionSkillDatas.h"
#include "state/social/people/OtherRoles.h"
#include "ui/UISubsystem.h"
#include "widgets/teams/TeamRooms.h"

// A declaration is enough, because the class is only named as a template argument here.
class ChatMainUILogic;

namespace DepotStageEvent {

namespace {

// When the platform has verified the player's real name, informs our server, which sends a reward.
void AuthenticationReward() {
  LoginFlagDatas& flags = LoginFlagDatas::Ins();
  // The exchange is reached only after verification. The first call then finds false, sets the
  // flag and sends; later calls find true and send nothing. Before verification the flag stays
  // untouched.
  if (flags.IsAuthentication && !std::exchange(flags.IsSendAuthentication, true))
    NetSubsystem::Send(PROTO_EMAIL::TCM_REAL_NAME{.status = 1});
}

// Whoever loses the connection in the chat returns there, to what they were typing.
struct InChat : LoginDatas<InChat> {
  // Set by ReloginSteps, then read and reset by ResultSteps.
  bool now = false;
};

}  // namespace

std::span<const AppStep> CreateSteps() {
  static constexpr AppStep kSteps[] = {
      {"GameManager.CachaeGuideFpsStateLowQuality", GuideStageEvent::LowerQuality},
      // loads the list now, so that the first chat message doesn't wait for it
      {"BadWordsCheck", [] { BadWordsCheck::Ins(); }},
  };
  return kSteps;
}

std::span<const AppStep> LeaveSteps() {
  static constexpr AppStep kSteps[] = {
      {"SDKChannelManager.HideFloatButton", SDKChannelManager::HideFloatButton},
      {"DepotVehicleDatas.DestoryDepotVehicle", [] { DepotVehicleDatas::Ins().DestoryDepotVehicle(); }},
  };
  return kSteps;
}

std::span<const AppStep> ReloginSteps() {
  // Both notes use |=, because the line can fail again before ResultSteps has used them. The first
  // login finds the chat on top and stores true; its screens are then closed, so a second login
  // finds no chat, and true | false still keeps the return.
  static constexpr AppStep kSteps[] = {
      {"InChat", [] { InChat::Ins().now |= UISubsystem::IsTop<ChatMainUILogic>(); }},
      {"TeamRooms.Clear",
       [] {
         // Has to come before the loop, which clears the teams that this question is about.
         TeamBefore::Ins().hadOthers |= HasTeammates();
         for (const TeamRoomKind& room : TeamRooms()) room.team().Clear();
       }},
      {"ChatOutbox.Relogin", [] { ChatOutbox::Ins().Relogin(); }},
      {"SDKChannelManager.ForgetOrders", SDKChannelManager::ForgetOrders},
      {"Summaries.ForgetRequests",
       [] {
         OtherRoles::Ins().ForgetRequests();
         LegionBasicInfoDataManager::Ins().ForgetRequests();
       }},
  };
  return kSteps;
}

std::span<const AppStep> DataBeginSteps() {
  // Clear empties the unlock states, and RoleSteps fills them again through Init. In between,
  // QueryFunctionUnlockState answers from the rank alone.
  static constexpr AppStep kSteps[] = {
      {"FunctionUnlockManager.Clear", FunctionUnlockManager::Clear},
      {"LoginEvents.begins", [] { LoginEvents::Ins().begins(); }},
  };
  return kSteps;
}

std::span<const AppStep> DataEndSteps() {
  static constexpr AppStep kSteps[] = {
      {"ChatOutbox.Return", [] { ChatOutbox::Ins().Return(); }},
      {"ChatMsgDataManager.AskForEarlier", [] { ChatMsgDataManager::Ins().AskForEarlier(); }},
      {"BluePrints.Request",
       [] { NetSubsystem::Send(PROTO_CMD_TYPE::CMD_TYPE_BLUEPRINT, PROTO_BLUEPRINT::CM_BLUEPRINT_REQUEST); }},
      // Our server has sent both. The guild's level opens goods, and its skills strengthen vehicles.
      {"Guild.Request",
       [] {
         // Without a guild nothing is requested. The skills are requested only while none are
         // known, so a login that still has them doesn't ask again.
         if (!LegionDataMod::Ins().Exist()) return;
         CheckLegionInfoExist();
         if (LegionSkillDatas::Ins().All().empty()) SendLegionSkillsToServer();
       }},
      {"LobbyVoice.Return",
       [] {
         // There may be no running voice, and then nothing has to return.
         if (const auto voice = LobbyVoice::Running()) voice->Return();
       }},
  };
  return kSteps;
}

std::span<const AppStep> RoleSteps() {
  // Init works out the unlocked functions from the rank in GlobalDatas, so these steps may run
  // only once the player's role has filled it in.
  static constexpr AppStep kSteps[] = {
      {"FunctionUnlockManager.Init",
       [] { FunctionUnlockManager::Init(std::int32_t(GlobalDatas::Datas().Militaryrank())); }},
      {"PlayerReports.RoleArrived", [] { PlayerReports::RoleArrived(State::Ins().mIsNewCreateRole); }},
      {"HelperSDKManager.Ask", [] { HelperSDKManager::Ins().Ask(); }},
  };
  return kSteps;
}

std::span<const AppStep> LogoutSteps() {
  // Assigning an empty State puts all its flags back to their defaults, among them Refused and the
  // one for a new role, so that the next login doesn't inherit them.
  static constexpr AppStep kSteps[] = {
      {"DepotStageEvent.State", [] { State::Ins() = {}; }},
      {"ComingBack.Clear", [] { ComingBack::Ins().Clear(); }},
      {"VoiceChatSubSystem.SDKLeaveChannel",
       [] {
         // The voice subsystem may be absent, and then there is no channel to leave.
         if (auto* voice = GameManager::GetSubsystem<VoiceChatSubSystem>()) voice->SDKLeaveChannel(true);
       }},
  };
  return kSteps;
}

std::span<const AppStep> ResultSteps() {
  // The order decides how the screens are stacked: what is pushed later covers what came before.
  // The chat is therefore last and ends up above the results.
  static constexpr AppStep kSteps[] = {
      {"AuthenticationReward", AuthenticationReward},
      {"ReturnToTeam", ReturnToTeam},  // first, so that it lies below the battle's results
      {"ModePage", ReturnToModePage},
      {"ShowUnreadResult", ShowUnreadResult},
      {"ReturnToChat",
       [] {
         // The exchange resets the note, so that one lost connection reopens the chat once and
         // later results don't.
         if (std::exchange(InChat::Ins().now, false)) UISubsystem::PushUIPlugin<ChatMainUILogic>();
       }},
  };
  return kSteps;
}

// Every step gets its own Guard call under its own name. Steps that need an earlier one must stand
// behind it in the array.
void Run(std::span<const AppStep> steps) {
  for (const AppStep& step : steps) Guard(step.name, step.run);
}

}  // namespace DepotStageEvent
