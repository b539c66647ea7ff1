/*
 * Turns complaints about another player, from a report or about a chat line, into a text for the
 * server's operators. Both handlers check the sizes first and then call Complain, which applies
 * the daily limit, names both players, passes the text on and thanks the sender. So that a report
 * can name a battle, last_battle notes the latest one that began for each player.
 */
#include "base/Format.h"
#include "localserver/battle/Fights.h"
#include "localserver/lobby/Lobby.h"
#include "localserver/lobby/OperatorFiles.h"
#include "protocol/BATTLEPROP.h"
#include "protocol/PROTO_CHAT.h"
#include "protocol/PROTO_REPORT.h"
#include "rules/lobby/Errors.h"

#include <algorithm>
#include <iterator>

using namespace localserver;
using namespace PROTO_REPORT;

namespace {

constexpr std::size_t kLongestComplaint = 400;  // bytes of a remark
constexpr std::size_t kLongestLine = 2000;      // bytes of a line of the chat, which may contain a link

constexpr std::string_view kReasons[] = {"inactive", "sabotages the team", "cheats", "insults others",
                                         "has an offensive name"};  // by StdReport::CauseID

struct Stat {
  std::uint32_t number;
  std::string_view name;
};
constexpr Stat kStats[] = {{BATTLEPROP::EBattleStatAtkKill, "destroyed"},
                           {BATTLEPROP::EBattleStatDie, "was destroyed"},
                           {BATTLEPROP::EBattleStatAtkCount, "shots"},
                           {BATTLEPROP::EBattleStatAtkHit, "hits"},
                           {BATTLEPROP::EBattleStatAtkOut, "damage"}};

// Both kinds of complaint share one tally, so the 21st of a day is refused whichever way it comes.
void Complain(Player& player, const std::string& about, std::string_view text) {
  constexpr std::uint32_t kTaken = 789;  // the text that thanks for a complaint
  constexpr std::int64_t kMostADay = 20;
  Counter today = player.Tally("reports", Period::Day);
  if (today >= kMostADay) throw Refused(eRoom_TooMuch);
  ++today;
  // An id that leads to role 0 is reported as a computer player instead of being refused.
  const Player other = player.lobby.Of(RoleOf(about));
  const std::string whom = other.role ? Format("{0} ({1})", other.Name(), other.role) : "a computer player";
  if (!TellOperators(player.lobby, "complaints.txt",
                     Format("{0} ({1}) complains about {2}", player.Name(), player.role, whom), text))
    throw Refused(eRoom_Failed);
  player.Send(TSM_SEND_ERROR{.error = kTaken});
}

std::string ReasonsIn(const TCM_REPORT& complaint) {
  std::string text;
  // Reasons count from 1 and the array from 0: 3 gives "cheats. ", while a number outside, such as
  // 9, is written as "reason 9. ".
  for (const std::uint32_t reason : complaint.reason)
    text += reason >= 1 && reason <= std::size(kReasons) ? Format("{0}. ", kReasons[reason - 1])
                                                         : Format("reason {0}. ", reason);
  return text;
}

// What the other player did in the battle, as the game of the player who complains has shown it.
std::string DeedsIn(const TCM_REPORT& complaint) {
  std::string text;
  for (const TBattleProp& deed : complaint.propList) {
    // Properties that aren't in kStats are skipped. EBattleStatDie with the value 2 comes out as
    // "was destroyed: 2. ".
    const auto known = std::ranges::find(kStats, deed.battleProp, &Stat::number);
    if (known != std::end(kStats)) text += Format("{0}: {1}. ", known->name, deed.value);
  }
  return text;
}

}  // namespace

// Complaints about players: complaints.txt in the server's folder, for its operators.
void ReportFeature(Lobby& lobby) {
  constexpr std::size_t kMostDeeds = 100;
  // These steps create the complaint table, extend it and drop it again; what remains is
  // last_battle.
  lobby.Tables("complaints",
               {"CREATE TABLE complaint (day INTEGER, role INTEGER, about TEXT, reasons TEXT, remark TEXT)",
                "ALTER TABLE complaint ADD COLUMN battle TEXT; ALTER TABLE complaint ADD COLUMN deeds TEXT",
                "ALTER TABLE complaint ADD COLUMN said TEXT", "DROP TABLE complaint",
                "CREATE TABLE last_battle (role INTEGER PRIMARY KEY, battle TEXT)"});
  Fights& fights = lobby.Part<Fights>();
  fights.OnBegun([&lobby, &fights](const std::string& role) {
    // The role is the primary key, so a new battle replaces the player's previous one. The battle
    // must already be in fights.battles when this is called, since the result of Of is
    // dereferenced.
    lobby.db.Run("INSERT OR REPLACE INTO last_battle VALUES (?, ?)", RoleOf(role), fights.battles.Of(role)->id);
  });
  lobby.On([](Player& player, const TCM_REPORT& complaint) {
    if (complaint.contont.size() > kLongestComplaint || complaint.roleID.size() > 40 || complaint.reason.size() > 20 ||
        complaint.propList.size() > kMostDeeds)
      throw Refused(eRoom_TooMuch);
    // Empty if no battle has been noted for the player. A finished text has, for example, "cheats.
    // " on the first line, then the remark, then "Battle b7. hits: 4. ".
    const auto battle =
        player.db.First<std::string>("SELECT battle FROM last_battle WHERE role = ?", player.role).value_or("");
    Complain(player, complaint.roleID,
             Format("{0}\n{1}\nBattle {2}. {3}", ReasonsIn(complaint), complaint.contont, battle, DeedsIn(complaint)));
  });
  lobby.On([](Player& player, const PROTO_CHAT::TCM_CHAT_REPORT& complaint) {
    if (complaint.remark.size() > kLongestComplaint || complaint.text.size() > kLongestLine ||
        complaint.to_role_id.size() > 40)
      throw Refused(eRoom_TooMuch);
    Complain(player, complaint.to_role_id, Format("{0}\nThey wrote: {1}", complaint.remark, complaint.text));
  });
}
