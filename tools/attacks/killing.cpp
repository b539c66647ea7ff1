// Kills the server with kill -9 while players buy goods and take items from their mails:
//
//   attack_killing [TIMES] [SEED]
//
// Everything that the players were told must still be true, and nothing may count twice: their gold is the initial
// amount plus that of their paid orders.
#include "protocol/PROTO_CHARGE.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_EMAIL.h"
#include "protocol/PROTO_FUEL.h"
#include "protocol/PROTO_GM.h"
#include "protocol/PROTO_ITEMPACK.h"
#include "tools/attacks/NetPlayer.h"
#include "tools/attacks/ServerProcess.h"

#include <sqlite3.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <deque>
#include <random>
#include <string>
#include <vector>

constexpr char kOrdered[] = "gold30";         // an item of data/server/charge.tsv
constexpr long kEach = 30, kFirstExtra = 30;  // gold

namespace {

// Returns another process, which kills the server after this many seconds.
int KillAfter(int server, double seconds) {
  const int killer = fork();
  if (killer) return killer;
  usleep(useconds_t(seconds * 1e6));
  kill(server, SIGKILL);
  _exit(0);
}

std::vector<std::vector<long>> Query(const std::string& file, const std::string& sql) {
  sqlite3* db = nullptr;
  sqlite3_open(file.c_str(), &db);
  std::vector<std::vector<long>> rows;
  char* error = nullptr;
  sqlite3_exec(
      db, sql.c_str(),
      [](void* to, int count, char** cells, char**) {
        auto& row = static_cast<std::vector<std::vector<long>>*>(to)->emplace_back();
        for (int i = 0; i < count; ++i) row.push_back(cells[i] ? std::atol(cells[i]) : 0);
        return 0;
      },
      &rows, &error);
  if (error) std::printf("SQL: %s\n", error);
  sqlite3_close(db);
  return rows;
}

// Gold: 1000 at the start, plus that of the orders; fuel costs some. Returns the number of impossible balances.
int CheckGold(const std::string& file, int round, long& mostFuel) {
  int wrong = 0;
  for (const auto& row : Query(file,
                               "SELECT a.id, (SELECT amount FROM money WHERE role = a.id AND currency = 1), "
                               "(SELECT COUNT(*) FROM charge_order WHERE role = a.id AND paid = 1), "
                               "(SELECT count FROM tally WHERE role = a.id AND name = 'fuel.bought') FROM role a")) {
    const long gold = row[1], orders = row[2], fuel = row[3];
    const long expected = 1000 + kEach * orders + (orders ? kFirstExtra : 0);
    mostFuel = std::max(mostFuel, fuel);
    if (gold > expected || (fuel == 0 && gold != expected) || gold < expected - 2000 * fuel) {
      ++wrong;
      std::printf("round %d: role %ld has %ld gold of %ld, with %ld orders and %ld times fuel\n", round, row[0], gold,
                  expected, orders, fuel);
    }
  }
  return wrong;
}

// Each emptied mail contained 7 notes. Returns the number of players who have others.
int CheckMails(const std::string& file) {
  int wrong = 0;
  long mails = 0;
  for (const auto& row :
       Query(file,
             "SELECT a.id, (SELECT TOTAL(count) FROM item WHERE role = a.id AND item = 6301), "
             "(SELECT COUNT(*) FROM mail WHERE role = a.id AND items = '' AND params LIKE '%Parcel%') FROM role a")) {
    mails += row[2];
    if (row[1] != 7 * row[2]) {
      ++wrong;
      std::printf("role %ld has %ld notes of %ld emptied mails\n", row[0], row[1], row[2]);
    }
  }
  std::printf("%ld mails emptied; ", mails);
  return wrong;
}

}  // namespace

int main(int count, char** texts) {
  const int times = count > 1 ? std::atoi(texts[1]) : 20;
  std::mt19937 random(count > 2 ? std::uint32_t(std::atoi(texts[2])) : 1);
  ServerProcess server;
  const std::string file = server.Database();
  int lost = 0, wrong = 0, noStart = 0;
  long paid = 0, fuel = 0;
  for (int round = 0; round < times; ++round) {
    if (!server.Start()) {
      ++noStart;
      continue;
    }
    std::deque<NetPlayer> players;
    std::set<std::string> received;  // paid orders that the server has confirmed
    for (int i = 0; i < 4; ++i) {
      NetPlayer& one = players.emplace_back(server.port, "Buyer" + std::to_string(i));
      if (!one.Login() || !one.Enter()) std::printf("round %d: %s isn't let in\n", round, one.name.c_str());
      one.lobby.Send(PROTO_GM::TCM_GM{.TextContent = "@wallet 30"});  // play money for 30 more orders
      one.lobby.keeps = false;
      one.lobby.onMessage = [&](const MessageObject& message) {
        if (const auto order = message.Rec<PROTO_CHARGE::TSM_CHARGE_ORDER>())
          Http(server.port, order->UrlParams, "", 1);
        if (const auto ok = message.Rec<PROTO_CHARGE::TSM_CHARGE_OK>()) received.insert(ok->orderID);
      };
    }
    const double end = Clock::Now() + 0.05 + double(random() % 600) / 1000;
    const int killer = KillAfter(server.id, end - Clock::Now());
    while (Clock::Now() < end + 0.1) {
      for (NetPlayer& one : players) {
        one.lobby.Send(PROTO_CHARGE::TCM_CREATE_ORDER{.ItemID = kOrdered, .Activity = ""});
        one.lobby.Send(PROTO_GM::TCM_GM{.TextContent = "@mail 6301 7"});
        if (random() % 3 == 0) one.lobby.Send(PROTO_CMD_TYPE::CMD_TYPE_EMAIL, PROTO_EMAIL::CM_ONEKYGETITEM);
        if (random() % 10 == 0) one.lobby.Send(PROTO_CMD_TYPE::CMD_TYPE_FUEL, PROTO_FUEL::CM_FUEL_BUY);
      }
      NetPlayer::Turn(2);
    }
    waitpid(killer, nullptr, 0);
    server.Wait();
    // Restarts the server once, so that the database recovers.
    if (!server.Start()) ++noStart;
    server.Stop();
    for (const std::string& order : received)
      if (Query(file, "SELECT id FROM charge_order WHERE paid = 1 AND id = " + order).empty()) {
        ++lost;
        std::printf("round %d: order %s was confirmed and isn't paid\n", round, order.c_str());
      }
    paid += long(received.size());
    wrong += CheckGold(file, round, fuel);
  }
  wrong += CheckMails(file);
  std::printf(
      "%d kills, %ld orders confirmed, %d of them lost, %d balances that can't be, %d times no start, fuel bought "
      "up to %ld times a day\n",
      times, paid, lost, wrong, noStart, fuel);
  return !paid || lost + wrong + noStart > 0;
}
