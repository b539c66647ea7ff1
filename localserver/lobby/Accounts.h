#pragma once

#include "base/RateLimit.h"
#include "base/Sealed.h"
#include "localserver/http/Json.h"
#include "localserver/lobby/Player.h"

#include <optional>
#include <string>
#include <string_view>
#include <utility>

namespace localserver {

// The error numbers in the launcher's answers.
enum AccountError : std::uint32_t {
  eHttp_ParseError = 1000004,
  eHttp_TokenCheckPlatformDataError = 1000020,  // the game logs in again by itself
  eHttp_TokenCheckID_PWD_WRONG = 1000024,
  eHttp_LoginNotAllowed = 1000050,
  eHttp_LoginMaintain = 1000052,
  eHttp_BannedLogin = 1000053,
};

// What refused players read. Words, since other games show them as they are. Ours finds its translation by them
// (data/texts).
constexpr const char *kLoginAgain = "Please log in again.", *kWrongPassword = "The name or the password is wrong.",
                     *kTooManyPasswords = "Too many wrong passwords. Please wait a moment.",
                     *kTooManyAccounts =
                         "Too many new accounts were created from your network. Please try again later.";

// The client's SDK data for its account. Some platforms use other field names, or one code for both fields.
struct Credentials {
  explicit Credentials(const Json& login) {
    static constexpr std::pair<const char*, const char*> kFields[] = {
        {"uid", "token"}, {"openid", "openkey"}, {"username", "password"}};
    for (const auto& [id, proof] : kFields) {
      if (!name.empty()) break;
      name = TextOf(login, id);
      secret = TextOf(login, proof);
    }
    const std::string code = TextOf(login, "code");
    if (!name.empty() || code.empty()) return;
    const std::size_t end = code.rfind('.');  // not in the codes of game halls, which are both at once
    name = code.substr(0, end);
    secret = end == code.npos ? code : code.substr(end + 1);
  }
  std::string name, secret;
};

// Logins. An account is a name and a secret, of which only a hash is stored. A login creates a session, which survives
// restarts and ends with the next login of the account. If it has led into the lobby, it lasts until another one does:
// players can reconnect while a device that they used before waits at its login screen.
class Accounts {
public:
  explicit Accounts(Lobby& lobby);

  static constexpr std::size_t kLongestName = 100;  // bytes
  // Returns the account of this name, which it creates if there is none. Refuses a wrong secret. `network`: the
  // client's; after some wrong secrets from there it may try this account only once a second.
  RoleId Login(const std::string& name, const std::string& secret, const std::string& network = {});
  // The same for existing accounts only.
  RoleId Check(const std::string& name, const std::string& secret, const std::string& network = {});
  // The same, but returns nothing for a wrong secret.
  std::optional<RoleId> Find(const std::string& name, const std::string& secret, const std::string& network = {});
  std::string NewSession(RoleId account);

  static std::string RandomText();  // can't be guessed

  // The server's keys are stored with the players, and move with them to another address. Games know it by its open key
  // there, and seal their logins with it: a stranger who claims to be this server learns nothing from them
  // (platform/channels/ServerKey.h).
  //
  // {"key": the game's, "account": hash} is answered with {"key", "letter"}, sealed: {"time", "known": whether this
  // account exists}. A server in memory has no keys, and answers nothing.
  Json Introduce(const Json& visitor) const;
  // A login whose token is "sealed-", the game's open key, and a sealed {"uid", "token", "time", "for": purpose, …}:
  // returns that. Others are returned as they are.
  Json Opened(const Json& login, std::string_view purpose) const;
  // For requests that mustn't work twice, such as a deletion: refuses what was opened before. Whoever has recorded it
  // could delete the next account of the same name.
  void UseOnce(const Json& opened);

  std::optional<RoleId> OfSession(std::string_view session);
  std::string SessionOf(RoleId account);  // changes with each login, not when a game reconnects

  // What the gateway has answered, and the game sends with its login: {"session", "Host": this server, as it knows it}.
  struct LoginData {
    RoleId account = 0;
    std::string session, host;
  };
  std::optional<LoginData> OfLoginData(std::string_view json);  // nothing if there is no such session
  void Enters(const LoginData& login);                          // it leads into the lobby

  void Rename(RoleId account, const std::string& name, const std::string& secret);
  bool Exists(const std::string& name);
  void Delete(RoleId account);
  std::string NameOf(RoleId account);

  void Ban(RoleId account, std::int64_t until);  // Unix time; 0 lifts the ban
  std::int64_t BannedUntil(RoleId account);      // 0: not banned
  std::vector<RoleId> Banned();

private:
  static constexpr std::string_view kSealed = "sealed-";

  Database& db_;
  Sealed::Keys keys_;
  RateLimits<std::pair<std::string, std::string>> guesses_{10, 1};  // wrong secrets, by account and network
};

// The launcher service's answer to a device that has logged in, with a new session (AccountFeature.cpp).
Json LoginAnswer(Lobby& lobby, RoleId account, const HttpRequest& request);

// Deletes the player and their account.
void DeleteAccount(Lobby& lobby, RoleId account);
// The same for operators, by the player's name. Returns false if there is no such player, or it failed, which is
// logged.
bool DeletePlayer(Lobby& lobby, const std::string& name);

}  // namespace localserver
