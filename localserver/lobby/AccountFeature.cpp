#include "base/Clock.h"
#include "base/Format.h"
#include "base/HostAndPort.h"
#include "localserver/NetworkLimits.h"
#include "localserver/World.h"
#include "localserver/http/Json.h"
#include "localserver/lobby/Accounts.h"
#include "localserver/lobby/Builds.h"
#include "localserver/lobby/Maintenance.h"
#include "localserver/lobby/ServerData.h"
#include "localserver/social/Titles.h"

using namespace localserver;

namespace {

// The list of server groups: only this server, with the address that the client has used.
Json ServerGroups(const Lobby& lobby, const HttpRequest& request) {
  const std::string entrance = Format("http://{0}:{1}/gateway", HostForUrl(request.host), lobby.world.LauncherPort());
  const std::vector<std::string> names = ServerLines(lobby, "name.txt");
  return Json::array({{{"Entrance", {entrance}}, {"ID", "1"}, {"Name", names.empty() ? "Server" : names[0]}}});
}

HttpAnswer AccountLogin(Lobby& lobby, const HttpRequest& request) {
  const Credentials login(lobby.Part<Accounts>().Opened(ReadJson(request.body)["login_data"], "login"));
  if (!lobby.Part<Accounts>().Exists(login.name) && !lobby.Part<NetworkLimits>().accounts.Take(request.network))
    throw Refused(eHttp_LoginNotAllowed, kTooManyAccounts);
  const RoleId account = lobby.Part<Accounts>().Login(login.name, login.secret, request.network);
  lobby.Part<Builds>().Note(account, TextOf(ReadJson(request.body), "packagename"));
  return JsonAnswer(LoginAnswer(lobby, account, request));
}

HttpAnswer Gateway(Lobby& lobby, const HttpRequest& request) {
  Accounts& accounts = lobby.Part<Accounts>();
  const std::string session = TextOf(ReadJson(request.body), "session");
  const auto account = accounts.OfSession(session);
  if (!account) throw Refused(eHttp_LoginNotAllowed, kLoginAgain);
  if (const auto begin = MaintenanceBegin(lobby); begin && *begin <= Clock::UnixTime())
    throw Refused(eHttp_LoginMaintain, "ID_UnderMaintenance");
  if (const std::int64_t until = accounts.BannedUntil(*account))
    return JsonAnswer(
        {{"error", int(eHttp_BannedLogin)}, {"message", std::to_string(until)}, {"time", Clock::UnixTime()}});
  const bool hasRole = !lobby.Of(*account).Name().empty();
  return JsonAnswer(
      {{"login_data",
        {{"RoleID", hasRole ? std::to_string(*account) : ""},
         {"HallThemeID", lobby.Part<Titles>().ThemeOf(lobby.Of(*account))},
         {"session", session},
         {"Host", request.host}}},  // games send this to the lobby, which then names the same address for battles
       {"gates",
        Json::array(
            {{{"id", 1}, {"info", ""}, {"ip", request.host}, {"port", lobby.world.LobbyPort()}, {"type", "8"}}})}});
}

}  // namespace

Json localserver::LoginAnswer(Lobby& lobby, RoleId account, const HttpRequest& request) {
  Accounts& accounts = lobby.Part<Accounts>();
  return {{"login_data",
           {{"UserID", std::to_string(account)},
            {"_PLATFORM_USERID_", accounts.NameOf(account)},
            {"session", accounts.NewSession(account)}}},
          {"refresh_data", Json::object({{"UserID", std::to_string(account)}})},
          {"ServerGroup", ServerGroups(lobby, request)},
          {"EnableScanCode", "1"},
          {"HAVE_ROLE", lobby.Of(account).Name().empty() ? 0 : 1}};
}

void localserver::DeleteAccount(Lobby& lobby, RoleId account) {
  lobby.Delete(account);
  lobby.Part<Accounts>().Delete(account);
}

bool localserver::DeletePlayer(Lobby& lobby, const std::string& name) {
  std::optional<RoleId> role;
  const bool stored = lobby.Do("deletion", [&] {
    role = lobby.db.First<RoleId>("SELECT id FROM role WHERE name = ?", name);
    if (role) DeleteAccount(lobby, *role);
  });
  return stored && role;
}

// The HTTP requests before the lobby: account, server groups, gateway. The lobby then checks the session with Accounts.
void AccountFeature(Lobby& lobby) {
  lobby.Part<Accounts>();
  lobby.Part<Builds>();
  lobby.OnHttp("/account_login", [&lobby](const HttpRequest& request) { return AccountLogin(lobby, request); });
  lobby.OnHttp("/refresh_groups", [&lobby](const HttpRequest& request) {
    return JsonAnswer({{"ServerGroup", ServerGroups(lobby, request)}});
  });
  lobby.OnHttp("/gateway", [&lobby](const HttpRequest& request) { return Gateway(lobby, request); });

  // Who this server is, for games that know it under another address.
  lobby.OnHttp("/platform/server", [&lobby](const HttpRequest& request) {
    const Json visitor = ReadJson(request.body);
    // Passwords could be guessed by their hashes. A refusal is no answer: the game then logs in as to older servers.
    if (!TextOf(visitor, "account").empty() && !lobby.Part<NetworkLimits>().hashes.Take(request.network))
      throw Refused(eHttp_LoginNotAllowed, kTooManyPasswords);
    return JsonAnswer(lobby.Part<Accounts>().Introduce(visitor));
  });

  // Whether there is an account of this name: the game asks before a mistyped one becomes a new account.
  lobby.OnHttp("/platform/known", [&lobby](const HttpRequest& request) {
    const Credentials login(lobby.Part<Accounts>().Opened(ReadJson(request.body), request.path));
    return JsonAnswer({{"known", lobby.Part<Accounts>().Exists(login.name) ? 1 : 0}});
  });

  // Gives a guest account a name and a password, or any account new ones.
  lobby.OnHttp("/platform/bind", [&lobby](const HttpRequest& request) {
    constexpr std::uint32_t kTaken = 40029;
    Accounts& accounts = lobby.Part<Accounts>();
    const Json json = accounts.Opened(ReadJson(request.body), request.path);
    const Credentials old(json), chosen(json.value("new", Json::object()));
    const RoleId account = accounts.Check(old.name, old.secret, request.network);
    if (chosen.name.empty() || chosen.secret.empty() || chosen.name.size() > Accounts::kLongestName)
      throw Refused(eHttp_TokenCheckID_PWD_WRONG, kWrongPassword);
    if (chosen.name != old.name && accounts.Exists(chosen.name)) {
      // Only clients that know its secret get the owner's id.
      const auto owner = accounts.Find(chosen.name, chosen.secret, request.network);
      if (owner == account) return JsonAnswer({{"UserID", std::to_string(account)}});  // repeated: the answer was lost
      return JsonAnswer({{"error", kTaken}, {"UserID", owner ? std::to_string(*owner) : ""}});
    }
    accounts.Rename(account, chosen.name, chosen.secret);
    return JsonAnswer({{"UserID", std::to_string(account)}});
  });
  lobby.OnHttp("/UserInfo/Zizu/Haiwai_CheckQueryRole", [&lobby](const HttpRequest& request) {
    const Player player = lobby.Of(RoleOf(TextOf(ReadJson(request.body), "UserID")));
    if (player.Name().empty()) return JsonAnswer({{"date", Json::array()}});
    return JsonAnswer(
        {{"date", Json::array({{{"RoleName", player.Name()}, {"RoleLevel", std::to_string(player.Level())}}})}});
  });
  lobby.OnHttp("/platform/clean", [&lobby](const HttpRequest& request) {
    Accounts& accounts = lobby.Part<Accounts>();
    const Json opened = accounts.Opened(ReadJson(request.body), request.path);
    const Credentials login(opened);
    const RoleId account = accounts.Check(login.name, login.secret, request.network);
    accounts.UseOnce(opened);
    DeleteAccount(lobby, account);
    return JsonAnswer(Json::object());
  });
}
