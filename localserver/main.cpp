#include "base/Clock.h"
#include "localserver/Server.h"
#include "net/codec/GameNetProtocolDefine.h"
#include "protocol/PROTO_ROOM_MAIN.h"

#include <charconv>
#include <cstdio>
#include <system_error>

namespace {

using Options = localserver::Server::Options;

template <class T> bool Parse(std::string_view text, T& value) {
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
  return error == std::errc() && end == text.data() + text.size() && value >= 0;
}

// Each takes a value, named by one letter in the help.
struct Argument {
  std::string_view name, value, help;
  bool (*take)(std::string_view value, Options& options);
};
constexpr Argument kArguments[] = {
    {"--port", "N", "listen at this port of 127.0.0.1 instead of 19000; 0: any that is free",
     [](std::string_view value, Options& options) { return Parse(value, options.port); }},
    {"--delay", "S", "everything from the server needs so many seconds",
     [](std::string_view value, Options& options) { return Parse(value, options.line.delay); }},
    {"--stall", "S", "now and then nothing gets through for up to so many seconds",
     [](std::string_view value, Options& options) { return Parse(value, options.line.stall); }},
    {"--drop", "S", "connections break after so many seconds",
     [](std::string_view value, Options& options) { return Parse(value, options.line.drop); }},
    {"--split", "N", "what is sent arrives in pieces of up to so many bytes",
     [](std::string_view value, Options& options) { return Parse(value, options.line.split); }},
};

int Help() {
  std::puts("The game server for one machine.");
  for (const auto& [name, value, help, take] : kArguments)
    std::printf("  %-7s %s  %s\n", name.data(), value.data(), help.data());
  return 0;
}

int Fail(std::string_view what) {
  std::fprintf(stderr, "tarskwar-server: %s\n", what.data());
  return 2;
}

void Run(const Options& options) {
  GameNetProtocolDefine::InitializeGameNetProtocolCM();
  GameNetProtocolDefine::InitializeGameNetProtocolSM();
  const auto loop = std::make_shared<IoLoop>();
  localserver::Server lobby(loop, options);
  lobby.entered = [](localserver::Connection& player) {
    player.Send(
        PROTO_ROOM_MAIN::TSM_READY{.serverid = 1, .version = "1.0", .servertime = std::uint32_t(Clock::UnixTime())});
  };
  std::printf("listening at 127.0.0.1:%d\n", lobby.Port());
  std::fflush(stdout);
  while (true) loop->Turn(-1);
}

}  // namespace

int main(int count, char** texts) {
  Options options{.port = 19000};
  for (int i = 1; i < count; ++i) {
    const std::string name = texts[i];
    if (name == "--help") return Help();
    const auto argument = std::ranges::find(kArguments, name, &Argument::name);
    if (argument == std::end(kArguments)) return Fail("unknown argument " + name + ", see --help");
    if (++i == count || !argument->take(texts[i], options)) return Fail(name + " needs a number, see --help");
  }
  try {
    Run(options);
  } catch (const std::system_error& error) {
    return Fail(error.what());
  }
}
