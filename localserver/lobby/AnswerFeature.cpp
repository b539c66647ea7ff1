// Responses that survive a lost connection: Player::Answer and Player::Offer.
#include "localserver/lobby/Lobby.h"
#include "net/codec/PackCutter.h"
#include "protocol/tables.h"

using namespace localserver;
using NetProtocolManager::Sender;

namespace {

// Joins the packages without separators. MessagesIn relies on their heads to cut them apart again.
std::string PackagesOf(const std::vector<MessageObject>& messages) {
  std::string packages;
  for (const MessageObject& message : messages) {
    const SerializeResult package = NetProtocolManager::SerializeMessageObject(message, Sender::Server);
    packages.append(package.begin(), package.end());
  }
  return packages;
}

// Messages that can't be deserialized are left out, so the result may be shorter than what was
// stored, or empty.
std::vector<MessageObject> MessagesIn(const std::string& packages) {
  std::vector<MessageObject> messages;
  const std::vector<std::uint8_t> bytes(packages.begin(), packages.end());
  PackCutter().Feed(bytes, [&](TPACK_HEAD head, std::span<const std::uint8_t> body) {
    if (auto message = NetProtocolManager::DeserializeMessageObject(head, body, Sender::Server))
      messages.push_back(std::move(*message));
  });
  return messages;
}

// Value of the column `offer`: the command of the offered record, or 0 for an answer, which is deleted once it is
// received.
std::int64_t OfferNumber(std::uint32_t type, std::uint32_t command) { return std::int64_t(type) << 8 | command; }

// The row is deleted only once the game has confirmed the messages; until then OnEnter sends them
// again. The callback runs later, so it holds the database and the id rather than the player, who
// may be gone by then.
void SendAnswer(const Player& player, std::int64_t id, const std::vector<MessageObject>& messages) {
  for (const MessageObject& message : messages) player.Send(message);
  player.lobby.WhenReceived(player.role, [&db = player.db, id] { db.Run("DELETE FROM answer WHERE id = ?", id); });
}

}  // namespace

void Player::Answer(std::vector<MessageObject> messages) const {
  constexpr int kMost = 20;  // stored answers, if the game never confirms any
  const bool isHere = lobby.Reaches(role);
  if (!isHere && !answersWait) return;
  // Stored before it is sent, so that a connection lost in between doesn't lose it.
  db.Run("INSERT INTO answer (role, offer, packages) VALUES (?, 0, ?)", role, PackagesOf(messages));
  const std::int64_t id = db.LastId();
  // Keeps the newest 20 answers of the role. With ids 1 to 21, OFFSET 20 finds id 1, and that is
  // deleted. With 20 or fewer the subquery gives NULL, and nothing is. Offers don't count.
  db.Run(
      "DELETE FROM answer WHERE role = ? AND offer = 0 AND id <= "
      "(SELECT id FROM answer WHERE role = ? AND offer = 0 ORDER BY id DESC LIMIT 1 OFFSET ?)",
      role, role, kMost);
  if (isHere) SendAnswer(*this, id, messages);
}

// There is one offer for each kind of record, and a new one replaces it. Type 3 and command 5, for
// example, share the number 3 * 256 + 5 = 773. Unlike an answer it isn't deleted when received,
// but stays until it is replaced or withdrawn.
void Player::OfferOne(const MessageObject& message) const {
  const std::int64_t number = OfferNumber(message.CmdType, message.Cmd);
  db.Run("DELETE FROM answer WHERE role = ? AND offer = ?", role, number);
  db.Run("INSERT INTO answer (role, offer, packages) VALUES (?, ?, ?)", role, number, PackagesOf({message}));
  Send(message);
}

std::optional<MessageObject> Player::FindOffer(const proto::Record& type) const {
  const auto packages = db.First<std::string>("SELECT packages FROM answer WHERE role = ? AND offer = ?", role,
                                              OfferNumber(type.cmdType, type.cmd));
  const auto messages = MessagesIn(packages.value_or(""));
  // Nothing is returned both if there is no such offer and if its package can't be read.
  return messages.empty() ? std::nullopt : std::optional(messages.front());
}

void Player::WithdrawOffer(const proto::Record& type) const {
  db.Run("DELETE FROM answer WHERE role = ? AND offer = ?", role, OfferNumber(type.cmdType, type.cmd));
}

void AnswerFeature(Lobby& lobby) {
  lobby.Tables("answer", {"CREATE TABLE answer (id INTEGER PRIMARY KEY AUTOINCREMENT, role INTEGER NOT NULL, offer "
                          "INTEGER NOT NULL, packages BLOB NOT NULL);"
                          "CREATE INDEX answer_of ON answer (role, offer)"});
  lobby.OnEnter([](Player& player) {
    // Ordered by id, so the game gets everything in the order in which it was stored.
    for (const auto& [id, offer, packages] : player.db.Rows<std::int64_t, std::int64_t, std::string>(
             "SELECT id, offer, packages FROM answer WHERE role = ? ORDER BY id", player.role)) {
      const std::vector<MessageObject> messages = MessagesIn(packages);
      // Sending through SendAnswer also asks for a confirmation again, which deletes the row.
      // Offers are only sent, by the loop below, which has nothing to do for an answer.
      if (!offer) SendAnswer(player, id, messages);
      for (const MessageObject& message : offer ? messages : std::vector<MessageObject>()) player.Send(message);
    }
  });
}
