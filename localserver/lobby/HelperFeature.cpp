#include "localserver/World.h"
#include "localserver/http/Json.h"
#include "localserver/lobby/ServerData.h"
#include "localserver/social/Sharing.h"

using namespace localserver;

namespace {

// For each page, the client's names of its button and of the red dot on it.
constexpr struct {
  const char *page, *entrance, *mark;
} kPages[] = {
    {"activity/index.html", "activity", "activitypot"},
    {"pull/index.html", "spread", "pot"},
    {"sdk/index.html", "tactic", "gonglvspot"},
    {"sdk/club.html", "club", "clubpot"},
};

}  // namespace

// Web pages in data/server/web: each existing one gets a button in all players' lobbies. The client asks for the list,
// and sends which version of each its player has seen: {"messages": [{"EventType": "Entrance", …}, …]}.
void HelperFeature(Lobby& lobby) {
  lobby.OnHttp("/helper", [&lobby](const HttpRequest& request) {
    const Json seen = ReadJson(request.body);
    Json messages = Json::array();
    for (const auto& one : kPages) {
      std::int64_t change = ChangeOfPage(lobby, one.page);
      // The club's page also changes with the players' pictures.
      if (change && std::string_view(one.entrance) == "club") change += NewestPicture(lobby);
      messages.push_back({{"EventType", "Entrance"}, {one.entrance, change > 0}});
      messages.push_back({{"EventType", one.mark},
                          {one.mark, change && std::to_string(change) != TextOf(seen, one.entrance)},
                          {"change", std::to_string(change)}});
    }
    return JsonAnswer({{"messages", messages}});
  });
}
