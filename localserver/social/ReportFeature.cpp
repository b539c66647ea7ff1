#include "base/Format.h"
#include "localserver/lobby/Lobby.h"
#include "protocol/PROTO_CHAT.h"
#include "protocol/PROTO_REPORT.h"
#include "rules/lobby/Errors.h"

using namespace localserver;
using namespace PROTO_REPORT;

namespace {

constexpr std::size_t kLongestComplaint = 400;  // bytes of a remark, or of what was said

void CountComplaint(Player& player) {
  constexpr std::int64_t kMostADay = 20;
  Counter today = player.Tally("reports", Period::Day);
  if (today >= kMostADay) throw Refused(eRoom_TooMuch);
  ++today;
}
// Only the latest complaints are kept, for the server's operators.
void ThankComplainer(const Player& player) {
  constexpr std::uint32_t kTaken = 789;  // the text that thanks for a complaint
  constexpr std::int64_t kKept = 5000;
  player.db.Run("DELETE FROM complaint WHERE rowid <= ?", player.db.LastId() - kKept);
  player.Send(TSM_SEND_ERROR{.error = kTaken});
}

}  // namespace

// Complaints about players, stored for the server's operators. They include the last battle of the player who
// complains, and the other player's statistics in it.
void ReportFeature(Lobby& lobby) {
  constexpr std::size_t kMostDeeds = 100;
  lobby.Tables("complaints",
               {"CREATE TABLE complaint (day INTEGER, role INTEGER, about TEXT, reasons TEXT, remark TEXT)",
                "ALTER TABLE complaint ADD COLUMN battle TEXT; ALTER TABLE complaint ADD COLUMN deeds TEXT",
                "ALTER TABLE complaint ADD COLUMN said TEXT"});
  lobby.On([](Player& player, const TCM_REPORT& complaint) {
    if (complaint.contont.size() > kLongestComplaint || complaint.roleID.size() > 40 || complaint.reason.size() > 20 ||
        complaint.propList.size() > kMostDeeds)
      throw Refused(eRoom_TooMuch);
    CountComplaint(player);
    std::string reasons;
    for (const std::uint32_t reason : complaint.reason) reasons += std::to_string(reason) + " ";
    std::string deeds;  // "3:7 5:24660": an EBattleStat and its value
    for (const TBattleProp& deed : complaint.propList) deeds += Format("{0}:{1} ", deed.battleProp, deed.value);
    const auto battle =
        player.db.First<std::string>("SELECT battle FROM rewarded WHERE role = ?", player.role).value_or("");
    player.db.Run(
        "INSERT INTO complaint (day, role, about, reasons, remark, battle, deeds) VALUES (?, ?, ?, ?, ?, ?, ?)",
        player.lobby.Day(), player.role, complaint.roleID, reasons, complaint.contont, battle, deeds);
    ThankComplainer(player);
  });
  lobby.On([](Player& player, const PROTO_CHAT::TCM_CHAT_REPORT& complaint) {
    if (complaint.remark.size() > kLongestComplaint || complaint.text.size() > kLongestComplaint ||
        complaint.to_role_id.size() > 40)
      throw Refused(eRoom_TooMuch);
    CountComplaint(player);
    player.db.Run("INSERT INTO complaint (day, role, about, remark, said) VALUES (?, ?, ?, ?, ?)", player.lobby.Day(),
                  player.role, complaint.to_role_id, complaint.remark, complaint.text);
    ThankComplainer(player);
  });
}
