// Random server messages to a whole game in its lobby or in a battle:
//
//   attack_messages lobby|battle SECONDS [SEED] [TYPE/COMMAND]
//
// Seed 0 sends each known message once without its record. In the environment: with SCREENS=1 screens open and close
// meanwhile, and are rendered; SKIP=SM_A,SM_B leaves these messages out; TALK=1 lists all exceptions. Everything that
// takes longer than a second is printed.
#include "base/Guard.h"
#include "core/event/EventSubsystem.h"
#include "core/stage/IStageEventProcessor.h"
#include "engine/render/build_list.h"
#include "tests/rig/BattleRig.h"
#include "tests/rig/LobbyRig.h"
#include "tools/attacks/OddRecords.h"
#include "tools/attacks/RealTime.h"
#include "ui/UISubsystem.h"

#include <fstream>

#include <csignal>
#include <cstdio>

static char sLast[8][64];
static int sCount = 0;
static void Died(int signal) {
  std::fprintf(stderr, "\nsignal %d; the last messages:", signal);
  for (int i = 0; i < 8; ++i) std::fprintf(stderr, " %s", sLast[(sCount + i) % 8]);
  std::fputs("\n", stderr);
  std::_Exit(3);
}

template <class Step>
void Talk(std::span<StageMessages* const> all, double seconds, int seed, const std::string& only, Step step) {
  std::vector<const proto::Command*> rows;
  for (StageMessages* messages : all)
    for (const StageMessage& message : messages())
      for (const proto::Area* area : proto::Areas())
        for (const proto::Command& row : area->commands)
          if (row.sender == proto::Sender::Server && row.type == message.CmdType && row.command == message.Cmd &&
              std::string(std::getenv("SKIP") ? std::getenv("SKIP") : "").find(row.name) == std::string::npos &&
              (only.empty() || only == std::to_string(row.type) + "/" + std::to_string(row.command)))
            rows.push_back(&row);
  std::printf("%zu messages are known\n", rows.size());
  long said = 0;
  Truth truth{.own = 1, .vehicles = {1, 2, 3, 4, 5}, .x = 100, .y = 10, .z = 100};
  for (const double end = RealTime() + seconds; RealTime() < end && (seed || said < long(rows.size())); ++said) {
    const proto::Command& row = *rows[seed ? Below(std::uint32_t(rows.size())) : std::size_t(said)];
    truth.oddness = 2 << Below(6);
    std::vector<std::uint8_t> package = OddPackage(row, truth);
    if (package.size() < 4) continue;
    if (!seed) package.resize(4);
    const TPACK_HEAD head{std::uint16_t(package.size()), package[2], package[3]};
    const auto message =
        NetProtocolManager::DeserializeMessageObject(head, std::span(package).subspan(4), proto::Sender::Server);
    if (!message) continue;
    std::snprintf(sLast[sCount++ % 8], 64, "%s", row.name);
    const double start = RealTime();
    step(*message);
    if (const double took = RealTime() - start; took > 1) {
      std::printf("%s took %.1f s\n", row.name, took);
      std::fflush(stdout);
    }
  }
  std::printf("%ld messages sent\n", said);
}

int main(int count, char** texts) {
  if (count < 3) return std::puts("attack_messages lobby|battle SECONDS [SEED] [TYPE/COMMAND]"), 2;
  const std::string where = texts[1];
  const double seconds = std::atof(texts[2]);
  const int seed = count > 3 ? std::atoi(texts[3]) : 1;
  const std::string only = count > 4 ? texts[4] : "";
  sRandom.seed(std::uint32_t(seed));
  if (!std::getenv("ASAN_OPTIONS"))
    for (const int one : {SIGSEGV, SIGABRT, SIGFPE, SIGILL}) signal(one, Died);
  static std::map<std::string, long> reports;
  if (where == "lobby") {
    LobbyRig rig;
    rig.Login("Ann");
    std::printf("in the lobby %d\n", rig.InLobby());
    SetExceptionReport([](std::string_view context, std::string_view what) {
      ++reports[std::string(context) + ": " + std::string(what).substr(0, 90)];
    });
    std::vector<std::string> screens;
    std::ifstream names("ui/screens.tsv");
    for (std::string line; std::getenv("SCREENS") && std::getline(names, line);)
      if (!line.starts_with("#")) screens.push_back(line.substr(0, line.find('\t')));
    long opened = 0;
    Talk(AllLobbyMessages(), seconds, seed, only, [&](const MessageObject& message) {
      EventSubsystem::ProcessMessage(message);
      if (Below(4) == 0) rig.Step();
      if (screens.empty() || Below(60)) return;
      const std::string& screen = screens[Below(std::uint32_t(screens.size()))];
      std::snprintf(sLast[sCount++ % 8], 64, "%s", screen.c_str());
      Guard("a screen", [&] { UISubsystem::PushUIPlugin(screen, Param()); });
      for (int i = 0; i < 5; ++i) rig.Step();
      engine::CurrentFrame();
      if (++opened % 5 == 0) UISubsystem::PopAllUI();
    });
    std::printf("%ld screens opened\n", opened);
    for (int i = 0; i < 60; ++i) rig.Step();
  } else {
    BattleRig battle(
        {.players = 1, .targets = 5, .fight = true, .mode = EBattleMode::EBattleModeCenterFlag, .seconds = 100000});
    std::printf("in a battle %d\n", battle[0].Ready());
    SetExceptionReport([](std::string_view context, std::string_view what) {
      ++reports[std::string(context) + ": " + std::string(what).substr(0, 90)];
    });
    Talk(AllBattleMessages(), seconds, seed, only, [&](const MessageObject& message) {
      battle[0].In([&] { EventSubsystem::ProcessMessage(message); });
      if (Below(4) == 0) battle.Step();
    });
    battle.Run(2);
  }
  if (std::getenv("TALK"))
    for (const auto& [what, times] : reports) std::printf("exception %s: %ld\n", what.c_str(), times);
  std::printf("%s: alive\n", where.c_str());
  std::fflush(stdout);
  std::_Exit(0);
}
