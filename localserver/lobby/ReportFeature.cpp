#include "base/Format.h"
#include "localserver/lobby/Errors.h"
#include "localserver/lobby/Lobby.h"
#include "protocol/PROTO_REPORT.h"

using namespace localserver;
using namespace PROTO_REPORT;

// Complaints about players, kept for whoever runs the server: with the complainer's last battle, and what his game says that
// the other one did there.
void ReportFeature(Lobby& lobby) {
  constexpr std::int64_t kMostADay = 20;
  constexpr std::size_t kLongest = 400;  // bytes of a remark
  constexpr std::size_t kMostDeeds = 100;
  constexpr std::uint32_t kTaken = 789;
  lobby.Tables("complaints", {"CREATE TABLE complaint (day INTEGER, role INTEGER, about TEXT, reasons TEXT, remark TEXT)",
                              "ALTER TABLE complaint ADD COLUMN battle TEXT; ALTER TABLE complaint ADD COLUMN deeds TEXT"});
  lobby.On([](Player& player, const TCM_REPORT& complaint) {
    Counter today = player.Tally("reports", Period::Day);
    if (today >= kMostADay || complaint.contont.size() > kLongest || complaint.roleID.size() > 40 || complaint.reason.size() > 20 ||
        complaint.propList.size() > kMostDeeds)
      throw Refused(eRoom_TooMuch);
    ++today;
    std::string reasons;
    for (const std::uint32_t reason : complaint.reason) reasons += std::to_string(reason) + " ";
    std::string deeds;  // "3:7 5:24660": an EBattleStat and its value
    for (const TBattleProp& deed : complaint.propList) deeds += Format("{0}:{1} ", deed.battleProp, deed.value);
    const auto battle = player.db.First<std::string>("SELECT battle FROM rewarded WHERE role = ?", player.role).value_or("");
    player.db.Run("INSERT INTO complaint VALUES (?, ?, ?, ?, ?, ?, ?)", player.lobby.Day(), player.role, complaint.roleID, reasons,
                  complaint.contont, battle, deeds);
    player.Send(TSM_SEND_ERROR{.error = kTaken});
  });
}
