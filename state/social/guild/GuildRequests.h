#pragma once

#include "protocol/PROTO_ARMY_FRAME.h"
#include "state/social/chat/ChatMsgDataManager.h"

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

// Requests to the guilds' server. They never block: answers come as messages (GuildMessages.cpp).
namespace DepotStageEvent {

using PROTO_ARMY_FRAME::EArmyJob;
using PROTO_ARMY_FRAME::EJoinSet;

// ---- finding and leaving
// False: see NetSubsystem::Send.
bool SendLegionListToServer(std::uint32_t BeginId, std::uint32_t Count);
bool SendLegionSearchCondition(PROTO_ARMY_FRAME::TCM_ARMY_SEARCH data);
bool SendLegionSearchNameId(std::uint32_t nameId);
bool SendApplyforLegionToServer(const std::string& LegionId);  // with the number that links name
void SendOneKeyApplyforLegionToServer();
void SendLegionExitToServer();
void SendLegionDestroyToServer();  // by a leader who is the only member

// ---- data of the player's own guild
void SendLegionInfoToServer();
// Whether the guild's record is here. Otherwise asks for it: not every server sends it at the login.
bool CheckLegionInfoExist();
void SendLegionMemberListToServer();
void SendLegionLogs(bool listens);  // requests all three, and whether to receive new entries

// ---- for officers
void SendLegionSetNoticeToServer(const std::string& NewNotice);
void SendLegionSetManifestoToServer(const std::string& NewManifesto);
void SendLegionSetJoinsetToServer(std::uint32_t JoinLevel, std::uint32_t JoinVip);
void SendLegionSetApproveToServer(EJoinSet JoinSet);
void SendLegionKickToServer(const std::string& MemberId);
void SendLegionChangeJobToServer(const std::string& MemberId, EArmyJob Job);
void SendLegionApproveListToServer();
void SendLegionApproveToServer(std::vector<std::uint32_t> listId, bool Pass);
void SendLegionInviteCountToServer();  // with each invitation to the world

// ---- donations and the wheel
void SendLegionDonateToServer(std::uint32_t DonateItemId, std::uint32_t Multiple);
void SendLegionSkillsToServer();
void SendLegionWelfareInfoToServer();
void SendLegionWelfareRandomToServer(bool bRepeat);

void SendArmyChatMsgToServer(std::string_view text, WorldChatMsgType type = WorldChatMsgType::Normal);

}  // namespace DepotStageEvent
