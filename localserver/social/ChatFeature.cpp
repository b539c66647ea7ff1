/*
 * Connects the chat messages of the game to the lobby's Chat. The three handlers for written lines
 * choose the channel and hand text and sender to Chat::Say, which refuses, stores and delivers;
 * another one asks for earlier lines. The cheat "chat" goes past Chat and sends its lines straight
 * to the player who used it, so they are neither stored nor slowed down.
 */
#include "localserver/social/Chat.h"
#include "protocol/PROTO_CHAT.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_TEAM.h"
#include "rules/lobby/SaidText.h"

#include <algorithm>

using namespace localserver;
using namespace PROTO_CHAT;

namespace {

// For testing screens: a number of made-up lines, in all channels.
std::string AddTestLines(const Player& player, int count) {
  constexpr const char* kSaid[] = {
      "I take the left ford, who comes along?", "好的，我们走。", "gg E03",
      "Last time they had two helicopters behind the mill, so look up before you cross the bridge."};
  const auto roles = player.db.Rows<std::string>("SELECT id FROM role ORDER BY id LIMIT 20");
  for (int i = 0; i < count; ++i) {
    const std::string& who = roles[std::size_t(i) % roles.size()];
    const std::string text = kSaid[i % 4];
    // Five cases against four texts: 20 lines show each text in each case, 4 lines private, 4 to a
    // team, 4 to a region and 8 to the world.
    switch (i % 5) {
      case 0: player.Send(TSM_CHAT_PRIVATE{.SendRoleID = who, .ReceRoleID = player.Uid(), .TextContent = text}); break;
      case 1:
        player.Send(PROTO_TEAM::TSM_CHAT_TEAM{.RoleID = who, .TextContent = text, .MatchMode = 1, .unShowGroup = 0});
        break;
      case 2: player.Send(TSM_CHAT_REGION{.RoleID = who, .TextContent = text}); break;
      default: player.Send(TSM_CHAT_WORLD{.RoleID = who, .TextContent = text, .Type = 0, .ChatTime = 0});
    }
  }
  return "Said";
}

}  // namespace

void ChatFeature(Lobby& lobby) {
  Chat& chat = lobby.Part<Chat>();
  // The receiver stays 0, by which Chat::SendMissed finds public lines.
  lobby.On([&chat](Player& player, const TCM_CHAT_WORLD& said) {
    chat.Say(player, Chat::World, said.Type, SaidText(said), 0, said.Number);
  });
  // No number is passed: local lines aren't stored, so a repeated one couldn't be recognized by
  // it.
  lobby.On([&chat](Player& player, const TCM_CHAT_REGION& said) { chat.Say(player, Chat::Local, 0, SaidText(said)); });
  lobby.On([&chat](Player& player, const TCM_CHAT_PRIVATE& said) {
    chat.Say(player, Chat::Private, 0, SaidText(said), RoleOf(said.ReceRoleID), said.Number);
  });
  lobby.On(PROTO_CMD_TYPE::CMD_TYPE_SOCIAL_CHAT, CM_CHAT_EARLIER,
           [&chat](const Player& player) { chat.SendEarlier(player); });
  lobby.Cheat("chat", [](Player& player, const Lobby::Words& words) {
    return AddTestLines(player, std::clamp(words.Number(0, 20), 0, 500));
  });
}
