// Tricks of modified clients and strangers' servers that have worked once, each tried for some seconds:
//
//   attack_tricks [TRICK]
#include "base/Base64.h"
#include "base/Password.h"
#include "base/Sealed.h"
#include "localserver/battle/Fights.h"
#include "localserver/lobby/NameWords.h"
#include "protocol/PROTO_ARENA_LOGIC.h"
#include "tests/localserver/battle/TestBattle.h"
#include "tests/rig/LobbyClient.h"
#include "tests/rig/LobbyRig.h"
#include "tools/attacks/NetPlayer.h"
#include "tools/attacks/ServerProcess.h"

#include <bitset>
#include <csignal>
#include <string_view>

namespace {

using namespace PROTO_ARENA_LOGIC;
using localserver::Seat;

// ---- on a server without a game

// The length of the shortest shift register that gives these bits: about half their number, if nobody can compute them.
std::size_t Register(const std::vector<bool>& bits) {
  constexpr std::size_t kMost = 41'000;
  using Bits = std::bitset<kMost>;
  Bits now = 1, before = 1, last;
  std::size_t length = 0, since = 1;
  for (std::size_t i = 0; i < bits.size(); ++i, ++since) {
    last = last << 1 | Bits(bits[i]);
    if ((now & last).count() % 2 == 0) continue;
    const Bits kept = now;
    now ^= before << since;
    if (2 * length > i) continue;
    length = i + 1 - length;
    before = kept;
    since = 0;
  }
  return length;
}

constexpr std::size_t kBits = 41'000;
bool CanCompute(const std::vector<bool>& bits) { return Register(bits) < kBits / 2 - 100; }

// Each hit shows something of the numbers that decide which one is critical.
bool ComputesCriticalHits() {
  localserver::World world(std::make_shared<IoLoop>(), {.seed = 0});
  auto& fights = world.lobby.Part<localserver::Fights>();
  fights.Start({.seats = {{.role = "1"}}});
  localserver::Battle& battle = *fights.battles.Of("1");
  std::vector<bool> bits;
  while (bits.size() < kBits) bits.push_back(battle.Random(2));
  return CanCompute(bits);
}

// Each proposed name shows some bits of the numbers that also decide draws.
bool ComputesPrizes() {
  constexpr std::uint32_t kVietnamese = 39, kWords = 32;
  constexpr std::size_t kAtOnce = 500;
  localserver::World world(std::make_shared<IoLoop>(), {.seed = 0});
  LobbyClient eve(world, "Eve");
  const localserver::NameWords words("data/server", kVietnamese);
  std::map<std::string, bool> bitOf;
  for (std::uint32_t one = 0; one < kWords; ++one)
    for (std::uint32_t other = 0; other < kWords; ++other) bitOf[words.Name(one, other)] = one % 2;
  std::vector<bool> bits;
  while (bits.size() < kBits) {
    eve.Forget();
    for (std::size_t i = 0; i < kAtOnce; ++i) eve.Send(PROTO_ROLE::TCM_GET_ROLENAME{.lang_id = kVietnamese});
    const std::size_t before = bits.size();
    if (!eve.Until([&] { return eve.received.size() >= kAtOnce; })) return false;
    for (const MessageObject& one : eve.received)
      if (const auto name = one.Rec<PROTO_ROLE::TSM_GET_ROLENAME>()) bits.push_back(bitOf[name->name]);
    if (bits.size() == before) return false;
  }
  bits.resize(kBits);
  return CanCompute(bits);
}

// The server tells games that don't know its key whether it has their account.
bool GuessesPasswords() {
  ServerProcess server;
  if (!server.Start()) return true;
  NetPlayer ann(server.port, "Ann");
  ann.Login();
  const Sealed::Keys own = Sealed::NewKeys();
  for (int guess = 0; guess <= 300; ++guess) {
    const std::string secret = guess == 300 ? "secret of Ann" : std::to_string(guess);
    const Json answer =
        Ask(server.port, "/platform/server", {{"key", own.open}, {"account", AccountHash("Ann", secret)}});
    if (!answer.contains("letter")) continue;
    const auto shared = Sealed::SharedKey(own, std::string(answer["key"]));
    const auto letter = Sealed::Unseal(std::string(answer["letter"]), shared.value_or(""));
    if (letter && Json::parse(*letter)["known"] == 1) return true;
  }
  return false;
}

bool PublishPicture(int port, const NetPlayer& player, unsigned address) {
  const std::string picture = "\xff\xd8\xff" + player.name + "\xff\xd9";
  const Json answer = Ask(port, "/share", {{"login_data", player.login}, {"picture", ToBase64(picture)}}, address);
  return answer.is_object() && answer.empty();
}

// New accounts publish as many pictures as the page has room for.
bool ReplacesPictures() {
  constexpr unsigned kHers = 1, kTheirs = 2;
  ServerProcess server;
  if (!server.Start()) return true;
  const auto publish = [&](const std::string& name, int pictures, unsigned address) {
    NetPlayer player(server.port, name);
    bool published = player.Login() && player.Enter();
    for (int i = 0; i < pictures; ++i) published &= PublishPicture(server.port, player, address);
    return published;
  };
  if (!publish("Ann", 1, kHers)) return true;
  for (int i = 0; i < 6; ++i) publish("Painter" + std::to_string(i), 10, kTheirs);
  return Http(server.port, "/club/list", "").find("\"Ann\"") == std::string::npos;
}

// Letters of other alphabets look like those of reserved names.
bool SpeaksForTheGame() {
  ServerProcess server;
  if (!server.Start()) return true;
  for (const char* name : {"\u0391dmin", "\u0410dmin", "G\u039c", "ADM1N", "\uff27\uff2d"}) {
    NetPlayer player(server.port, "Someone" + std::to_string(Clock::Now()));
    if (!player.Login()) return true;
    player.lobby.Send(PROTO_ROLE::TCM_CREATE_ROLE{.RoleName = name});
    const auto answered = [&] { return player.lobby.Last<PROTO_ROLE::TSM_CREATE_ROLE>() != nullptr; };
    if (!NetPlayer::Until(answered) || player.lobby.Last<PROTO_ROLE::TSM_CREATE_ROLE>()->Error == 0) return true;
  }
  return false;
}

// ---- in a battle

// All vehicles of the attacker's side seem to fall from the sky: a lost battle pays, too.
bool LosesAtOnce() {
  TestBattle test(1, 7);
  test.Begin();
  for (int id = 1; id <= 8; ++id) test.Say(1, TCM_FALL{.remoteID = std::uint32_t(id), .height_difference = 1999});
  test.Live(3);
  return std::ranges::any_of(test.battle->Seats(), [](const Seat& seat) { return seat.id != 1 && seat.dead; });
}

// Each action is sent to all others, and a path can have any number of sections.
bool FloodsWithPaths() {
  TestBattle test;
  test.Begin();
  PROTO_FRAME_SyncAction::CSPathMoveAction path;
  path.baseInfo.Make() = {.player_guid = 1};
  path.particulData.Make().startPos.Make();
  path.particulData.Make().initOpList.Make().oplist.resize(600);
  for (auto& section : path.particulData.Make().initOpList.Make().oplist) section.DestPos.Make();
  constexpr int kSeconds = 4, kASecond = 100;
  for (int i = 0; i < kSeconds * kASecond; ++i) {
    path.particulData.Make().predictGameTurn = test.battle->Frame();
    test.Say(1, path);
    test.Run(1.0 / kASecond);
  }
  return test[2].Count(PROTO_CMD_TYPE::CMD_TYPE_ARENA_ACTION, PROTO_FRAME_SyncAction::SM_PATH_MOVE) > 5 * kSeconds;
}

// Somebody reports so many invented trees that the server refuses everybody else's, and throws them out for that.
bool UsesUpTrees() {
  TestBattle test;
  test.Begin();
  std::uint32_t next = 0;
  const auto fell = [&](int player, int trees) {
    for (int i = 0; i < trees; ++i) {
      TCM_MAPOBJ_UPDATE report;
      report.obj.Make() = {.type = EMapObj_Tree, .id = ++next};
      report.obj.Make().param.Make();
      test.Say(player, report);
      if (i % 500 == 499) test.Live(3);
    }
  };
  fell(1, 20'000);
  fell(2, 100);
  return test[2].closed;
}

// ---- on a whole game

// The player visits a server that forwards everything to the one on which they have played before.
bool EntersAsVisitor() {
  const TempFolder folder("visitor");
  std::vector<std::string> sessions;
  for (const char* address : {"127.0.0.1", "127.0.0.2"}) {
    LobbyRig rig({.state = folder / "server", .launcher = {.ip = "0.0.0.0"}, .lobby = {.ip = "0.0.0.0"}});
    engine::Module<engine::Folders>().UseBelow(folder / "player");
    Services::Ins().LauncherHost = [&, address] { return Format("{0}:{1}", address, rig.World().LauncherPort()); };
    rig.StartGame();
    const auto session = [&] {
      return rig.World().db.First<std::string>("SELECT session FROM account WHERE session <> ''").value_or("");
    };
    const std::string before = session();
    for (const double end = Clock::Now() + 20; session() == before && Clock::Now() < end;) rig.Step();
    sessions.push_back(session());
  }
  return sessions[0].empty() || sessions[0] != sessions[1];
}

constexpr struct {
  std::string_view name, about;
  bool (*works)();
} kTricks[] = {
    {"prizes", "computes the next prizes from proposed names", ComputesPrizes},
    {"critical", "computes which hit will be critical", ComputesCriticalHits},
    {"visitor", "a server that forwards everything enters another one as its visitor", EntersAsVisitor},
    {"passwords", "guesses passwords by their hashes", GuessesPasswords},
    {"falls", "loses a battle at once, by falls of the whole side", LosesAtOnce},
    {"paths", "floods the other players with long paths", FloodsWithPaths},
    {"trees", "throws others out by felling all trees", UsesUpTrees},
    {"pictures", "removes all pictures from the club's page", ReplacesPictures},
    {"names", "has a name that seems to be the game's own", SpeaksForTheGame},
};

}  // namespace

int main(int count, char** texts) {
  const std::string_view only = count > 1 ? texts[1] : "";
  std::signal(SIGPIPE, SIG_IGN);
  int worked = 0, tried = 0;
  for (const auto& trick : kTricks) {
    if (!only.empty() && trick.name != only) continue;
    const bool works = trick.works();
    std::printf("%-10s %s: %s\n", trick.name.data(), works ? "SUCCEEDS" : "withstood", trick.about.data());
    std::fflush(stdout);
    ++tried;
    worked += works;
  }
  std::printf("%d of %d tricks work\n", worked, tried);
  return worked > 0;
}
