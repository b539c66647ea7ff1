#pragma once

#include "localserver/lobby/Player.h"
#include "protocol/PROTO_TITLE.h"

#include <cstdint>
#include <optional>
#include <vector>

struct StdTitle;

namespace localserver {

// Weekly rankings of Scores that are only used for titles.
constexpr std::uint32_t kKillsOfWeek = 4351, kTreesOfWeek = 4352;

// Titles and decorations of players: rows of StdTitle, whose sheet contains the conditions. One per lobby.
class Titles {
public:
  using Kind = PROTO_TITLE::ETitleType;
  using Record = PROTO_TITLE::TTitleData;

  explicit Titles(Lobby& lobby);

  std::vector<Record> Of(const Player& player) const;    // all titles of the player
  std::vector<Record> Worn(const Player& player) const;  // currently worn: at most one of each kind
  // The worn titles as shown to players: a title can have the look of another one.
  std::vector<std::uint32_t> WornBy(const Player& player) const;
  std::uint32_t ThemeOf(const Player& player) const;  // the look of the player's lobby hall

  // Extends an existing title; 0: permanently.
  void Give(const Player& player, const StdTitle& title, std::int64_t seconds = 0);
  bool GiveEarned(const Player& player) const;  // gives all titles whose conditions are met now. False: no new ones
  void Wear(const Player& player, const std::vector<std::uint32_t>& ids) const;  // replaces all worn titles
  void ChangeLook(const Player& player, const Record& request) const;
  void Send(const Player& player) const;       // only to the player
  void SendToAll(const Player& player) const;  // also to players who see them

private:
  std::vector<std::uint32_t> Earned(const Player& player) const;

  Lobby& lobby_;
};

}  // namespace localserver
