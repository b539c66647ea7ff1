// Random server messages to a whole game in its lobby, and to one in a battle:
//
//   attack_messages [SECONDS] [SEED] [lobby|battle] [TYPE/COMMAND]
//
// Neither may end, or need more than a second for a message. In the lobby screens open and close meanwhile, and are
// rendered. Seed 0 sends each known message once without its record. In the environment: SKIP=SM_A,SM_B leaves these
// messages out; TALK=1 lists all exceptions.
#include "base/Guard.h"
#include "core/event/EventSubsystem.h"
#include "core/stage/IStageEventProcessor.h"
#include "engine/render/build_list.h"
#include "tests/rig/BattleRig.h"
#include "tests/rig/LobbyRig.h"
#include "tests/rig/ScreenWays.h"
#include "tools/attacks/OddRecords.h"
#include "tools/attacks/RealTime.h"
#include "ui/ScreenTable.h"
#include "ui/UISubsystem.h"

#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <cstdio>

namespace {

// A ring of the last eight names: sCount counts all entries ever written, so sCount % 8 is both
// the next slot to overwrite and the oldest entry. The texts are copied into fixed arrays, where
// Died finds them without following pointers into a game that has just broken.
char sLast[8][64];
int sCount = 0;
// How often each exception was reported. Each game runs in its own process and so counts from an
// empty map.
std::map<std::string, long> sExceptions;

// Prints the ring from the oldest entry to the newest, which is the message or screen that was
// being handled. Code 3 reaches main through waitpid as a status other than 0.
void Died(int signal) {
  std::fprintf(stderr, "\nsignal %d; the last messages:", signal);
  for (int i = 0; i < 8; ++i) std::fprintf(stderr, " %s", sLast[(sCount + i) % 8]);
  std::fputs("\n", stderr);
  std::_Exit(3);
}

void ReportExceptions() {
  SetExceptionReport([](std::string_view context, std::string_view what) {
    // Texts that differ only after their first 90 characters are counted as one exception.
    ++sExceptions[std::string(context) + ": " + std::string(what).substr(0, 90)];
  });
}

// Returns how many messages took too long.
template <class Step>
int Talk(std::span<StageMessages* const> all, double seconds, int seed, const std::string& only, Step step) {
  // The messages that the server sends and that one of the given lists handles. SKIP is searched
  // for each name as plain text, so a name that is part of a longer one in SKIP is left out as
  // well.
  std::vector<const proto::Command*> rows;
  for (StageMessages* messages : all)
    for (const StageMessage& message : messages())
      for (const proto::Area* area : proto::Areas())
        for (const proto::Command& row : area->commands)
          if (row.sender == proto::Sender::Server && row.type == message.CmdType && row.command == message.Cmd &&
              std::string(std::getenv("SKIP") ? std::getenv("SKIP") : "").find(row.name) == std::string::npos &&
              (only.empty() || only == std::to_string(row.type) + "/" + std::to_string(row.command)))
            rows.push_back(&row);
  // Also counts packages that are skipped below, because with seed 0 it is the index of the next
  // row.
  long said = 0;
  int slow = 0;
  Truth truth{.own = 1, .vehicles = {1, 2, 3, 4, 5}, .x = 100, .y = 10, .z = 100};
  // Time limits both ways of running; seed 0 also ends after one pass over the rows.
  for (const double end = RealTime() + seconds; RealTime() < end && (seed || said < long(rows.size())); ++said) {
    const proto::Command& row = *rows[seed ? Below(std::uint32_t(rows.size())) : std::size_t(said)];
    // One of 2, 4, 8, 16, 32 and 64, drawn anew for each message.
    truth.oddness = 2 << Below(6);
    std::vector<std::uint8_t> package = OddPackage(row, truth);
    if (package.size() < 4) continue;
    // Only the four bytes of the head stay. This must come before the head is built, which takes
    // its size from the package.
    if (!seed) package.resize(4);
    const TPACK_HEAD head{std::uint16_t(package.size()), package[2], package[3]};
    const auto message =
        NetProtocolManager::DeserializeMessageObject(head, std::span(package).subspan(4), proto::Sender::Server);
    if (!message) continue;
    // Noted before the message is handled, so that Died can name the one that ended the game.
    std::snprintf(sLast[sCount++ % 8], 64, "%s", row.name);
    const double start = RealTime();
    step(*message);
    if (const double took = RealTime() - start; took > 1) {
      ++slow;
      std::printf("%s took %.1f s\n", row.name, took);
      // Died leaves with _Exit, which doesn't write buffered output, so this line would be lost if
      // a later message ended the game.
      std::fflush(stdout);
    }
  }
  std::printf("%ld messages of %zu kinds; ", said, rows.size());
  return slow;
}

int TalkInLobby(double seconds, int seed, const std::string& only) {
  LobbyRig rig;
  rig.Login("Ann");
  if (!rig.InLobby()) return std::puts("Ann isn't in the lobby"), 1;
  // Comes after the login, so that only exceptions from here on are counted.
  ReportExceptions();
  std::vector<std::string_view> screens;  // of the lobby, which need no subject
  for (const ScreenTable::Entry& one : ScreenTable::Ins().All())
    if (one.path.starts_with("GuiPrefab/") && !WayTo(one.row.type->name)) screens.push_back(one.row.type->name);
  long opened = 0;
  // Frames run after about one message in four, so several messages can arrive within the same
  // frame. About one in 60 also opens a screen.
  const int slow = Talk(AllLobbyMessages(), seconds, seed, only, [&](const MessageObject& message) {
    EventSubsystem::ProcessMessage(message);
    if (Below(4) == 0) rig.Step();
    if (Below(60)) return;
    const std::string_view screen = screens[Below(std::uint32_t(screens.size()))];
    // Screens share the ring with the messages, so a crash while one opens shows its name. The
    // copy into a string adds the final zero that %s needs.
    std::snprintf(sLast[sCount++ % 8], 64, "%s", std::string(screen).c_str());
    Guard("a screen", [&] { UISubsystem::PushUIPlugin(screen, Param()); });
    for (int i = 0; i < 5; ++i) rig.Step();
    engine::CurrentFrame();
    // Up to five screens lie on top of each other before all are closed.
    if (++opened % 5 == 0) UISubsystem::PopAllUI();
  });
  // Gives late effects of the last messages time to show before the game counts as alive.
  for (int i = 0; i < 60; ++i) rig.Step();
  std::printf("%ld screens opened; ", opened);
  return slow;
}

int TalkInBattle(double seconds, int seed, const std::string& only) {
  // The battle's time is far longer than a usual run, so that it doesn't end in the middle of the
  // messages.
  BattleRig battle(
      {.players = 1, .targets = 5, .fight = true, .mode = EBattleMode::EBattleModeCenterFlag, .seconds = 100000});
  if (!battle[0].Ready()) return std::puts("the battle hasn't begun"), 1;
  ReportExceptions();
  const int slow = Talk(AllBattleMessages(), seconds, seed, only, [&](const MessageObject& message) {
    battle[0].In([&] { EventSubsystem::ProcessMessage(message); });
    if (Below(4) == 0) battle.Step();
  });
  battle.Run(2);
  return slow;
}

struct Place {
  const char* name;
  int (*talk)(double seconds, int seed, const std::string& only);
};
constexpr Place kPlaces[] = {{"lobby", TalkInLobby}, {"battle", TalkInBattle}};

}  // namespace

int main(int count, char** texts) {
  const double seconds = count > 1 ? std::atof(texts[1]) : 20;
  const int seed = count > 2 ? std::atoi(texts[2]) : 1;
  const std::string where = count > 3 ? texts[3] : "", only = count > 4 ? texts[4] : "";
  bool good = true;
  for (const Place& place : kPlaces) {
    if (!where.empty() && where != place.name) continue;
    // Each place gets its own process: a crash ends only that game, and the next one starts with
    // fresh static data.
    const pid_t game = fork();
    if (!game) {
      // Seeded within the child, so a place draws the same numbers whether it runs alone or after
      // the other.
      sRandom.seed(std::uint32_t(seed));
      // With ASAN_OPTIONS set, these signals are left to the address sanitizer, which prints its
      // own report.
      if (!std::getenv("ASAN_OPTIONS"))
        for (const int one : {SIGSEGV, SIGABRT, SIGFPE, SIGILL}) signal(one, Died);
      const int slow = place.talk(seconds, seed, only);
      std::printf("the game in the %s goes on, %d messages took too long\n", place.name, slow);
      if (std::getenv("TALK"))
        for (const auto& [what, times] : sExceptions) std::printf("exception %s: %ld\n", what.c_str(), times);
      std::fflush(stdout);
      std::_Exit(slow > 0);
    }
    // Stays 1 if waitpid fails. Only a normal end with code 0 gives status 0, so slow messages, a
    // game that didn't begin and a signal all count as bad.
    int result = 1;
    waitpid(game, &result, 0);
    good &= result == 0;
  }
  std::puts(good ? "no game was disturbed" : "a game ended, or stood still");
  return !good;
}
