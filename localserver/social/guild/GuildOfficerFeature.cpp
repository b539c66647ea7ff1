// What officers may do, depending on their posts (StdLegionMemLimit), and the guild's logs.
#include "localserver/activities/Activities.h"
#include "localserver/lobby/NameLooks.h"
#include "localserver/social/guild/GuildLogs.h"
#include "localserver/social/guild/Guilds.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "rules/lobby/Errors.h"
#include "tables/row_names.h"
#include "tables/rows_ranking.h"
#include "tables/store.h"

using namespace localserver;
using namespace PROTO_ARMY_FRAME;

namespace {

constexpr std::size_t kLongestNotice = 60, kLongestManifesto = 20;  // characters

// Replaces the guild's name for a price. The checks come before Pay, so a name refused by one of
// them costs nothing, and the database, the name lookup and the members' clients are brought into
// line afterwards.
void Rename(const Guilds& guilds, Player& player, std::string_view typed) {
  const Guild guild = guilds.Need(player, &StdLegionMemLimit::Change_Name);
  // Sending the current name again ends here, before the activity check and the payment, so an
  // unchanged name is free.
  if (typed == guild.name) return;
  player.lobby.Part<Activities>().NeedOpen("norename");
  const std::string name = CheckGuildName(typed);
  guilds.NeedFreeName(name, guild.id);
  player.Pay(GuildPrice(OtherRow::GuildRenamePrice));
  player.db.Run("UPDATE guild SET name = ? WHERE id = ?", name, guild.id);
  // GuildNames holds the name apart from the guild row, so both must be written or lookups would
  // keep the old one.
  player.lobby.Part<GuildNames>().Store(guild.id, name);
  // `guild` is a copy taken before the UPDATE and still carries the old name, which is why the
  // message takes `name`.
  guilds.Tell(player, guild, TSM_ARMY_NAME_CHG{.Name = name, .FreeChgName = 0});
  for (const Guilds::Member& one : guilds.Members(guild)) guilds.Changed(player.lobby.Of(one.role));
}

void SetConditions(const Guilds& guilds, const Player& player, const TCM_SET_JOINSET& request) {
  const Guild guild = guilds.Need(player, &StdLegionMemLimit::Change_Setting);
  // A level is valid only if StdRoleInfo has a row for it. This check and the one for VIP precede
  // the UPDATE, so a refused request changes neither condition.
  if (!GetMetaData<StdRoleInfo>(request.JoinLevel)) throw Refused(eRoom_TooMuch);
  NeedVipLevel(request.JoinVip);
  player.db.Run("UPDATE guild SET join_level = ?, join_vip = ? WHERE id = ?", request.JoinLevel, request.JoinVip,
                guild.id);
  guilds.Tell(player, guild, TSM_ARMY_JOINSET_CHG{.JoinLevel = request.JoinLevel, .JoinVip = request.JoinVip});
}

// What all players read is closed together with names.
Guild NeedForText(const Guilds& guilds, const Player& player, Guilds::Right right) {
  // The right is checked first, so a player without it is refused for that reason even while texts
  // are closed. The returned copy still holds the old texts.
  Guild guild = guilds.Need(player, right);
  player.lobby.Part<Activities>().NeedOpen("norename");
  return guild;
}

}  // namespace

// Binds the officers' and log messages to their handlers. `guilds` and `logs` are references to
// parts of the lobby, so the handlers capture those parts and not locals of this function, and
// they stay usable after it has returned.
void GuildOfficerFeature(Lobby& lobby) {
  using namespace PROTO_CMD_TYPE;
  constexpr auto kArea = CMD_TYPE_SOCIAL_ARMY_FRAME;
  Guilds& guilds = lobby.Part<Guilds>();
  GuildLogs& logs = lobby.Part<GuildLogs>();

  lobby.On([&guilds](Player& player, const TCM_SET_NAME& request) { Rename(guilds, player, request.Name); });
  lobby.On([&guilds](Player& player, const TCM_SET_NOTICE& request) {
    const Guild guild = NeedForText(guilds, player, &StdLegionMemLimit::Notice);
    // The result of GuildText is both stored and announced, so members who are told now read the
    // same text as those who load it later.
    const std::string text = GuildText(request.Notice, kLongestNotice);
    player.db.Run("UPDATE guild SET notice = ? WHERE id = ?", text, guild.id);
    guilds.Tell(player, guild, TSM_ARMY_NOTICE_CHG{.Notice = text});
  });
  lobby.On([&guilds](Player& player, const TCM_SET_MANIFESTO& request) {
    const Guild guild = NeedForText(guilds, player, &StdLegionMemLimit::Manifesto);
    const std::string text = GuildText(request.Manifesto, kLongestManifesto);
    player.db.Run("UPDATE guild SET manifesto = ? WHERE id = ?", text, guild.id);
    guilds.Tell(player, guild, TSM_ARMY_MANIFESTO_CHG{.Manifesto = text});
  });
  lobby.On([&guilds](Player& player, const TCM_SET_JOINSET& request) { SetConditions(guilds, player, request); });
  lobby.On([&guilds](Player& player, const TCM_SET_APPROVESET& request) {
    const Guild guild = guilds.Need(player, &StdLegionMemLimit::SetAuto_ApplyHandle);
    player.db.Run("UPDATE guild SET join_set = ? WHERE id = ?", request.JoinSet, guild.id);
    guilds.Tell(player, guild, TSM_ARMY_APPROVE_CHG{.JoinSet = request.JoinSet});
  });
  // Only announces an invitation. The line in the chat counts it (Chat::Say), since that may be refused.
  lobby.On(kArea, CM_INVITE_INC, [&guilds](Player& player) {
    player.Send(TSM_INVITE_COUNT{.Count = guilds.InvitesOf(guilds.Need(player, &StdLegionMemLimit::GlobalInvite))});
  });

  lobby.On(kArea, CM_APPROVE_LIST_ASK, [&guilds](Player& player) {
    player.Send(guilds.ApplicationsTo(guilds.Need(player, &StdLegionMemLimit::Approval)));
  });
  lobby.On([&guilds](Player& player, const TCM_APPROVE_HANDLE& request) {
    // Need isn't called for this message or the two below. The acting player is passed on, so
    // whether they hold the right is for Guilds to decide.
    guilds.Answer(player, request.ID, request.Pass);
  });
  lobby.On(
      [&guilds](Player& player, const TCM_MEMBER_KICK& request) { guilds.Expel(player, RoleOf(request.MemberID)); });
  lobby.On([&guilds](Player& player, const TCM_MEMBER_CHGJOB& request) {
    guilds.SetJob(player, RoleOf(request.MemberID), request.Job);
  });

  // Need is called without a right here, so membership is enough to read the logs.
  lobby.On(kArea, CM_LOG_ARMY_ASK, [&](Player& player) { player.Send(logs.Events(guilds.Need(player))); });
  lobby.On(kArea, CM_LOG_WELFARE_ASK, [&](Player& player) { player.Send(logs.Draws(guilds.Need(player))); });
  lobby.On(kArea, CM_LOG_DONATE_ASK, [&](Player& player) { player.Send(logs.Donations(guilds.Need(player))); });
  // The game opens and closes all three logs at once.
  for (const auto begin : {CM_LOG_ARMY_BEGIN, CM_LOG_WELFARE_BEGIN, CM_LOG_DONATE_BEGIN})
    lobby.On(kArea, begin, [&logs](Player& player) { logs.watching.insert(player.role); });
  // Watching is kept by role and not by log. The first of the three end messages already removes
  // the player, and the other two find nothing to erase.
  for (const auto end : {CM_LOG_ARMY_END, CM_LOG_WELFARE_END, CM_LOG_DONATE_END})
    lobby.On(kArea, end, [&logs](Player& player) { logs.watching.erase(player.role); });
  // A player may leave with the logs still open and send no end message, which would keep their
  // role in `watching`.
  lobby.OnLeave([&logs](Player& player) { logs.watching.erase(player.role); });
}
