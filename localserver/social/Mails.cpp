/*
 * Keeps mails as rows of one table, with parameters as JSON and goods as text, and turns them into
 * protocol records in ReadMails. An empty goods text means that nothing is left to claim: Take
 * empties it, and both Remove and a second claim go by that. Changes are written to the database
 * first and then told to the player. EndOld settles what is overdue, by handing out the goods or
 * by giving the mail more time.
 */
#include "localserver/social/Mails.h"

#include "base/Clock.h"
#include "base/Format.h"
#include "localserver/economy/Shops.h"
#include "localserver/http/Json.h"
#include "localserver/lobby/Lobby.h"
#include "protocol/PROTO_ROOM_MAIN.h"
#include "rules/lobby/Errors.h"
#include "tables/helpers.h"
#include "tables/rows_item.h"
#include "tables/store.h"

#include <algorithm>
#include <iterator>

namespace localserver {
namespace {

constexpr std::int64_t kMailLasts = 30 * Clock::kDay;  // s
constexpr const char* kAnyVersion = "v0.0.0.0";        // of the game

std::string JoinItems(const Items& items, const char* form, const char* between) {
  std::string text;
  for (const ItemCount& one : items) text += (text.empty() ? "" : between) + Format(form, one.id, one.count);
  return text;
}

// `which` becomes part of the SQL, so it must be a constant of the code with exactly one
// placeholder, which takes `value`. Of() passes "id > ?" with 0 to get every mail of the role.
std::vector<Mails::Record> ReadMails(Database& db, std::string_view which, RoleId role, std::uint32_t value) {
  std::vector<Mails::Record> mails;
  for (const auto& [id, row, params, items, status, sent, due] :
       db.Rows<std::uint32_t, std::uint32_t, std::string, std::string, PROTO_EMAIL::EEMAIL_STATUS, std::uint64_t,
               std::uint64_t>("SELECT id, template, params, items, status, sent, due FROM mail WHERE role = ? AND " +
                                  std::string(which) + " ORDER BY id DESC",
                              role, value)) {
    Mails::Record& mail = mails.emplace_back();
    mail = {.mailType = PROTO_EMAIL::EmailType_SYS,
            .emailId = id,
            .from_roleid = "",
            .from_rolename = "",
            .status = status,
            .title = "",
            .content = "",
            .create_time = sent,
            .expire_time = due,
            .template_ = row,
            .param_list = Json::parse(params).get<std::vector<std::string>>(),
            .version_min = kAnyVersion,
            .version_max = kAnyVersion};
    // Items without a StdItem row are left out, and CanBring relies on that. A mail with nothing
    // else counts as empty: Take skips it, and it can be removed.
    for (const ItemCount& one : ReadItems(items))
      if (GetMetaData<StdItem>(one.id))
        mail.items.push_back({.id = std::uint32_t(one.id), .count = std::uint32_t(one.count)});
  }
  return mails;
}

Items ItemsIn(const std::vector<Mails::Record>& mails) {
  Items all;
  for (const Mails::Record& mail : mails)
    for (const PROTO_EMAIL::TItemInfo& one : mail.items) all.push_back({one.id, one.count});
  return Summed(all);
}

// Whether the player can get the goods while they aren't looking: all as they are named, and none begins to run out.
bool CanBring(const Player& player, const Items& goods) {
  return !Shops::HasAlready(player, goods) && std::ranges::all_of(goods, [&player](const ItemCount& one) {
    return player.HasRoom(std::uint32_t(one.id)) && !IsLoan(*GetMetaData<StdItem>(one.id));
  });
}

}  // namespace

Mails::Mails(Lobby& lobby) : lobby_(lobby) {
  // The comma put in front lets the first entry match like the others, and matching from comma to
  // bar spares longer ids: "3001|2,13001|1" becomes "3101|2,13001|1". At the end substr drops the
  // added comma.
  lobby.Tables("mail", {"CREATE TABLE mail (id INTEGER PRIMARY KEY AUTOINCREMENT, role INTEGER, template INTEGER, "
                        "params TEXT, items TEXT, status INTEGER DEFAULT 0, sent INTEGER, due INTEGER);"
                        "CREATE INDEX mail_role ON mail (role)",
                        // Crates got new ids, since medals use the old ones: "3001|2" becomes "3101|2".
                        "UPDATE mail SET items = substr(replace(replace(replace(replace(replace(',' || items, "
                        "',3001|', ',3101|'), ',3002|', ',3102|'), ',3003|', ',3103|'), ',3004|', ',3104|'), "
                        "',3005|', ',3105|'), 2)"});
}

std::string Mails::Text(const Items& items) { return JoinItems(items, "{0},{1}", "&"); }

void Mails::Send(RoleId to, const Mail& mail) {
  // Remove leaves a mail with unclaimed items alone, so replacing costs the player no goods: such
  // a mail stays beside the new one.
  if (mail.replaces)
    for (const Record& old : ReadMails(lobby_.db, "template = ?", to, mail.template_))
      Remove(lobby_.Of(to), old.emailId);
  const std::int64_t now = Clock::UnixTime();
  // Invalid UTF-8 in a parameter would make dump throw with its default handler; this one writes
  // replacement characters instead.
  lobby_.db.Run("INSERT INTO mail (role, template, params, items, sent, due) VALUES (?, ?, ?, ?, ?, ?)", to,
                mail.template_, Json(mail.params).dump(-1, ' ', false, Json::error_handler_t::replace),
                JoinItems(mail.items, "{0}|{1}", ","), now, now + kMailLasts);
  if (!lobby_.Reaches(to)) return;
  PROTO_EMAIL::TSM_APPEND news;
  // LastId must be read before anything else is inserted. Reading the row back gives the client
  // the same record that a later list would contain.
  news.Email.Make() = Find(to, std::uint32_t(lobby_.db.LastId())).at(0);
  lobby_.Of(to).Send(std::move(news));
}

std::vector<Mails::Record> Mails::Of(RoleId role) const { return ReadMails(lobby_.db, "id > ?", role, 0); }
std::vector<Mails::Record> Mails::Find(RoleId role, std::uint32_t mail) const {
  return ReadMails(lobby_.db, "id = ?", role, mail);
}

void Mails::MarkRead(const Player& player, std::uint32_t mail) const {
  // The condition on the status keeps a mail whose items were taken from falling back to merely
  // read. A repeated request changes no row and sends nothing.
  if (player.db.Run("UPDATE mail SET status = ? WHERE id = ? AND role = ? AND status = ?", PROTO_EMAIL::ESTATUS_MARKED,
                    mail, player.role, PROTO_EMAIL::ESTATUS_NONE))
    player.Send(PROTO_EMAIL::TSM_UPDATE{.email_list = {{.id = mail, .status = PROTO_EMAIL::ESTATUS_MARKED}}});
}

void Mails::Take(const Player& player, const std::vector<Record>& mails) const {
  PROTO_EMAIL::TSM_UPDATE taken;
  Items items;
  bool waits = false;  // a mail stays, until there is room for what it has
  for (const Record& mail : mails) {
    if (mail.items.empty()) continue;
    if (!std::ranges::all_of(mail.items, [&](const auto& one) { return player.HasRoom(one.id); })) {
      waits = true;
      continue;
    }
    std::ranges::copy(ItemsIn({mail}), std::back_inserter(items));
    player.db.Run("UPDATE mail SET status = ?, items = '' WHERE id = ?", PROTO_EMAIL::ESTATUS_ITEMGETTED, mail.emailId);
    taken.email_list.push_back({.id = mail.emailId, .status = PROTO_EMAIL::ESTATUS_ITEMGETTED});
  }
  // Nothing has been changed yet when this throws. If at least one mail was taken, the player
  // keeps its goods and gets the error as a message at the end.
  if (taken.email_list.empty() && waits) throw Refused(eRoom_StorageFull);
  if (taken.email_list.empty()) return;
  player.Give(Summed(items));
  player.Send(std::move(taken));
  // Not thrown, which would undo the rest. The mails' own error has no number for it.
  if (waits) player.Send(PROTO_ROOM_MAIN::TSM_ERROR{.error = eRoom_StorageFull});
}

void Mails::Remove(const Player& player, std::uint32_t mail) const {
  const auto found = Find(player.role, mail);
  // Find looks only at the player's own mails, so the DELETE by id alone can't hit somebody
  // else's.
  if (found.empty() || !found[0].items.empty()) return;
  player.db.Run("DELETE FROM mail WHERE id = ?", mail);
  player.Send(PROTO_EMAIL::TSM_UPDATE{.email_list = {{.id = mail, .status = PROTO_EMAIL::ESTATUS_DELETED}}});
}

void Mails::EndOld(const Player& player) {
  // Example: for a player last seen on day 10, a mail sent on day 15 is due on day 45; a login on
  // day 50 moves that to day 80. One sent on day 5 stays due on day 35 and is settled below. The
  // update must come before the reading, or the first would be settled unseen.
  const auto now = std::uint32_t(Clock::UnixTime());
  // Nobody can read what comes while they are away: its days begin with their return.
  player.db.Run("UPDATE mail SET due = ? WHERE role = ? AND sent > ?", now + kMailLasts, player.role,
                player.LastSeen());
  Items brought;
  for (const Record& mail : ReadMails(player.db, "due <= ?", player.role, now)) {
    const Items goods = ItemsIn({mail});
    if (!CanBring(player, goods)) {  // then it stays until the player claims it
      player.db.Run("UPDATE mail SET due = ? WHERE id = ?", now + kMailLasts, mail.emailId);
      continue;
    }
    player.db.Run("DELETE FROM mail WHERE id = ?", mail.emailId);
    for (const GotItem& one : player.Give(goods))
      if (!one.IsInMail()) brought.push_back({one.item, one.count});
  }
  // The goods are already with the player, so this mail names them as text and has nothing to
  // claim. What Give has put into a mail was left out above.
  if (!brought.empty()) Send(player.role, {.template_ = kForgottenMail, .params = {Text(Summed(brought))}});
}

}  // namespace localserver
