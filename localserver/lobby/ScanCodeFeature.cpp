#include "base/Clock.h"
#include "localserver/http/Json.h"
#include "localserver/lobby/Accounts.h"
#include "localserver/lobby/Lobby.h"

#include <algorithm>

using namespace localserver;

namespace {

constexpr double kLifetime = 120;      // s
constexpr std::size_t kLongest = 100;  // bytes of what devices say about themselves

struct Code {
  double made = 0;      // Clock::Now()
  std::string network;  // that has asked for it
  std::string device;   // that shows the code
  RoleId account = 0;   // of the player who has scanned the code; 0: not scanned yet
  std::string package, channel;
  Json answer;  // that has let the device in
};

// Only in memory: codes needn't survive a restart.
struct Codes : std::map<std::string, Code, std::less<>> {
  Code* Find(const std::string& code) {
    std::erase_if(*this, [](const auto& one) { return one.second.made + kLifetime <= Clock::Now(); });
    const auto found = find(code);
    return found == end() ? nullptr : &found->second;
  }
  // A network's oldest code makes room for its next one, so that nobody can use up all.
  void MakeRoomFor(const std::string& network) {
    constexpr int kMostOfOne = 10;
    const auto isOwn = [&network](const auto& one) { return one.second.network == network; };
    if (std::ranges::count_if(*this, isOwn) < kMostOfOne) return;
    auto oldest = end();
    for (auto one = begin(); one != end(); ++one)
      if (isOwn(*one) && (oldest == end() || one->second.made < oldest->second.made)) oldest = one;
    erase(oldest);
  }
};

}  // namespace

// A device without an account shows a code. A player who is logged in on another device scans it, which logs the first
// device in. Each code works for one device.
void ScanCodeFeature(Lobby& lobby) {
  Codes& codes = lobby.Part<Codes>();
  lobby.OnHttp("/create_code", [&codes](const HttpRequest& request) {
    constexpr std::size_t kMost = 1000;
    codes.Find("");
    codes.MakeRoomFor(request.network);
    if (codes.size() >= kMost) return JsonAnswer(Json::object());
    const std::string code = Accounts::RandomText();
    codes.emplace(code, Code{.made = Clock::Now(), .network = request.network});
    return JsonAnswer({{"CODE", code}});
  });
  lobby.OnHttp("/scan_code_date", [&lobby, &codes](const HttpRequest& request) {
    const Json json = ReadJson(request.body);
    const Credentials login(lobby.Part<Accounts>().Opened(json.value("login_data", Json::object()), "login"));
    const RoleId account = lobby.Part<Accounts>().Check(login.name, login.secret, request.network);
    Code* code = codes.Find(TextOf(json, "ScanCode"));
    if (!code || code->account) throw Refused(eHttp_LoginNotAllowed, "ID_SQCode_RefreshDes");
    code->account = account;
    code->package = TextOf(json, "packagename").substr(0, kLongest);
    code->channel = TextOf(json, "channel_id").substr(0, kLongest);
    return JsonAnswer({{"error", 0}, {"message", ""}});
  });
  lobby.OnHttp("/scan_code_login", [&lobby, &codes](const HttpRequest& request) {
    const Json json = ReadJson(request.body);
    const std::string name = TextOf(json, "ScanCode"), device = TextOf(json, "deviceID").substr(0, kLongest);
    Code* code = codes.Find(name);
    if (code && code->device.empty()) code->device = device;
    if (!code || code->device != device) return JsonAnswer({{"RefreshCode", "1"}});
    if (!code->account) return JsonAnswer({{"RefreshCode", "0"}});
    if (code->answer.empty()) {  // otherwise the first one may have been lost
      code->answer = LoginAnswer(lobby, code->account, request);
      code->answer["login_data"].update(
          {{"ScanCodeLogin", "1"}, {"packagename", code->package}, {"_CHANNEL_", code->channel}});
    }
    return JsonAnswer(code->answer);
  });
}
