/*
 * Keeps accounts in the table `account`, where secrets and sessions are stored as hashes, and
 * finds them again by name and secret or by session. Login, Check and Find share one rate-limited
 * lookup, which accepts the present login of an account and also the one kept in `guest`.
 * NewSession overwrites `session`, while Enters copies the hash of a session to `entered`, so
 * OfSession can accept two sessions of one account. A sealed login first passes through Opened,
 * which turns its token into plain login data, and UseOnce refuses data it has already recorded.
 */
#include "localserver/lobby/Accounts.h"

#include "base/Clock.h"
#include "base/Number.h"
#include "base/Password.h"
#include "localserver/World.h"
#include "localserver/http/Json.h"

#include <algorithm>
#include <tuple>

namespace localserver {

Accounts::Accounts(Lobby& lobby) : db_(lobby.db) {
  // AUTOINCREMENT keeps SQLite from giving the id of a deleted account to a new one.
  lobby.Tables("accounts",
               {"CREATE TABLE account (id INTEGER PRIMARY KEY AUTOINCREMENT, name TEXT UNIQUE, secret TEXT, "
                "session TEXT, banned INTEGER DEFAULT 0); CREATE INDEX account_session ON account (session)",
                "ALTER TABLE account ADD COLUMN guest TEXT; CREATE INDEX account_guest ON account (guest)",
                // the session that was last in the lobby
                "ALTER TABLE account ADD COLUMN entered TEXT; CREATE INDEX account_entered ON account (entered)",
                "CREATE TABLE server_keys (secret TEXT, open TEXT); CREATE INDEX account_secret ON account (secret)",
                "CREATE TABLE used_login (hash TEXT PRIMARY KEY, time INTEGER) WITHOUT ROWID"});
  if (lobby.world.options.state.empty()) return;
  if (const auto kept = db_.First<std::string, std::string>("SELECT secret, open FROM server_keys")) {
    std::tie(keys_.secret, keys_.open) = *kept;
  } else {
    // Made only when none are stored, and written at once: later starts must read the same pair,
    // since games know the server by its open key.
    keys_ = Sealed::NewKeys();
    db_.Run("INSERT INTO server_keys VALUES (?, ?)", keys_.secret, keys_.open);
  }
}

// ---- sealed logins

Json Accounts::Introduce(const Json& visitor) const {
  const auto shared = Sealed::SharedKey(keys_, TextOf(visitor, "key"));
  if (keys_.open.empty() || !shared) return Json::object();
  const std::string hash = TextOf(visitor, "account");
  // ?1 binds the one hash to both columns, so the old login of a renamed guest counts as known
  // too.
  const bool known = db_.First<int>("SELECT 1 FROM account WHERE secret = ?1 OR guest = ?1", hash).has_value();
  const Json letter{{"time", Clock::UnixTime()}, {"known", int(known)}};
  return {{"key", keys_.open}, {"letter", Sealed::Seal(letter.dump(), *shared)}};
}

// After the prefix come 64 letters of the game's key, and the rest is the sealed text. Of a token
// with 200 letters, 7 are the prefix, 64 the key and 129 the sealed text.
Json Accounts::Opened(const Json& login, std::string_view purpose) const {
  constexpr std::size_t kKey = 64;  // letters
  const std::string token = Credentials(login).secret;
  if (!token.starts_with(kSealed)) return login;
  const std::string_view text = std::string_view(token).substr(kSealed.size());
  const auto shared = Sealed::SharedKey(keys_, text.substr(0, kKey));
  // substr throws if it starts behind the end, so a text shorter than the key must be cut at its
  // own length.
  const auto opened = shared ? Sealed::Unseal(text.substr(std::min(kKey, text.size())), *shared) : std::nullopt;
  const Json json = ReadJson(opened.value_or(""));
  // A time that can't be read counts as 0, which lies far before the window below, so such a login
  // is refused.
  const std::int64_t time = ReadNumber<std::int64_t>(TextOf(json, "time")).value_or(0), now = Clock::UnixTime();
  // Games seal a refused login again by themselves.
  const std::int64_t longest = purpose == "login" ? 10 * Clock::kMinute : Clock::kDay;
  // The time may be off in both directions, so a game whose clock is wrong by less than `longest`
  // can still log in. The purpose must match, else a login sealed for one request would work for
  // another.
  if (TextOf(json, "for") != purpose || time < now - longest || time > now + longest)
    throw Refused(eHttp_TokenCheckPlatformDataError, kLoginAgain);
  return json;
}

void Accounts::UseOnce(const Json& opened) {
  const auto time = ReadNumber<std::int64_t>(TextOf(opened, "time"));
  if (!time) return;  // it wasn't sealed
  // Opened accepts nothing older than a day, so a hash that is two days old can go: its login
  // would be refused anyway.
  db_.Run("DELETE FROM used_login WHERE time < ?", Clock::UnixTime() - 2 * Clock::kDay);
  // OR IGNORE adds no row for a known hash, and the result of Run shows that. Checking and
  // recording are thus one statement.
  if (!db_.Run("INSERT OR IGNORE INTO used_login VALUES (?, ?)", Sha256(opened.dump()), *time))
    throw Refused(eHttp_TokenCheckPlatformDataError, kLoginAgain);
}

RoleId Accounts::Login(const std::string& name, const std::string& secret, const std::string& network) {
  if (name.empty() || secret.empty() || name.size() > kLongestName)
    throw Refused(eHttp_TokenCheckID_PWD_WRONG, kWrongPassword);
  // An unknown name also goes through Find, since it may be the old name of a renamed guest. Only
  // if that finds nothing is an account created.
  if (const auto id = Exists(name) ? Check(name, secret, network) : Find(name, secret, network)) {
    // The old login ends once the new name is used. A guest who still logs in with the old name
    // doesn't match `name = ?`, and keeps it.
    db_.Run("UPDATE account SET guest = NULL WHERE id = ? AND name = ? AND guest IS NOT NULL", *id, name);
    return *id;
  }
  db_.Run("INSERT INTO account (name, secret) VALUES (?, ?)", name, AccountHash(name, secret));
  return db_.LastId();
}

// The hash covers the name as well, so the old login of a guest is found in `guest` by its hash
// alone, whatever the account is called now.
std::optional<RoleId> Accounts::Find(const std::string& name, const std::string& secret, const std::string& network) {
  const std::pair client(name, network);
  if (!guesses_.Take(client, Clock::Now())) throw Refused(eHttp_LoginNotAllowed, kTooManyPasswords);
  const std::string hash = AccountHash(name, secret);
  auto id = db_.First<RoleId>("SELECT id FROM account WHERE name = ? AND secret = ?", name, hash);
  if (!id) id = db_.First<RoleId>("SELECT id FROM account WHERE guest = ?", hash);
  // Each try is taken from the allowance first and given back here unless the secret was wrong for
  // an existing name. New names therefore don't use it up.
  if (id || !Exists(name)) guesses_.Reset(client);
  return id;
}
RoleId Accounts::Check(const std::string& name, const std::string& secret, const std::string& network) {
  const auto id = Find(name, secret, network);
  if (!id) throw Refused(eHttp_TokenCheckID_PWD_WRONG, kWrongPassword);
  return *id;
}

std::string Accounts::RandomText() { return RandomHex(16); }

// The caller gets the only plain copy, as the table receives just the hash.
std::string Accounts::NewSession(RoleId account) {
  const std::string session = RandomText();
  db_.Run("UPDATE account SET session = ? WHERE id = ?", Sha256(session), account);
  return session;
}

// This is the stored hash, not the text that NewSession returned, so it can't be passed to
// OfSession.
std::string Accounts::SessionOf(RoleId account) {
  return db_.First<std::string>("SELECT session FROM account WHERE id = ?", account).value_or("");
}

std::optional<RoleId> Accounts::OfSession(std::string_view session) {
  if (session.empty()) return std::nullopt;
  const std::string hash = Sha256(session);
  return db_.First<RoleId>("SELECT id FROM account WHERE session = ? OR entered = ?", hash, hash);
}
std::optional<Accounts::LoginData> Accounts::OfLoginData(std::string_view json) {
  const Json data = ReadJson(json);
  LoginData login{.session = TextOf(data, "session"), .host = TextOf(data, "Host")};
  const auto account = OfSession(login.session);
  if (!account) return std::nullopt;
  login.account = *account;
  return login;
}
void Accounts::Enters(const LoginData& login) {
  db_.Run("UPDATE account SET entered = ? WHERE id = ?", Sha256(login.session), login.account);
}

// A guest's game may never learn that its account has a new name. Until somebody logs in with that, `guest` keeps the
// hash of the old login, which remains valid.
void Accounts::Rename(RoleId account, const std::string& name, const std::string& secret) {
  // SQLite computes all new values from the old row, so `name` and `secret` in the CASE are those
  // before the change. When guest-7 becomes Anna, `guest` gets the hash of guest-7's login; when
  // Anna becomes Bea, it stays as it is.
  db_.Run(
      "UPDATE account SET guest = CASE WHEN name LIKE 'guest-%' THEN secret ELSE guest END, name = ?, secret = ? "
      "WHERE id = ?",
      name, AccountHash(name, secret), account);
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
  // An expired ban remains in the column. It ends because this and Banned compare it with the
  // clock.
  return until > Clock::UnixTime() ? until : 0;
}
std::vector<RoleId> Accounts::Banned() {
  return db_.Rows<RoleId>("SELECT id FROM account WHERE banned > ?", Clock::UnixTime());
}

}  // namespace localserver
