#pragma once

#include "localserver/lobby/Lobby.h"
#include "protocol/PROTO_SOLDER.h"
#include "protocol/PROTO_TASKSOLDER.h"

#include <cstdint>
#include <string_view>
#include <vector>

namespace localserver {

// Their texts are in data/texts/social_comrades.tsv.
enum ComradeError : std::uint32_t {
  eComrade_NotNew = 1121,  // the player's rank is too high for having a veteran
  eComrade_HasVeteran = 1122,
  eComrade_NoCode = 1123,  // no veteran has this code
  eComrade_Turned = 1124,  // the newcomer already leads this veteran
  eComrade_Gone = 1125,    // the veteran doesn't lead this newcomer
  eComrade_Enough = 1126,  // the veteran has reached the limit of newcomers
};

// Veterans lead newcomers through their first week. A newcomer enters a veteran's code, which sends a request.
// Afterwards the newcomer's progress rewards both: each task once the newcomer, and once the veteran who leads them at
// that time. The conditions use lifetime counters (TaskCounts), so nothing is counted here.
class Comrades {
public:
  explicit Comrades(Lobby& lobby);

  static constexpr std::uint32_t kNewBelow = 10, kVeteranFrom = 5;  // ranks. Between them a player can be both
  static constexpr std::int64_t kAtOnce = 5, kInAll = 30;           // a veteran's limits for newcomers

  RoleId VeteranOf(RoleId newcomer) const;  // 0: they have no veteran
  std::vector<RoleId> NewcomersOf(RoleId veteran) const;

  // Requests. They refuse what isn't possible.
  void Ask(const Player& newcomer, std::string_view code);
  void Agree(const Player& veteran, RoleId newcomer);
  void Refuse(const Player& veteran, RoleId newcomer);
  void LetGo(const Player& veteran, RoleId newcomer);
  void PayVeteran(const Player& veteran, RoleId newcomer, std::uint32_t task) const;  // StdFetter
  void PayNewcomer(const Player& newcomer, std::uint32_t task) const;                 // StdFetterNewuser
  void OpenBox(const Player& veteran, std::uint32_t box) const;                       // StdFetterProgress

  // Messages without a request.
  void SendAll(const Player& player) const;    // nothing while the server has no other player
  void SendSteps(const Player& player) const;  // sends a newcomer's progress to them and their veteran

private:
  std::vector<RoleId> Asking(RoleId veteran) const;
  PROTO_SOLDER::TSM_SOLDER_BASE BaseOf(const Player& player) const;
  PROTO_SOLDER::TSM_SOLDER_TASK TasksOf(const Player& newcomer) const;  // for the veteran
  std::vector<PROTO_TASKSOLDER::stTask> OwnTasksOf(const Player& newcomer) const;
  PROTO_SOLDER::TSM_SOLDER_PROGRESS ProgressOf(const Player& veteran) const;
  bool MayAsk(const Player& newcomer) const;
  bool DropRequest(const Player& newcomer, const Player& veteran) const;
  void DropRequests(const Player& newcomer) const;  // to all veterans
  void MailTheRest(const Player& veteran, const Player& newcomer) const;
  void SendBound(const Player& newcomer) const;  // after the newcomer's veteran has changed

  Lobby& lobby_;
};

}  // namespace localserver
