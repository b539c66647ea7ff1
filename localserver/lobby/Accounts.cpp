#include "localserver/lobby/Accounts.h"

#include "base/Clock.h"
#include "localserver/http/Json.h"
#include "localserver/lobby/Lobby.h"

#include <openssl/evp.h>
#include <openssl/rand.h>

#include <array>
#include <stdexcept>

namespace localserver {
namespace {

std::string Hex(std::span<const unsigned char> bytes) {
  std::string text;
  for (const unsigned char byte : bytes) text += {"0123456789abcdef"[byte >> 4], "0123456789abcdef"[byte & 15]};
  return text;
}

std::string HashOf(std::string_view text) {
  std::array<unsigned char, 32> hash;
  if (!EVP_Digest(text.data(), text.size(), hash.data(), nullptr, EVP_sha256(), nullptr))
    throw std::runtime_error("no SHA-256");
  return Hex(hash);
}
// One round is enough: the client sends random secrets, or derives them from the password with a slow hash.
std::string HashOf(const std::string& name, const std::string& secret) { return HashOf(name + '\n' + secret); }

}  // namespace

Accounts::Accounts(Lobby& lobby) : db_(lobby.db) {
  lobby.Tables("accounts",
               {"CREATE TABLE account (id INTEGER PRIMARY KEY AUTOINCREMENT, name TEXT UNIQUE, secret TEXT, "
                "session TEXT, banned INTEGER DEFAULT 0); CREATE INDEX account_session ON account (session)",
                "ALTER TABLE account ADD COLUMN guest TEXT; CREATE INDEX account_guest ON account (guest)",
                // the session that was last in the lobby
                "ALTER TABLE account ADD COLUMN entered TEXT; CREATE INDEX account_entered ON account (entered)"});
}

RoleId Accounts::Login(const std::string& name, const std::string& secret, const std::string& network) {
  if (name.empty() || secret.empty() || name.size() > kLongestName)
    throw Refused(eHttp_TokenCheckID_PWD_WRONG, "ID_Login_WrongPassword");
  if (const auto id = Exists(name) ? Check(name, secret, network) : Find(name, secret, network)) {
    db_.Run("UPDATE account SET guest = NULL WHERE id = ? AND name = ? AND guest IS NOT NULL", *id, name);
    return *id;
  }
  db_.Run("INSERT INTO account (name, secret) VALUES (?, ?)", name, HashOf(name, secret));
  return db_.LastId();
}

std::optional<RoleId> Accounts::Find(const std::string& name, const std::string& secret, const std::string& network) {
  const std::pair client(name, network);
  if (!guesses_.Take(client, Clock::Now())) throw Refused(eHttp_LoginNotAllowed, "ID_Login_TooManyPasswords");
  const std::string hash = HashOf(name, secret);
  auto id = db_.First<RoleId>("SELECT id FROM account WHERE name = ? AND secret = ?", name, hash);
  if (!id) id = db_.First<RoleId>("SELECT id FROM account WHERE guest = ?", hash);
  if (id || !Exists(name)) guesses_.Reset(client);
  return id;
}
RoleId Accounts::Check(const std::string& name, const std::string& secret, const std::string& network) {
  const auto id = Find(name, secret, network);
  if (!id) throw Refused(eHttp_TokenCheckID_PWD_WRONG, "ID_Login_WrongPassword");
  return *id;
}

std::string Accounts::RandomText() {
  std::array<unsigned char, 16> random;
  if (RAND_bytes(random.data(), int(random.size())) != 1) throw std::runtime_error("no random numbers");
  return Hex(random);
}

std::string Accounts::NewSession(RoleId account) {
  const std::string session = RandomText();
  db_.Run("UPDATE account SET session = ? WHERE id = ?", HashOf(session), account);
  return session;
}

std::string Accounts::SessionOf(RoleId account) {
  return db_.First<std::string>("SELECT session FROM account WHERE id = ?", account).value_or("");
}

std::optional<RoleId> Accounts::OfSession(std::string_view session) {
  if (session.empty()) return std::nullopt;
  const std::string hash = HashOf(session);
  return db_.First<RoleId>("SELECT id FROM account WHERE session = ? OR entered = ?", hash, hash);
}
std::optional<RoleId> Accounts::OfLoginData(std::string_view json) {
  return OfSession(TextOf(ReadJson(json), "session"));
}
void Accounts::Enters(RoleId account, std::string_view json) {
  db_.Run("UPDATE account SET entered = ? WHERE id = ?", HashOf(TextOf(ReadJson(json), "session")), account);
}

// A guest's game may never learn that its account has a new name. Until somebody logs in with that, `guest` keeps the
// hash of the old login, which remains valid.
void Accounts::Rename(RoleId account, const std::string& name, const std::string& secret) {
  db_.Run(
      "UPDATE account SET guest = CASE WHEN name LIKE 'guest-%' THEN secret ELSE guest END, name = ?, secret = ? "
      "WHERE id = ?",
      name, HashOf(name, secret), account);
}
bool Accounts::Exists(const std::string& name) {
  return db_.First<int>("SELECT 1 FROM account WHERE name = ?", name).has_value();
}
std::string Accounts::NameOf(RoleId account) {
  return db_.First<std::string>("SELECT name FROM account WHERE id = ?", account).value_or("");
}

// Other features keep the role's data in the database, under an id that is never reused.
void Accounts::Delete(RoleId account) {
  db_.Run("DELETE FROM role WHERE id = ?", account);
  db_.Run("DELETE FROM account WHERE id = ?", account);
}

void Accounts::Ban(RoleId account, std::int64_t until) {
  db_.Run("UPDATE account SET banned = ? WHERE id = ?", until, account);
}
std::int64_t Accounts::BannedUntil(RoleId account) {
  const auto until = db_.First<std::int64_t>("SELECT banned FROM account WHERE id = ?", account).value_or(0);
  return until > Clock::UnixTime() ? until : 0;
}
std::vector<RoleId> Accounts::Banned() {
  return db_.Rows<RoleId>("SELECT id FROM account WHERE banned > ?", Clock::UnixTime());
}

}  // namespace localserver
