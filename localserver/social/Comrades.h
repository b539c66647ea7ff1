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
  eComrade_NotNew = 1121,  // their rank is too high for a veteran
  eComrade_HasVeteran = 1122,
  eComrade_NoCode = 1123,  // no veteran has it
  eComrade_Turned = 1124,  // they are a newcomer of the player whom they want to lead
  eComrade_Gone = 1125,    // they don't lead this newcomer
  eComrade_Enough = 1126,  // they have led as many as one may
};

// Veterans who lead newcomers through their first week. A newcomer enters a veteran's code, which sends a request.
// Afterwards each of their steps rewards both: every task once the newcomer, and once the veteran who leads them at
// that time. The conditions use lifetime counters (TaskCounts), so nothing is counted here.
class Comrades {
public:
  explicit Comrades(Lobby& lobby);

  static constexpr std::uint32_t kNewBelow = 10, kVeteranFrom = 5;  // ranks. Between them one may be both
  static constexpr std::int64_t kAtOnce = 5, kInAll = 30;           // newcomers of a veteran

  RoleId VeteranOf(RoleId newcomer) const;  // 0: they have no veteran
  std::vector<RoleId> LedBy(RoleId veteran) const;

  // What players ask for. Each refuses what can't be.
  void Ask(const Player& newcomer, std::string_view code);
  void Agree(const Player& veteran, RoleId whose);
  void Refuse(const Player& veteran, RoleId whose);
  void LetGo(const Player& veteran, RoleId whom);
  void PayVeteran(const Player& veteran, RoleId whose, std::uint32_t task) const;  // StdFetter
  void PayNewcomer(const Player& newcomer, std::uint32_t task) const;              // StdFetterNewuser
  void OpenBox(const Player& veteran, std::uint32_t box) const;                    // StdFetterProgress

  // Messages without a request.
  void TellAll(const Player& player) const;    // nothing while they are the only player of the server
  void TellSteps(const Player& player) const;  // sends progress to them and their veteran

private:
  std::vector<RoleId> Asking(RoleId veteran) const;
  PROTO_SOLDER::TSM_SOLDER_BASE BaseOf(const Player& player) const;
  PROTO_SOLDER::TSM_SOLDER_TASK TasksOf(const Player& newcomer) const;  // for their veteran
  std::vector<PROTO_TASKSOLDER::stTask> OwnTasksOf(const Player& newcomer) const;
  PROTO_SOLDER::TSM_SOLDER_PROGRESS ProgressOf(const Player& veteran) const;
  bool DropRequest(const Player& newcomer, const Player& veteran) const;
  void TellBound(const Player& newcomer) const;  // they have a veteran now, or none any more

  Lobby& lobby_;
};

}  // namespace localserver
