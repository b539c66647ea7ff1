/*
 * Takes the player's role from the server into GlobalDatas, and guides a player without one
 * through its creation. RoleMessages lists which handler gets which message. Handlers store the
 * new values first and raise their events afterwards, so that listeners read the new state; a
 * refused request shows the server's error and leaves the stored role alone. A rise in rank must
 * pass through CelebrateUpTo before SetMilitaryrank, because it starts from the old rank.
 */
#include "base/Format.h"
#include "core/Services.h"
#include "core/event/TimerSubsystem.h"
#include "core/setting/GamePrefs.h"
#include "core/stage/IStageEventProcessor.h"
#include "core/state/GlobalDatas.h"
#include "lobby/guide/FunctionGuideSubsystem.h"
#include "lobby/showroom/SceneDarker.h"
#include "lobby/showroom/SceneWall.h"
#include "lobby/stage/DepotStageEvent.h"
#include "net/session/NetSubsystem.h"
#include "platform/SDKChannelManager.h"
#include "platform/journal/MarketEvents.h"
#include "platform/journal/PlayerReports.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_ROLE.h"
#include "resources/ResourceSubsystem.h"
#include "state/economy/vip/VipDatas.h"
#include "state/lobby/GuideDatas.h"
#include "state/lobby/LoginFlagDatas.h"
#include "state/social/people/PeopleRequests.h"
#include "ui/UISubsystem.h"
#include "widgets/UIHelper.h"
#include "widgets/loading/LoadingUILogic.h"

class CreatRoleUILogic;

// The player's identity and rank. Changes of balances are in state/economy/CurrencyMessages.cpp.
using namespace PROTO_ROLE;

namespace {

// Pairs a field of the player with its source in the server's message, so that one loop in
// ReceiveRoleInfo copies them all. The names can differ: Military is filled from MilitaryExploit.
// Another balance only needs a row in the table.
struct Balance {
  std::uint32_t GlobalDatas::* ours;
  std::uint32_t TcltRoleInfo::* theirs;
};
constexpr Balance kBalances[] = {
    {&GlobalDatas::Exp, &TcltRoleInfo::Exp},
    {&GlobalDatas::Gold, &TcltRoleInfo::Gold},
    {&GlobalDatas::BlackGold, &TcltRoleInfo::BlackGold},
    {&GlobalDatas::ArmyMoney, &TcltRoleInfo::ArmyMoney},
    {&GlobalDatas::Silver, &TcltRoleInfo::Silver},
    {&GlobalDatas::Medals, &TcltRoleInfo::Medals},
    {&GlobalDatas::Military, &TcltRoleInfo::MilitaryExploit},
    {&GlobalDatas::Original, &TcltRoleInfo::Original},
    {&GlobalDatas::Honor, &TcltRoleInfo::Honor},
    {&GlobalDatas::SkillPoint, &TcltRoleInfo::SkillPoint},
    {&GlobalDatas::CampManeuver, &TcltRoleInfo::CampManeuver},
    {&GlobalDatas::Racing, &TcltRoleInfo::Racing},
    {&GlobalDatas::BattlePass, &TcltRoleInfo::BattlePass},
    {&GlobalDatas::ArmySkill, &TcltRoleInfo::ArmySkill},
    {&GlobalDatas::ClimbTower, &TcltRoleInfo::ClimbTower},
    {&GlobalDatas::Credit, &TcltRoleInfo::Credit},
    {&GlobalDatas::Richman, &TcltRoleInfo::Richman},
    {&GlobalDatas::Gashapon, &TcltRoleInfo::GashaponReward},
    {&GlobalDatas::BluePrint, &TcltRoleInfo::BluePrint},
    {&GlobalDatas::CareerBp, &TcltRoleInfo::CareerMoney},
    {&GlobalDatas::ArmyBattle, &TcltRoleInfo::ArmyBattleMoney},
    {&GlobalDatas::PaintCurrency, &TcltRoleInfo::PaintMoney},
    {&GlobalDatas::CommandRoom, &TcltRoleInfo::CommandRoomMoney},
    {&GlobalDatas::CommandPoint, &TcltRoleInfo::CommanderPoint},
    {&GlobalDatas::ActivityPoints, &TcltRoleInfo::ActivityPoints},
    {&GlobalDatas::Exploit, &TcltRoleInfo::Exploit},
};

void SendGuideStep(std::uint32_t step) {
  NetSubsystem::Send(TCM_UPDATE_NOVICE_GUIDANCE{.index_n = step});
  // Taken over at once, without waiting for an answer from the server.
  GuideDatas::Ins().ServerSyncGuideStep = step;
  // The event's name is ten times the step: step 3 is recorded as "30".
  Services::Ins().PointEvent(std::to_string(10 * step), "");
  if (step == GuideDatas::kEnd) PlayerReports::GuideFinished();
  if (GuideDatas::IsFinished()) UIEventListener::ClearAllListenerBindingGuideId();
}

// The main screen shows the new ranks: a battle can bring several.
void CelebrateUpTo(std::uint32_t rank) {
  // Expects `rank` to be above the stored rank, which must still be the old one. From rank 4 to 6,
  // `first` is 5 and MilitaryUpStart becomes 5. If rank 8 follows before the player has seen
  // these, `first` is 7 but MilitaryUpStart stays 5, so that no rank is skipped on the screen; the
  // market event covers just 7 to 8. A MilitaryUpStart of 0 means that no ranks are waiting.
  GlobalDatas& player = GlobalDatas::Datas();
  const std::uint32_t first = player.Militaryrank() + 1;
  if (player.MilitaryUpStart == 0) player.MilitaryUpStart = first;
  player.IsMilitaryUp = true;
  MarketEvent::UserMilitaryrankEvent(first, rank);
}

void ReceiveRoleInfo(const TSM_ROLE_INFO& message) {
  const TcltRoleInfo& role = *message.RoleInfo;
  GlobalDatas& player = GlobalDatas::Datas();
  // Has to run before Uid and rank are overwritten below. For another account, or the first login
  // since the start, the stored rank isn't the player's own, and a comparison would celebrate
  // ranks they haven't just gained.
  if (player.Uid != role.Id) {  // a reconnect keeps the ranks that the player hasn't seen yet
    player.IsMilitaryUp = false;
    player.MilitaryUpStart = 0;
  } else if (role.Level > player.Militaryrank()) {  // the battle has ended while the connection was lost
    CelebrateUpTo(role.Level);
  }
  player.Uid = role.Id;
  player.RoleNumID = role.RoleNumID;
  player.Name = role.Name;
  player.SetMilitaryrank(role.Level);
  player.CreateTime = role.CreateTime;
  player.country = role.country;
  // Replaces the balances with the server's totals; nothing is added up, so receiving the message
  // again does no harm.
  for (const Balance& one : kBalances) player.*one.ours = role.*one.theirs;
  GuideDatas::Ins().ServerSyncGuideStep = role.NoviceGuidanceIndex;
  LoginFlagDatas::Ins().IsSendAuthentication = role.RealName != 0;

  const bool skips = GamePrefs::GetBoolValue(PrefsType_Skip_FuncGuide);
  if (skips) GamePrefs::SetBoolValue(PrefsType_Skip_FuncGuide, false);  // the flag counts once
  // Ends an unfinished guide if the player has asked to skip it or there is no step to resume. It
  // relies on the step stored above. A finished guide sends nothing, though the skip flag has been
  // used up all the same.
  if (!GuideDatas::IsFinished() && (skips || !FunctionGuideSubsystem::StepToResume())) SendGuideStep(GuideDatas::kEnd);

  SDKChannelManager::SetGameInfo(SDKChannelManager::DescribeRole(role.VipLevel));
  Services::Ins().PointEvent("角色登陆", "1|");
  // Doubled braces stand for single ones in the result. Rank 5, VIP level 2, 100 gold and 50
  // silver give: name|5|2||{"gold":"100","silver":"50"}.
  Services::Ins().PointEvent("用户信息上报", Format("{0}|{1}|{2}||{{\"gold\":\"{3}\",\"silver\":\"{4}\"}}", player.Name,
                                                    player.Militaryrank(), role.VipLevel, player.Gold, player.Silver));
  // The steps come after all fields are filled, and before mIsNewCreateRole is cleared, so that
  // they can still tell a new role from an old one.
  DepotStageEvent::Run(DepotStageEvent::RoleSteps());
  DepotStageEvent::State::Ins().mIsNewCreateRole = false;
  LoadingUILogic::LogStr() += "_ReceiveRoleInfoEnd";
}

// ---- creating a role

void ReceiveNoRole(const MessageObject&) {
  // Together with the empty Uid, this makes OnReceiveDepotServerDataEnd return early while the
  // player chooses a name. Once ReceiveRoleInfo has set the Uid, the flag, still false, gives the
  // main screen its pause after the creation.
  DepotStageEvent::State::Ins().m_IsExiteRole = false;
  GlobalDatas::Datas().Uid.clear();
  SceneDarker::StartDarkerScene();
  IStageEventProcessor::PlayStageBGM("battleground1");
  UISubsystem::PushUIPlugin<CreatRoleUILogic>();
  // The usual closing of the loading screen follows the main screen, which doesn't open yet, so it
  // would cover the dialog for the name.
  UIHelper::CloseLoadingUI();
}

void ReceiveCreateRole(const TSM_CREATE_ROLE& answer) {
  // Stands before the check because it applies to a refusal as well.
  ResourceSubsystem::UpdateCanTriggerEvent(true);
  if (answer.Error != 0) {
    Services::Ins().PointEvent("角色创建", Format("3|{0}", answer.Error));
    // The screen stays open after a refusal, so the player can try another name.
    DepotStageEvent::Events::Ins().onNameRefused();
    return UIHelper::ShowSvrReceiveErrorMsg(answer.Error);
  }
  // Stays set until ReceiveRoleInfo has run the RoleSteps for the new role.
  DepotStageEvent::State::Ins().mIsNewCreateRole = true;
  SDKChannelManager::SetRegisterGameInfo();
  SceneDarker::StartBrighterScene();
  DepotStageEvent::Events::Ins().onReceiveCreateRole();
  constexpr double kCloseDelay = 1.2;  // s until the screen closes; the lobby's main screen opens a little later
  // The screen is looked up when the delay is over, so no reference to it has to be kept until
  // then.
  TimerSubsystem::After(kCloseDelay, [] { UISubsystem::CloseUI(UISubsystem::GetUI(kScreenType<CreatRoleUILogic>)); });
}

void ReceiveGetRoleName(const TSM_GET_ROLENAME& proposed) {
  DepotStageEvent::Events::Ins().OnReceiveRoleName(proposed.name);
}

// ---- changes of the role

void ReceivChangeRoleName(const TSM_CHANGE_ROLENAME& answer) {
  if (answer.error != 0) return UIHelper::ShowSvrReceiveErrorMsg(answer.error);
  // An accepted answer may come without a name; then the name that the player asked for counts.
  GlobalDatas::Datas().Name = answer.name.empty() ? DepotStageEvent::State::Ins().mAskedName : std::string(answer.name);
  DepotStageEvent::RenewOwnSummary();
  DepotStageEvent::Events::Ins().OnReceiveChangeName();
}

void ReceivRoleCountry(const TSM_CHANGE_COUNTRY& answer) {
  if (answer.error != 0) return UIHelper::ShowSvrReceiveErrorMsg(answer.error);
  GlobalDatas::Datas().country = answer.country;
  DepotStageEvent::RenewOwnSummary();
  DepotStageEvent::Events::Ins().OnReceiveChangeCountry();
}

void ReceivRoleMilitaryRank(const TSM_LEVEL_UPDATE& rise) {
  GlobalDatas& player = GlobalDatas::Datas();
  // A level that is equal or lower is stored as well, but not celebrated.
  if (rise.level > player.Militaryrank()) CelebrateUpTo(rise.level);
  player.SetMilitaryrank(rise.level);
  DepotStageEvent::RenewOwnSummary();
  UICommonUtil::SetSceneWallMilitaryRankinfo(int(player.Militaryrank()));
  DepotStageEvent::Events::Ins().OnReceiveMilitaryRank();
  // Comes after SetMilitaryrank, so that the description can contain the new rank. The VIP level
  // is taken from VipDatas here, while ReceiveRoleInfo gets it from its message.
  SDKChannelManager::OnRoleLevelUp(SDKChannelManager::DescribeRole(VipDatas::Ins().GetVipLv()));
}

}  // namespace

std::span<const StageMessage> RoleMessages() {
  constexpr auto kType = PROTO_CMD_TYPE::CMD_TYPE_ROLE;
  // Static, because the returned span only refers to the array, which must outlive the call.
  // ReceiveNoRole is listed directly, since it reads nothing from its message. A guide update that
  // carries no number is sent as step 0.
  static constexpr StageMessage kMessages[] = {
      {kType, SM_NO_ROLE, &ReceiveNoRole},
      {kType, SM_CREATE_ROLE, HandledBy<ReceiveCreateRole>},
      {kType, SM_GET_ROLENAME, HandledBy<ReceiveGetRoleName>},
      {kType, SM_ROLE_INFO, HandledBy<ReceiveRoleInfo>},
      {kType, SM_CHANGE_COUNTRY, HandledBy<ReceivRoleCountry>},
      {kType, SM_CHANGE_ROLENAME, HandledBy<ReceivChangeRoleName>},
      {kType, SM_LEVEL_UPDATE, HandledBy<ReceivRoleMilitaryRank>},
      // The progress of the function guide, which the server stores.
      {MsgType_Fun_Guide, MsgCmd_Fun_Step_Update,
       [](const MessageObject& Msg) { SendGuideStep(std::uint32_t(Msg.Obj.Int().value_or(0))); }},
  };
  return kMessages;
}
