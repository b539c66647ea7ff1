#pragma once

#include "localserver/lobby/Player.h"
#include "protocol/PROTO_TITLE.h"

#include <cstdint>
#include <optional>
#include <vector>

struct StdTitle;

namespace localserver {

// Rankings of Scores, a week each, that only decide about titles.
constexpr std::uint32_t kKillsOfWeek = 4351, kTreesOfWeek = 4352;

// Titles and decorations of players: rows of StdTitle, whose sheet says who gets which. One per lobby.
class Titles {
public:
  using Kind = PROTO_TITLE::ETitleType;
  using Record = PROTO_TITLE::TTitleData;

  explicit Titles(Lobby& lobby);

  std::vector<Record> Of(const Player& player) const;    // all that they have
  std::vector<Record> Worn(const Player& player) const;  // one of each kind at most
  // What they wear, as others see it: one of their titles may have the look of another one.
  std::vector<std::uint32_t> WornBy(const Player& player) const;
  std::uint32_t ThemeOf(const Player& player) const;  // how the hall of their lobby looks

  void Give(const Player& player, const StdTitle& title, std::int64_t seconds = 0);  // extends it; 0: permanently
  bool GiveEarned(const Player& player) const;  // those whose conditions they fulfil by now. False: there is no new one
  void Wear(const Player& player, const std::vector<std::uint32_t>& ids) const;  // instead of all that they wear
  void ChangeLook(const Player& player, const Record& wish) const;
  void Tell(const Player& player) const;     // them
  void TellAll(const Player& player) const;  // also players who see them

private:
  std::vector<std::uint32_t> Earned(const Player& player) const;

  Lobby& lobby_;
};

}  // namespace localserver
