#pragma once

#include "localserver/lobby/Lobby.h"

#include <cstdint>
#include <map>
#include <string>
#include <tuple>

namespace localserver {

enum ChatError : std::uint32_t {
  eChat_TooSoon = 4301,
  eChat_BadLink = 4302,
  eChat_Alone = 4303,   // no other player of the same country is online
  eChat_Nobody = 4304,  // there is no such player
};

// The lobby's chat. Lines to the world, to one player or to a guild are stored for absent players. One per lobby:
//
//   lobby.Part<Chat>().Say(player, Chat::Private, 0, "Tonight at nine?", friend);
class Chat {
public:
  enum Channel { World = 1, Local = 2, Private = 3, Legion = 4 };  // as in the game's ChatChannel

  explicit Chat(Lobby& lobby);

  // `type` (WorldChatMsgType): 0 is typed text. All other types have one link, which contains its author. Refuses
  // invalid lines. With a `number`, a line that is repeated after a reconnection is sent only once.
  void Say(const Player& from, Channel to, std::uint32_t type, const std::string& text, RoleId receiver = 0,
           std::uint32_t number = 0);
  // What the player has read already: games forget it when they are closed.
  void SendEarlier(const Player& player) const;
  // Refuses players who write faster than anybody can to one player, a guild or a team. For anything else that others
  // get to see, such as invitations, with another `refusal`.
  void NeedPause(const Player& from, std::uint32_t refusal = eChat_TooSoon);

private:
  // So that nobody is flooded by many accounts of one person.
  void NeedPauseInNetwork(const Player& from, std::uint32_t refusal = eChat_TooSoon) const;
  struct Line {
    std::uint64_t id = 0;    // 0: not stored
    std::uint32_t time = 0;  // Unix seconds
    Channel channel = World;
    std::uint32_t type = 0;
    RoleId sender = 0, receiver = 0;
    std::string text;
    std::uint32_t number = 0;
  };
  std::string LineWithLink(const Player& from, std::uint32_t type, const std::string& text) const;
  bool HasSaid(const Player& from, std::uint32_t number) const;
  void SayToPlayer(const Player& from, Line line) const;
  void SayToGuild(const Player& from, Line line) const;
  void SayToAll(const Player& from, const Line& line);
  Line Keep(Line line) const;
  void Deliver(const Player& player, const Line& line) const;
  static void Send(const Player& player, const Line& line, bool earlier = false);
  void SayLocally(const Player& from, const std::string& text) const;
  void SendMissed(const Player& player) const;
  void MarkReceived(RoleId role, std::uint64_t line) const;

  Lobby& lobby_;
  // Time of the player's last line of this type in this channel: who shows a vehicle can invite a team at once.
  std::map<std::tuple<RoleId, Channel, std::uint32_t>, double> last_;
  // Of lines to one player, a guild or a team. Many at once: a lost connection holds lines back.
  RateLimits<RoleId> paces_{30, 1};
};

}  // namespace localserver
