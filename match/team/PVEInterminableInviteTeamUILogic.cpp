/*
 * Adds to the common team room a button with which the captain sends invitations either to world
 * chat or to the guild's chat. The choice is one flag: OnChannel flips it and redraws, ShowMore
 * turns it into the button's label, and Announce reads it when the base class has a line to send.
 */
#include "match/team/PVEInterminableInviteTeamUILogic.h"

#include "base/Format.h"
#include "core/state/GlobalConfig.h"
#include "protocol/PROTO_ITEMPACK.h"
#include "state/match/team/TeamRecord.h"
#include "state/social/chat/ChatRequests.h"
#include "state/social/guild/GuildRequests.h"
#include "state/social/guild/LegionDataMod.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"
#include "widgets/teams/TeamModuleManager.h"

TeamRecord& PVEInterminableInviteTeamUILogic::Team() const { return TeamModuleManager::Ins().team; }

void PVEInterminableInviteTeamUILogic::LoadResource() {
  TeamRoom::LoadResource();
  need("ChannelButton").click(this, &PVEInterminableInviteTeamUILogic::OnChannel);
}

void PVEInterminableInviteTeamUILogic::ShowMore(const ClassLimits&) {
  ShowMoney({PROTO_ITEMPACK::CurrencyType_Medals});
  // Falls back to world chat once the player has no guild, so that the label and Announce agree.
  mToGuild = mToGuild && LegionDataMod::Ins().Exist();
  UpdateActive("ChannelButton", Team().OwnerisCaptain() && GlobalConfig::Ins().EnableChat);
  UpdateLabel(Find<engine::Button>("ChannelButton"),
              Format(L("ID_Tip_Value"), L("ID_ChatTo"), L(mToGuild ? "ID_CHAT_Legion" : "ID_CHAT_World")));
}

void PVEInterminableInviteTeamUILogic::OnChannel() {
  if (!LegionDataMod::Ins().Exist()) return UIHelper::ShowToast({L("ID_ActivityUnJoinLegion")});
  mToGuild = !mToGuild;
  ReloadDatas();
}

void PVEInterminableInviteTeamUILogic::Announce(const std::string& line) const {
  if (mToGuild)
    DepotStageEvent::SendArmyChatMsgToServer(line, WorldChatMsgType::LegionTeamInvite);
  else
    TeamRoom::Announce(line);
}
