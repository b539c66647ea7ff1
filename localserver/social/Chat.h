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
  eChat_Alone = 4303,   // nobody of their country is here
  eChat_Nobody = 4304,  // there is no such player
};

// What players say in the lobby. What is said to the world, to one player or to a guild is kept, so that those read it
// who were away. One a lobby:
//
//   lobby.Part<Chat>().Say(player, Chat::Private, 0, "Tonight at nine?", friend);
class Chat {
public:
  enum Channel { World = 1, Local = 2, Private = 3, Legion = 4 };  // as the game's ChatChannel

  explicit Chat(Lobby& lobby);

  // `type` (WorldChatMsgType): 0 is typed. All others have one link, which names who says it. Refuses what can't be
  // said. With a `number`, what they say again after their line has dropped is said once.
  void Say(const Player& from, Channel to, std::uint32_t type, const std::string& text, RoleId whom = 0,
           std::uint32_t number = 0);

private:
  struct Line {
    std::uint64_t id = 0;    // 0: it isn't kept
    std::uint32_t time = 0;  // Unix seconds
    Channel channel = World;
    std::uint32_t type = 0;
    RoleId sender = 0, receiver = 0;
    std::string text;
    std::uint32_t number = 0;
  };
  std::string LineWithLink(const Player& from, std::uint32_t type, const std::string& text) const;
  bool HasSaid(const Player& from, std::uint32_t number) const;
  void SayToGuild(const Player& from, std::uint32_t type, const std::string& text, std::uint32_t number) const;
  Line Keep(Line line) const;
  void Tell(const Player& player, const Line& line) const;
  static void Send(const Player& player, const Line& line);
  void SayLocally(const Player& from, const std::string& text) const;
  void TellMissed(const Player& player) const;
  void MarkHeard(RoleId role, std::uint64_t line) const;

  Lobby& lobby_;
  std::map<std::tuple<RoleId, Channel, bool>, double> last_;  // when they last said something there, typed or not
};

}  // namespace localserver
