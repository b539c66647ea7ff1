// CPU time that one player costs the server's lobby: for entering it and for buying something. The client runs on the
// same thread and takes a small part of it. The state is stored in a folder, as on a real server.
#include "protocol/PROTO_GM.h"
#include "protocol/PROTO_ITEMPACK.h"
#include "tables/rows_item.h"
#include "tables/store.h"
#include "tests/rig/LobbyClient.h"
#include "tests/rig/TempFolder.h"

#include <time.h>
#include <cstdio>

namespace {

double Now() {
  timespec time{};
  clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
  return double(time.tv_sec) * 1000 + double(time.tv_nsec) / 1e6;
}

template <class F> void Measure(const char* what, int times, F work) {
  double best = 1e9;
  const double start = Now();
  for (int i = 0; i < times; ++i) {
    const double before = Now();
    work();
    best = std::min(best, Now() - before);
  }
  std::printf("%s: %.2f ms, at best %.2f ms\n", what, (Now() - start) / times, best);
}

}  // namespace

int main(int count, char** words) {
  const std::string only = count > 1 ? words[1] : "";
  const TempFolder folder("lobby_bench");
  localserver::World world(std::make_shared<IoLoop>(), {.state = folder});
  LobbyClient newcomer(world, "Ann"), veteran(world, "Bob");
  const auto cheat = [&](const char* text) {
    veteran.Send(PROTO_GM::TCM_GM{.TextContent = text});
    veteran.Settle();
  };
  for (const char* text : {"@vehicle", "@rank 30", "@give 2001 100000000"}) cheat(text);
  for (int item = 1000; item < 9000; ++item)
    if (GetMetaData<StdItem>(item)) cheat(Format("@give {0} 7", item).c_str());
  const auto comeIn = [](LobbyClient& who) {
    return [&who] {
      who.Leave();
      who.Login();
      who.Enter();
      who.Settle();
    };
  };
  if (only.empty() || only == "new") Measure("a new player comes in", 20, comeIn(newcomer));
  if (only.empty() || only == "veteran") Measure("a veteran comes in", 20, comeIn(veteran));
  if (only.empty() || only == "buy")
    Measure("they buy something", 200, [&] {
      veteran.Send(PROTO_ITEMPACK::TCM_ITEM_QUICKBUY{.ItemStdID = 1002, .Num = 1});
      veteran.Settle();
    });
}
