/*
 * Connects the mailbox to the lobby. Before a player enters, overdue mails are settled and new
 * ones from the server's table are stored; on entry the whole mailbox goes to the client. After
 * that, the client's requests to read, claim or remove go straight to Mails, which sends the
 * updates. A tally for each id in the table remembers what a player has already been sent.
 */
#include "base/Lines.h"
#include "localserver/lobby/Lobby.h"
#include "localserver/lobby/ServerData.h"
#include "localserver/social/Mails.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "tables/helpers.h"
#include "tables/rows_item.h"
#include "tables/rows_social.h"
#include "tables/store.h"

#include <algorithm>
#include <ranges>
#include <string>

using namespace localserver;

namespace {

// Sends the mails of data/server/mails.tsv, each once to every player. One with a wrong cell waits until its line is
// corrected.
void SendToAll(const Player& player) {
  for (const DataRow& row : ServerRows(player.lobby, "mails.tsv")) {
    Counter sent = player.Tally("mail." + row.Text("id"), Period::Ever);
    if (sent) continue;
    Mail mail{.items = row.ItemList("items")};
    if (const auto one = row.Number("template")) mail.template_ = std::uint32_t(one);
    // Counted only now: if a wrong items or template cell stops the reading above, the mail still
    // counts as unsent and gets its chance at a later login.
    ++sent;
    if (const std::string text = row.Text("text"); !text.empty()) mail.params = {WithLines(text)};
    player.lobby.Part<Mails>().Send(player.role, mail);
  }
}

void SendAllMails(const Player& player) {
  constexpr std::size_t kFirst = 50;  // a list replaces what the client has, and must fit into a package
  auto mails = player.lobby.Part<Mails>().Of(player.role);
  std::ranges::reverse(mails);  // clients add new ones at the end
  // With 120 mails, the 50 oldest go out as the list and the other 70 follow one by one, the
  // newest last. With 12, rest is the end and nothing follows.
  const auto rest = mails.begin() + std::ptrdiff_t(std::min(mails.size(), kFirst));
  std::vector<PROTO_EMAIL::TEmail> newer(rest, mails.end());
  mails.erase(rest, mails.end());
  player.Send(PROTO_EMAIL::TSM_LIST{.Emails = std::move(mails)});
  for (PROTO_EMAIL::TEmail& mail : newer) player.Send(PROTO_EMAIL::TSM_APPEND{.Email = std::move(mail)});
}

}  // namespace

void MailFeature(Lobby& lobby) {
  Mails& mails = lobby.Part<Mails>();
  lobby.BeforeEnter([&mails](Player& player) { mails.EndOld(player); });
  lobby.BeforeEnter(SendToAll);
  lobby.OnEnter(SendAllMails);
  lobby.On(
      [&mails](Player& player, const PROTO_EMAIL::TCM_MARKREAD& request) { mails.MarkRead(player, request.EmailId); });
  lobby.On([&mails](Player& player, const PROTO_EMAIL::TCM_GETITEM& request) { mails.Take(player, request.EmailId); });
  lobby.On([&mails](Player& player, const PROTO_EMAIL::TCM_REMOVE& request) { mails.Remove(player, request.EmailId); });
  lobby.On(PROTO_CMD_TYPE::CMD_TYPE_EMAIL, PROTO_EMAIL::CM_ONEKYGETITEM,
           [&mails](Player& player) { mails.TakeAll(player); });
  lobby.Cheat("mail", [&mails](Player& player, const Lobby::Words& words) {  // item, count
    const int item = words.Number(0);
    if (!GetMetaData<StdItem>(item)) return std::string("There is no such item");
    mails.Send(player.role, {.params = {"ID_Mail_Parcel"}, .items = {{item, words.Number(1, 1)}}});
    return std::string("Sent");
  });
}
