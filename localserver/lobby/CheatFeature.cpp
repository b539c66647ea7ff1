/*
 * Registers the cheats for level, items and bulletins, and the handler that runs them. The text of
 * a TCM_GM is split into a name and words, FindCheat looks up the function by that name, and the
 * string it returns goes back as the answer. A cheat reports wrong words by throwing
 * std::invalid_argument, whose text is then the answer.
 */
#include "base/Format.h"
#include "base/Guard.h"
#include "base/Number.h"
#include "base/Split.h"
#include "localserver/World.h"
#include "localserver/lobby/Accounts.h"
#include "protocol/PROTO_CHAT.h"
#include "protocol/PROTO_GM.h"

using namespace localserver;
using namespace PROTO_GM;

namespace {

// Throws both when the word is absent and when it can't be read as a number, so the cheats need no
// checks of their own.
std::int64_t NumberAt(const Lobby::Words& words, std::size_t place) {
  const auto number = place < words.size() ? ReadNumber<std::int64_t>(words[place]) : std::nullopt;
  if (!number) throw std::invalid_argument("a number is missing");
  return *number;
}

}  // namespace

// Cheats for testing: "@rank 5" in the chat's private channel. Features add their own with Lobby::Cheat.
void CheatFeature(Lobby& lobby) {
  // The names are compared exactly, as MayCheat does, although the column ignores case. A wrong
  // name is only reported.
  lobby.Do("cheats", [&lobby] {
    for (const std::string& name : lobby.world.options.cheats)
      if (name != "*" && !lobby.db.First<RoleId>("SELECT id FROM role WHERE name = ? COLLATE BINARY", name))
        ReportException("--cheats", Format("\"{0}\" is no player's name. Capital letters matter", name));
  });
  lobby.Cheat("rank", [](Player& player, const Lobby::Words& words) {
    player.SetLevel(std::uint32_t(NumberAt(words, 0)));
    return std::string("Rank set");
  });
  lobby.Cheat("give", [](Player& player, const Lobby::Words& words) {  // item, count
    player.Give({std::uint32_t(NumberAt(words, 0)), words.size() > 1 ? NumberAt(words, 1) : 1});
    return std::string("Given");
  });
  lobby.Cheat("bulletin",
              [](Player& player, const Lobby::Words& words) {  // a row of StdNotice, and the values for its gaps
                const auto notice = std::uint32_t(NumberAt(words, 0));  // throws when there are no words
                // With the role, Bulletin sends the line as news about this player; "news" below
                // passes none and speaks for the server.
                player.lobby.Bulletin(notice, {words.begin() + 1, words.end()}, player.role);
                return std::string("Sent");
              });
  // "@news The server restarts at ten.": scrolls through every player's lobby, and stays in the chat.
  lobby.Cheat("news", [](Player& player, const Lobby::Words& words) {
    std::string text;
    for (const std::string& word : words) text += (text.empty() ? "" : " ") + word;
    if (text.empty()) throw std::invalid_argument("there is no news");
    player.lobby.Bulletin(0, {text});
    return std::string("Sent");
  });
  lobby.On([&lobby](Player& player, const TCM_GM& said) {
    if (!lobby.MayCheat(player)) return player.Send(TSM_GM{.TextContent = "You may not cheat here"});
    std::string name;
    Lobby::Words words;
    // "@give  7 2" makes the name "give" and the words "7" and "2": the empty part between two
    // spaces is dropped.
    ForEachPart(Trimmed(said.TextContent), " ", [&](std::string_view word) {
      if (word.empty()) return;
      if (name.empty())
        name = word.substr(word.starts_with("@"));
      else
        words.emplace_back(word);
    });
    const auto* cheat = player.lobby.FindCheat(name);
    std::string answer = "There is no cheat " + name;
    // The exception ends here, so the request's transaction is still committed. A cheat should
    // therefore read its words before it changes anything.
    try {
      if (cheat) answer = (*cheat)(player, words);
    } catch (const std::invalid_argument& wrong) {
      answer = wrong.what();
    }
    player.Send(TSM_GM{.TextContent = answer});
  });
}
