/*
 * Turns the command line into Options, or into an exit code when there is nothing to play.
 * ReadOptions looks up each name in kArguments and lets that row's function check and store the
 * value. These functions report a bad value by throwing invalid_argument with words that complete
 * the sentence "--size needs …". PrintHelp goes through the same table, so a new row is both read
 * and explained.
 */
#include "app/options.h"

#include "base/Format.h"
#include "core/app/GameManager.h"
#include "platform/Editions.h"
#include "rules/lobby/GameVersion.h"

#include <algorithm>
#include <charconv>
#include <cstdio>
#include <stdexcept>
#include <string_view>

namespace {

double ToNumber(std::string_view text) {
  double value = 0;
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
  // The whole text must be a number: "12px" stops early and is refused, as is an empty text. The
  // negated comparison also refuses NaN, which value < 0 would let through.
  if (error != std::errc() || end != text.data() + text.size() || !(value >= 0))
    throw std::invalid_argument("a number");
  return value;
}

void ReadSize(Options& o, std::string_view text) {
  const std::size_t x = text.find('x');
  // "1280x720" is split at position 4. Without an x, both sides become 0 and fail the check below,
  // which gives the message with the example.
  const double width = x == text.npos ? 0 : ToNumber(text.substr(0, x));
  const double height = x == text.npos ? 0 : ToNumber(text.substr(x + 1));
  if (width < 64 || height < 64 || width > 8192 || height > 8192)
    throw std::invalid_argument("a size such as 1280x720");
  o.width = int(width);
  o.height = int(height);
}

// All arguments: name, value, help, and the function that reads it.
struct Argument {
  std::string_view name, value, help;
  // A plain function pointer, so the lambdas in the table can't capture anything. An empty value
  // in a row means that the argument takes none, and read then gets an empty text.
  void (*read)(Options&, std::string_view value);
};
constexpr Argument kArguments[] = {
    {"--headless", "", "play without a window", [](Options& o, std::string_view) { o.headless = true; }},
    {"--size", "WIDTHxHEIGHT", "size of the window or picture, by default 1280x720", ReadSize},
    {"--shot", "FILE", "save a screenshot of the last frame (PNG)", [](Options& o, std::string_view v) { o.shot = v; }},
    {"--script", "FILE", "play the keys, touches and commands of a script (lobby/README.md), or type them (-)",
     [](Options& o, std::string_view v) { o.script = v; }},
    {"--console", "FILE", "run the console commands of a file, or of standard input (-)",
     [](Options& o, std::string_view v) { o.console = v; }},
    {"--server", "HOST[:PORT]", "play on this server instead of this machine's own",
     [](Options& o, std::string_view v) { o.server = v; }},
    {"--player", "NAME", "with separate settings and account: for a second player on this machine",
     [](Options& o, std::string_view v) {
       // Neither "a/b" nor ".." passes as a name.
       if (v.empty() || v.find('/') != v.npos || v.starts_with(".")) throw std::invalid_argument("a name");
       o.player = v;
     }},
    {"--edition", "NAME", "as one of the game's editions: PC_QQ, Android_Quick, IOS_LumoSDK, …",
     [](Options& o, std::string_view v) {
       if (std::ranges::find(Editions::All(), v, &Edition::name) == Editions::All().end())
         throw std::invalid_argument("an edition");
       o.edition = v;
     }},
    {"--map", "NAME", "drive on this map, without login", [](Options& o, std::string_view v) { o.map = v; }},
    {"--targets", "N", "with --map: number of targets; every second one shoots back",
     [](Options& o, std::string_view v) {
       constexpr double kMost = 19;
       // The limit is checked before the conversion to int, which is undefined for numbers that
       // don't fit. Fractions are cut: 2.7 gives 2 targets.
       if (ToNumber(v) > kMost) throw std::invalid_argument("19 or less");
       o.targets = int(ToNumber(v));
     }},
    {"--record", "FILE", "record the first battle", [](Options& o, std::string_view v) { o.record = v; }},
    {"--replay", "FILE", "headless: repeat a recorded battle, and report the first difference",
     [](Options& o, std::string_view v) {
       o.replay = v;
       o.headless = true;
     }},
    {"--seconds", "N", "exit after this much game time",
     [](Options& o, std::string_view v) { o.seconds = ToNumber(v); }},
    {"--fps", "N", "headless: frames per second of game time",
     [](Options& o, std::string_view v) { o.frameRate = ToNumber(v); }},
};

void PrintHelp() {
  std::puts("Usage: tarskwar [ARGUMENT]…\n");
  for (const Argument& a : kArguments) {
    const std::string left = std::string(a.name) + (a.value.empty() ? "" : " ") + std::string(a.value);
    // The help begins after 25 characters: two blanks, 22 for the name and value, and one more.
    // The two lines printed below the loop are aligned to that by hand.
    std::printf("  %-22s %.*s\n", left.c_str(), int(a.help.size()), a.help.data());
  }
  std::puts("  --version              print the version\n  --help                 print this");
}

const Argument* FindArgument(std::string_view name) {
  for (const Argument& a : kArguments)
    if (a.name == name) return &a;
  return nullptr;
}

// The same as on the start screen.
void PrintVersion() { std::puts(Format("tarskwar {0}-{1}", GameVersion(), GameManager::CODE_VERSION).c_str()); }

}  // namespace

// Without a result, the caller exits with exitCode: 0 after the help or version, 2 after an error.
// Reading stops at the first problem. When an argument is repeated, its last value counts.
std::optional<Options> ReadOptions(int count, char** arguments, int& exitCode) {
  Options options;
  exitCode = 0;
  for (int i = 1; i < count; ++i) {
    const std::string_view name = arguments[i];
    if (name == "--help" || name == "-h") return PrintHelp(), std::nullopt;
    if (name == "--version") return PrintVersion(), std::nullopt;
    // Only words without a leading dash are skipped. "--size=800x600" goes on to the search, which
    // compares whole names, and is reported as unknown.
    if (name.find('=') != name.npos && !name.starts_with('-'))
      continue;  // the value comes from a game hall: platform/halls/LaunchValues.h
    const Argument* argument = FindArgument(name);
    std::string problem;
    if (!argument) {
      problem = "there is no argument " + std::string(name);
    } else if (!argument->value.empty() && i + 1 == count) {
      problem = std::string(name) + " needs " + std::string(argument->value);
    } else {
      try {
        // The increment consumes the value, so the loop doesn't take it for a name. A value may
        // therefore begin with a dash, as the "-" for standard input does.
        argument->read(options, argument->value.empty() ? "" : arguments[++i]);
      } catch (const std::invalid_argument& wanted) {
        problem = std::string(name) + " needs " + wanted.what();
      }
    }
    if (!problem.empty()) {
      std::fprintf(stderr, "tarskwar: %s (try --help)\n", problem.c_str());
      exitCode = 2;
      return std::nullopt;
    }
  }
  // Checked after the loop, because the two can come in either order.
  if (options.script == "-" && options.console == "-") {
    std::fputs("tarskwar: --script and --console can't both read standard input (try --help)\n", stderr);
    exitCode = 2;
    return std::nullopt;
  }
  return options;
}
