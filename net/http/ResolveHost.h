#pragma once

#include "core/setting/Setting.h"

#include <string>
#include <string_view>

// The launcher service by address, so that a failing name service or one dead address doesn't block the login. The
// addresses of its host name are looked up once a run and kept for the next one.
namespace ResolveHost {

// For a first start without a name service. A publisher names those of their own service here.
inline constexpr Setting<std::string_view> LauncherAddresses{
    "LauncherAddresses", "", "where the launcher service is if its name isn't known: HOST=ADDRESS|ADDRESS"};

struct Server {
  std::string host, port;  // no host: there is no service
};
Server Launcher();

void StartResolveDNS();

// The address to use next, ready for a URL: after a success any other than the last one, after a failure the next in
// turn. Empty when there is none, or none has answered: use the host name, which may lead elsewhere by now. A single
// address is repeated if the name service doesn't answer.
std::string GetServerIP();
void SetLauncherFinished();  // the request has succeeded

// An address of the service, "/notice_upgrade" for one; empty without a service. Each call may name another machine of
// it.
std::string LauncherUrl(std::string_view path);

bool HasNetwork();  // beyond this machine

}  // namespace ResolveHost
