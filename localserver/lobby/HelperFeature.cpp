#include "base/Files.h"
#include "localserver/World.h"
#include "localserver/http/Json.h"

#include <chrono>
#include <filesystem>

using namespace localserver;

namespace {

// What the client calls a page, and the mark on its button.
constexpr struct {
  const char *page, *entrance, *mark;
} kPages[] = {
    {"activity/index.html", "activity", "activitypot"},
    {"pull/index.html", "spread", "pot"},
    {"sdk/index.html", "tactic", "gonglvspot"},
    {"sdk/club.html", "club", "clubpot"},
};

// Unix time of its last change; 0: there is no such page.
std::int64_t ChangeOf(const std::filesystem::path& page) {
  std::error_code error;
  const auto change = std::filesystem::last_write_time(page, error);
  if (error) return 0;
  return std::chrono::duration_cast<std::chrono::seconds>(std::chrono::file_clock::to_sys(change).time_since_epoch())
      .count();
}

}  // namespace

// Pages besides the game, from data/server/web: whoever puts one of them there gives all players a button for it. The
// client asks which there are, and says which change of each its player has seen: {"messages": [{"EventType":
// "Entrance", …}, …]}.
void HelperFeature(Lobby& lobby) {
  lobby.OnHttp("/helper", [&lobby](const HttpRequest& request) {
    const Json seen = ReadJson(request.body);
    Json messages = Json::array();
    for (const auto& one : kPages) {
      const std::int64_t change = ChangeOf(lobby.world.options.data / "web" / one.page);
      messages.push_back({{"EventType", "Entrance"}, {one.entrance, change > 0}});
      messages.push_back({{"EventType", one.mark},
                          {one.mark, std::to_string(change) != TextOf(seen, one.entrance)},
                          {"change", std::to_string(change)}});
    }
    return JsonAnswer({{"messages", messages}});
  });
}
