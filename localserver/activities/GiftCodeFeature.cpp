// Gift codes, which players find in notices and on pictures: lines of data/server/codes.tsv.
#include "base/Clock.h"
#include "base/Format.h"
#include "base/Split.h"
#include "localserver/activities/Activities.h"
#include "localserver/lobby/ServerData.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "rules/lobby/Errors.h"
#include "tables/helpers.h"

#include <algorithm>
#include <cctype>
#include <map>
#include <memory>
#include <utility>

using namespace localserver;
using namespace PROTO_ACTIVITY;

namespace {

constexpr std::string_view kCodes = "code";
enum CodeError : std::uint32_t { eCode_Unknown = 4481, eCode_Used = 4482, eCode_TooMany = 4483 };

std::string Normalized(std::string_view typed) {  // ignores case and surrounding blanks
  std::string code(Trimmed(typed));
  // std::toupper takes the value of an unsigned char; a negative char, as in UTF-8 text, would be
  // undefined behaviour. " ab12 " becomes "AB12".
  std::ranges::transform(code, code.begin(), [](unsigned char letter) { return char(std::toupper(letter)); });
  return code;
}

// Today's wrong codes. They are kept in memory, since a refusal undoes all changes of the database.
class Guesses {
public:
  int& Of(const Player& player) {
    const auto today = player.lobby.Day();
    // The first access on a new day clears the guesses of all players. The reference returned
    // leads into the map, so ++wrong in Redeem lasts although a throw follows it.
    if (std::exchange(day_, today) != today) guesses_.clear();
    return guesses_[player.role];
  }

private:
  std::int64_t day_ = 0;
  std::map<RoleId, int> guesses_;
};

void Redeem(Player& player, Guesses& guesses, const std::string& typed) {
  constexpr int kMost = 10;
  if (!player.lobby.Part<Activities>().Now(player, kCodes)) throw Refused(eSign_NotNow);
  int& wrong = guesses.Of(player);
  // After ten wrong codes, a right one is refused as well until the next day.
  if (wrong >= kMost) throw Refused(eCode_TooMany);
  const std::string code = Normalized(typed);
  const std::int64_t now = Clock::UnixTime();
  for (const DataRow& row : ServerRows(player.lobby, "codes.tsv")) {
    if (Normalized(row.Text("code")) != code) continue;
    const auto from = row.Day("from"), until = row.Day("until", "23:59:59");
    // A row outside its dates is passed over, not refused, as another row can have the same code.
    // If none fits, the code counts as wrong.
    if ((from && now < *from) || (until && *until < now)) continue;
    // Tallied under the normalized code, so another spelling isn't a new code. A code used before
    // is refused without counting as wrong.
    Counter had = player.Tally(Format("code {0}", code), Period::Ever);
    if (had) throw Refused(eCode_Used);
    ++had;
    player.Give(row.ItemList("gives"));
    return player.Send(PROTO_CMD_TYPE::CMD_TYPE_ACTIVITY, SM_ACTIVITY_LIBAOMA);
  }
  ++wrong;
  throw Refused(eCode_Unknown);
}

}  // namespace

void GiftCodeFeature(Lobby& lobby) {
  lobby.Part<Activities>().On(kCodes);
  lobby.On([guesses = std::make_shared<Guesses>()](Player& player, const TCM_ACTIVITY_LIBAOMA& request) {
    Redeem(player, *guesses, request.libaoma);
  });
}
