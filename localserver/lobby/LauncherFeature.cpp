#include "base/Format.h"
#include "base/HostAndPort.h"
#include "localserver/Listener.h"
#include "localserver/NetworkLimits.h"
#include "localserver/RunningServer.h"
#include "localserver/World.h"
#include "localserver/http/Files.h"
#include "localserver/http/Json.h"
#include "localserver/lobby/OperatorFiles.h"
#include "localserver/lobby/ServerData.h"
#include "localserver/lobby/Updates.h"
#include "rules/lobby/Errors.h"
#include "rules/lobby/GameVersion.h"

using namespace localserver;

namespace {

// Players on the server's machine use a local address, which doesn't work for their friends.
std::string HostForFriends(const Lobby& lobby, const HttpRequest& request) {
  const std::string& ip = lobby.world.options.launcher.ip;
  const bool open = ip == "0.0.0.0" || ip == "::";
  const std::string network = request.fromSameMachine && open ? AddressInNetwork() : "";
  return network.empty() ? request.host : network;
}

HttpAnswer File(const Lobby& lobby, const HttpRequest& request) {
  if (request.method != "GET") return {.body = "", .status = 404};
  return FileBelow(lobby.world.options.data / "web", request.path.substr(1));
}

}  // namespace

// The launcher's requests before the login, and the files that notices and device lists refer to.
void LauncherFeature(Lobby& lobby) {
  lobby.Tables("reports", {"CREATE TABLE report (time INTEGER, text TEXT)", "DROP TABLE report"});
  const Updates& updates = lobby.Part<Updates>();
  lobby.OnHttp("/notice_upgrade", [&lobby, &updates](const HttpRequest& request) {
    const std::filesystem::path& state = lobby.world.options.state;
    // Words, since other games show them as they are. Ours finds their translation by them (data/texts).
    constexpr const char* kFull = "The server’s disk is full: nothing can be stored until space is freed.";
    std::string notice = !state.empty() && IsFull(state) ? kFull : lobby.world.store.trouble;
    for (const std::string& line : ServerLines(lobby, "launcher.txt")) notice += (notice.empty() ? "" : "\n") + line;
    const std::string tables = TextOf(ReadJson(request.body), "tables");
    const std::string update = updates.For(tables);  // forced updates are also looked for in the lobby
    const auto address = [port = lobby.world.LauncherPort()](const std::string& host) {
      return Format("{0}:{1}", HostForUrl(host), port);
    };
    return JsonAnswer({{"Notice", notice},
                       {"NoticeForce", "false"},
                       // Only games of ours name their tables. Others count their versions in another way.
                       {"minVersion", tables.empty() ? "" : GameVersion()},
                       {"Param", {{"close_rudp", int(!lobby.world.battleServer.HasUdp())}}},
                       {"downloadLink", Format("http://{0}/pull/index.html", address(HostForFriends(lobby, request)))},
                       {"Code", address(request.host)},
                       {"Resource", update},
                       {"ResourceForce", !update.empty()}});
  });
  // Any client may report a problem: reports.txt in the server's folder, for its operators.
  lobby.OnHttp("/report", [&lobby](const HttpRequest& request) {
    if (!lobby.Part<NetworkLimits>().reports.Take(request.network)) throw Refused(eRoom_TooMuch, "ID_Report_Failed");
    const Json report = ReadJson(request.body);
    const bool told = TellOperators(
        lobby, "reports.txt", "A player reports a problem",
        Format("{0}\n{1}\n{2}", TextOf(report, "subject"), TextOf(report, "body"), TextOf(report, "journal")));
    if (!told) throw Refused(eRoom_Failed, "ID_Report_Failed");
    return JsonAnswer(Json::object());
  });
  lobby.OnHttp("/", [&lobby](const HttpRequest& request) { return File(lobby, request); });
}
