/*
 * Chooses the address at which the launcher service is tried next. StartResolveDNS begins with the
 * addresses saved by an earlier run or those from the setting, and a successful lookup later
 * replaces and saves them. GetServerIP keeps its position in `Addresses`, so a further call means
 * that the last address failed, unless SetLauncherFinished came in between.
 */
#include "net/http/ResolveHost.h"

#include "base/Format.h"
#include "base/HostAndPort.h"
#include "base/Number.h"
#include "base/Split.h"
#include "core/Services.h"
#include "core/setting/GamePrefs.h"
#include "engine/engine.h"
#include "net/socket/SocketHelper.h"

#include <ifaddrs.h>
#include <net/if.h>

#include <random>
#include <vector>

namespace ResolveHost {
namespace {

constexpr const char* kPort = "8001";  // of launcher services

struct Addresses : RunDatas<Addresses> {
  std::vector<std::string> all;
  std::string last;    // the last one returned
  int next = 0;        // index of the next one; -1: a random one, except the last
  bool named = false;  // the name service has answered in this run
  std::minstd_rand random{std::random_device()()};
};

// "host=address|address", since the addresses of another host would lead the player to the wrong server.
void Use(const std::string& known) {
  auto& all = Addresses::Ins().all;
  const std::size_t end = known.find('=');
  const std::string host = end == known.npos ? "" : known.substr(0, end);
  const std::string addresses = end == known.npos ? known : known.substr(end + 1);
  // The old list stays if the text has no addresses or names another host. Text without "=" has an
  // empty host and so fits only a launcher without one.
  if (addresses.empty() || host != Launcher().host) return;
  all.clear();
  ForEachPart(addresses, "|", [&](std::string_view address) { all.emplace_back(address); });
}

void Load() { Use(GamePrefs::GetStringValue(PrefsType_ServerIP)); }

void SetServerIps(const std::vector<std::string>& addresses) {
  std::string joined;
  for (const std::string& address : addresses) joined += (joined.empty() ? "" : "|") + address;
  // A failed lookup ends here, so the saved addresses remain in use.
  if (joined.empty()) return;
  const std::string host = Launcher().host;
  GamePrefs::SetStringValue(PrefsType_ServerIP, host.empty() ? joined : host + "=" + joined);
  Load();
}

}  // namespace

Server Launcher() {
  const auto [host, port] = HostAndPort(Services::Ins().LauncherHost());
  return {host, port.empty() ? kPort : port};
}

void StartResolveDNS() {
  // The run starts with a random address.
  Addresses::Ins().next = -1;
  Load();
  if (Addresses::Ins().all.empty()) Use(LauncherAddresses());
  const auto [host, port] = Launcher();
  if (host.empty()) return;
  SocketHelper::LookUp(host, ReadNumber<int>(port).value_or(0), [](std::vector<std::string> found) {
    // The result is handed to the main thread, where `Addresses` is then changed.
    engine::MainThread::Post([found = std::move(found)] {
      Addresses::Ins().named = !found.empty();
      SetServerIps(found);
    });
  });
}

std::string GetServerIP() {
  Addresses& addresses = Addresses::Ins();
  if (addresses.all.empty()) Load();
  auto choice = addresses.all;
  if (choice.empty()) return {};
  // With two addresses and a working name service, calls without a success give a random one, the
  // first, the second, then nothing, and the round starts again at the first. Without the name
  // service the index wraps instead: 2 % 2 is 0.
  if (addresses.named && addresses.next == int(choice.size())) {  // none has answered
    addresses.next = 0;
    return {};
  }
  const bool any = addresses.next < 0;
  const std::size_t turn = any ? 0 : std::size_t(addresses.next) % choice.size();
  // `choice` is a copy, so the full list keeps the address that is left out here.
  if (any)
    std::erase(choice, addresses.last);
  else
    choice = {choice[turn]};
  if (choice.empty()) {  // the only address was also the last one
    if (addresses.named) return {};
    choice = {addresses.last};
  }
  // In turn mode one entry is left, so the random index is 0.
  addresses.last = choice[addresses.random() % choice.size()];
  // After a random pick the turn begins at the first address, otherwise it moves on by one.
  addresses.next = any ? 0 : int(turn) + 1;
  return HostForUrl(addresses.last);
}

std::string LauncherUrl(std::string_view path) {
  const auto [host, port] = Launcher();
  if (host.empty()) return {};
  const std::string address = GetServerIP();
  return Format("http://{0}:{1}{2}", address.empty() ? HostForUrl(host) : address, port, path);
}

void SetLauncherFinished() { Addresses::Ins().next = -1; }

bool HasNetwork() {
  ifaddrs* all = nullptr;
  // If the interfaces can't be listed, a network is assumed, so that the player isn't stopped for
  // nothing.
  if (getifaddrs(&all) != 0) return true;  // unknown
  bool any = false;
  // An interface without an address has a null `ifa_addr` and doesn't count.
  for (const ifaddrs* one = all; one; one = one->ifa_next)
    any |= one->ifa_addr && (one->ifa_flags & IFF_RUNNING) && !(one->ifa_flags & IFF_LOOPBACK);
  freeifaddrs(all);
  return any;
}

}  // namespace ResolveHost
