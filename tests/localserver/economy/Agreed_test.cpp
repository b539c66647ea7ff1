// Players are asked whether they want to buy something, and answer after midnight, on Monday, in the next season, when
// the event is over, or after an operator has changed the price; an order's web page can even be paid days later. Then
// they must get what they were offered, at its price, or pay nothing.
#include "base/Files.h"
#include "base/Format.h"
#include "base/Number.h"
#include "base/Split.h"
#include "localserver/activities/Passes.h"
#include "localserver/activities/TaskCounts.h"
#include "localserver/economy/Charges.h"
#include "localserver/economy/Vip.h"
#include "localserver/lobby/Midnight.h"
#include "localserver/lobby/ServerColumns.h"
#include "localserver/lobby/ServerData.h"
#include "protocol/PROTO_CHARGE.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "rules/lobby/Errors.h"
#include "tables/rows_shop.h"
#include "tables/store.h"
#include "tests/rig/Items.h"
#include "tests/rig/LobbyClient.h"
#include "tests/rig/OddRequests.h"
#include "tests/rig/Purchase.h"
#include "tests/rig/Tables.h"
#include "tests/rig/TempFolder.h"

#include <algorithm>
#include <chrono>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <optional>
#include <set>

namespace agreed_test {

using namespace localserver;
using Flow = OddRequests::Flow;

// Sunday evening, the last of a month: the next midnight ends everything at once.
constexpr std::int64_t kLastEvening = 1780221600;  // the 31st of May 2026, in all time zones

struct Night {
  explicit Night(int round, const std::filesystem::path& data = "data/server", std::int64_t evening = kLastEvening)
      : clock(LocalHour(0, 19, evening)), world(std::make_shared<IoLoop>(), {.data = data}) {
    UseTables();
    Do([&](Player& player) {
      player.SetLevel(20);
      player.Give({{kGold, 900'000}, {kSilver, 90'000'000}});
      world.lobby.Part<Charges>().AddMoney(player, 100'000);
      for (const PassKind kind : {PassKind::Battle, PassKind::Career})
        world.lobby.Part<Passes>().Set(player, kind, {.level = 10});
    });
    HoldAll(round);
  }
  Player Her() { return world.lobby.Of(1); }
  void Do(const std::function<void(Player&)>& work) {
    Player player = Her();
    EXPECT_TRUE(world.lobby.Do("a test", [&] { work(player); }));
    ann.Settle();
  }
  // All events of the calendar, each with one of its params. They began `round` weeks ago, and end at midnight.
  void HoldAll(int round) {
    Do([&](Player& player) {
      const std::int64_t begin = Clock::UnixTime() - 60 - round * 7 * Clock::kDay, end = Midnight(1);
      for (const DataRow& row : ServerRows(world.lobby, "activities.tsv")) {
        const std::string when = row.Text("when");
        const bool own = when == "first" || when.starts_with("rank ") || when.starts_with("back ");
        auto params = row.Ids("param");
        if (when.starts_with("rank ")) params = ReadIds(when.substr(5));
        if (when == "never" || when == "always") continue;
        player.db.Run("DELETE FROM activity_run WHERE name = ?", row.Text("name"));
        player.db.Run(
            "INSERT INTO activity_run (name, role, begin, shown, end, show_end, param, ring) VALUES (?, ?, ?, ?, "
            "?, ?, ?, '')",
            row.Text("name"), own ? player.role : 0, begin, begin, end, end,
            params.empty() ? 0 : params[std::size_t(round) % params.size()]);
      }
    });
    Pass(60);
  }
  void Pass(double seconds) {
    clock.Advance(seconds);
    for (int i = 0; i < 60; ++i) world.loop->Turn(0);
    ann.Settle();
  }
  // Until so many seconds after it.
  void PassMidnight(double seconds) {
    Pass(double(Midnight(1) - Clock::UnixTime()) + seconds);
    if (world.lobby.Online(1)) return;
    ann.Login();  // the line was silent for too long
    ann.Enter();
    ann.Settle();
  }

  Clock::Stepped clock;
  World world;
  LobbyClient ann{world, "Ann"};
};

// All requests for rewards that the player may have.
std::vector<MessageObject> ClaimsOf(OddRequests& odd) {
  std::vector<MessageObject> claims;
  for (const auto& [claim, name] : OddRequests::LateClaims())
    std::ranges::move(odd.All(1, claim, 400), std::back_inserter(claims));
  return claims;
}
// Adds what a purchase brings besides, such as the rewards of a pass.
void Claim(OddRequests& odd, const std::vector<MessageObject>& claims, Flow& flow) {
  for (const MessageObject& one : claims)
    if (odd.Try(1, one).granted)
      for (const auto& [what, amount] : odd.FlowOf(1)) flow[what] += amount;
}

// So that only the purchase brings something from now on. Tasks can ask for claims, so they are finished, too. Vehicles
// and weapons don't stay: if a purchase brings one that the player has, they get something else.
std::vector<MessageObject> ClaimEarlierRewards(Night& night, OddRequests& odd) {
  Database& db = night.world.db;
  db.Execute(
      "CREATE TEMP TABLE had AS SELECT vehicle AS id FROM vehicle WHERE role = 1 UNION ALL SELECT id FROM equip WHERE "
      "role = 1");
  night.Do([](Player& player) { player.lobby.Part<TaskCounts>().Finish(player, ""); });
  std::vector<MessageObject> claims = ClaimsOf(odd);
  Flow earlier;
  for (int time = 0; time < 2; ++time) Claim(odd, claims, earlier);
  db.Execute(
      "DELETE FROM vehicle WHERE role = 1 AND vehicle NOT IN had; DELETE FROM equip WHERE role = 1 AND id NOT IN had; "
      "DROP TABLE had");
  return claims;
}

// What is worse than agreed: it costs more, or brings less.
std::string Loss(const Flow& agreed, const Flow& got) {
  std::string loss;
  for (const Flow* flow : {&agreed, &got})
    for (const auto& [what, amount] : *flow) {
      const auto in = [&what](const Flow& one) {
        const auto found = one.find(what);
        return found == one.end() ? 0 : found->second;
      };
      if (flow == &got && agreed.contains(what)) continue;
      if (in(got) < in(agreed)) loss += Format("{0}: {1} instead of {2}, ", what, in(got), in(agreed));
    }
  return loss;
}

// ---- gold, silver and items

struct Purchase {
  MessageObject request;
  Flow agreed;
  bool later;  // it brings nothing at once
};

// Everything that can be bought now, with what it takes and brings.
class Purchases {
public:
  Purchases(Night& night, OddRequests& odd) : night_(night), odd_(odd) {
    odd.Prepare(night.Her());
    night.HoldAll(0);
    claims_ = ClaimEarlierRewards(night, odd);
    using namespace PROTO_CMD_TYPE;
    for (const OddRequests::Command& command : odd.Commands()) {
      // These begin battles, or fill the log with complaints.
      if (command.first == CMD_TYPE_MATCH || command.first == CMD_TYPE_SOCIAL_TEAM || command.first == CMD_TYPE_REPORT)
        continue;
      int later = 0;
      for (MessageObject& request : odd.All(1, command, 100)) {
        std::optional<Flow> flow = Buy(request, false);
        if (!flow || std::ranges::none_of(*flow, IsLoss)) continue;
        const bool nothing = std::ranges::all_of(*flow, IsLoss);
        if (nothing && ++later > 2) continue;
        odd.NamePrice(request, *flow);
        if (nothing) flow = Buy(request, true);
        all.push_back({std::move(request), std::move(*flow), nothing});
      }
    }
    EXPECT_GT(all.size(), 500u);
  }

  // Buys it all again, and reports what is worse now. Returns what was refused.
  std::set<std::string> BuyAgain(const char* when) {
    std::set<std::string> refused;
    std::map<std::string, std::string> worse;
    for (const Purchase& one : all) {
      const std::string name = odd_.NameOf(one.request);
      const auto got = Buy(one.request, one.later);
      if (!got)
        refused.insert(name);
      else if (const std::string loss = Loss(one.agreed, *got); !loss.empty())
        worse.try_emplace(name, loss);
    }
    for (const auto& [request, loss] : worse) ADD_FAILURE() << request << " " << when << ": " << loss;
    return refused;
  }
  void Renew() { claims_ = ClaimEarlierRewards(night_, odd_); }

  std::vector<Purchase> all;

private:
  static bool IsLoss(const Flow::value_type& one) { return one.second < 0; }
  std::optional<Flow> Buy(const MessageObject& request, bool later) {
    Flow flow;
    const auto claim = [&](Flow& gains) {
      if (later) Claim(odd_, claims_, gains);
    };
    return odd_.Probe(1, request, flow, claim).granted ? std::optional(flow) : std::nullopt;
  }

  Night& night_;
  OddRequests& odd_;
  std::vector<MessageObject> claims_;
};

// Whatever takes something from the player, and arrives just after midnight: the game didn't know about it yet. If it
// does, it asks again (widgets/offers/PriceButton.cpp).
TEST(Agreed, RequestsThatPay) {
  Night night(0);
  OddRequests odd(night.world, 1);
  Purchases purchases(night, odd);
  night.PassMidnight(2);
  purchases.Renew();
  purchases.BuyAgain("after midnight");
}

// ---- what an operator changes

// The files of data/server that have prices, each with the numbers of these columns.
std::map<std::string, std::set<std::size_t>> FilesWithPrices() {
  std::map<std::string, std::set<std::size_t>> files;
  for (const std::string& file : DeclaredFiles()) {
    std::ifstream sheet("data/server/" + file);
    std::string heading;
    while (std::getline(sheet, heading) && heading.starts_with('#')) {
    }
    std::size_t number = 0;
    ForEachPart(heading, "\t", [&](std::string_view column) {
      if (column.starts_with("price") || column == "Price" || column == "takes") files[file].insert(number);
      ++number;
    });
  }
  return files;
}

// Doubles all prices of the file: "60", "3000|5000" or "2002|5000,1003|1".
void DoublePrices(const std::filesystem::path& file, const std::set<std::size_t>& columns) {
  std::string text;
  bool heading = true;
  std::ifstream sheet(file);
  for (std::string line; std::getline(sheet, line); text += line + "\n") {
    if (line.starts_with('#') || std::exchange(heading, heading && line.starts_with('#'))) continue;
    std::vector<std::string> cells;
    ForEachPart(line, "\t", [&](std::string_view cell) { cells.emplace_back(cell); });
    for (const std::size_t column : columns) {
      if (column >= cells.size()) continue;
      std::string doubled;
      const bool items = cells[column].find(',') != std::string::npos || (file.filename() == "activity_lines.tsv");
      ForEachPart(cells[column], ",", [&](std::string_view part) {
        std::size_t place = 0;
        if (!doubled.empty()) doubled += ",";
        ForEachPart(part, "|", [&](std::string_view number) {
          const auto value = ReadNumber<std::int64_t>(number);
          const bool isItem = items && place == 0;
          doubled += Format("{0}{1}", place++ ? "|" : "",
                            value ? std::to_string(*value * (isItem ? 1 : 2)) : std::string(number));
        });
      });
      cells[column] = doubled;
    }
    line.clear();
    for (const std::string& cell : cells) line += (&cell == &cells.front() ? "" : "\t") + cell;
  }
  const auto before = std::filesystem::last_write_time(file);
  GameUtil::SaveStringToFile(file, text);
  std::filesystem::last_write_time(file, before + std::chrono::seconds(1));
}

TEST(Agreed, PricesThatAnOperatorChanges) {
  const TempFolder folder("agreed");
  std::filesystem::copy("data/server", folder, std::filesystem::copy_options::recursive);
  constexpr std::int64_t kWeek = 7 * Clock::kDay;  // the medal board of the last one is for play money
  Night night(0, folder, kLastEvening - kWeek);
  // What a login tells the player, by command.
  const auto login = [&] {
    night.ann.Login();
    night.ann.Enter();
    night.ann.Settle();
    std::map<std::string, std::string> told;
    for (const MessageObject& one : night.ann.received)
      told[Format("{0}/{1}", one.CmdType, one.Cmd)] += OddRequests::Describe(one, proto::Sender::Server);
    return told;
  };
  const auto differing = [](const auto& before, const auto& now) {
    std::set<std::string> all;
    for (const auto& [command, text] : now)
      if (const auto known = before.find(command); known == before.end() || known->second != text) all.insert(command);
    return all;
  };
  for (const auto& [file, columns] : FilesWithPrices()) {
    SCOPED_TRACE(file);
    const auto first = login(), second = login();
    DoublePrices(folder / file, columns);
    const auto always = differing(first, second);
    std::set<std::string> news = differing(second, login());
    std::erase_if(news, [&](const std::string& command) { return always.contains(command); });
    EXPECT_FALSE(news.empty()) << "nobody sees these prices";
    // Now for somebody who stays.
    night.Pass(6);
    night.ann.Forget();
    DoublePrices(folder / file, columns);
    night.Pass(6);
    for (const std::string& command : news) {
      const std::size_t slash = command.find('/');
      EXPECT_TRUE(
          night.ann.Received(std::uint32_t(std::stoi(command)), std::uint32_t(std::stoi(command.substr(slash + 1)))))
          << command << " isn't sent again";
    }
  }

  OddRequests odd(night.world, 1);
  Purchases purchases(night, odd);
  const auto shown = night.world.lobby.Part<Charges>().ItemsFor(night.Her());
  for (const auto& [file, columns] : FilesWithPrices()) DoublePrices(folder / file, columns);
  for (const auto& item : shown) {
    if (!std::string(item.activity_tag).empty()) continue;  // the others also need an activity
    const PROTO_CHARGE::TCM_CREATE_ORDER order{.ItemID = item.ItemID, .price = item.Price};
    const auto outcome = night.world.lobby.Serve(1, NetProtocolManager::MessageOf(order));
    EXPECT_EQ(outcome.refusal, std::uint32_t(eCharge_Changed)) << std::string(item.ItemID);
  }
  EXPECT_GE(purchases.BuyAgain("after a change of its price").size(), 4u);
}

// ---- play money

struct Order {
  std::string item, activity;
  std::int64_t id = 0;
  Flow agreed;
};

bool CanBeOrdered(const Player& player, const std::string& item, const std::string& activity) {
  try {
    player.lobby.Part<Charges>().CheckOrder(player, item, activity);
    return true;
  } catch (const Refused&) {
    return false;
  }
}

// Money and memberships of halls: everything else belongs to a function that a rank unlocks.
bool IsForBeginners(const PROTO_CHARGE::TChargeItem& item) {
  const std::string tag = item.activity_tag;
  return tag.empty() || tag.starts_with("bluevip.");
}

// How the client names the goods of this item in its order; nothing if they can't be bought now.
std::optional<std::string> ActivityFor(Player& player, const PROTO_CHARGE::TChargeItem& item) {
  const Charges& charges = player.lobby.Part<Charges>();
  const auto isValid = [&](const std::string& activity) { return CanBeOrdered(player, item.ItemID, activity); };
  if (isValid("")) return "";
  constexpr std::int64_t kMostIds = 450;
  for (const Charges::Seller& seller : charges.Sellers())
    for (std::int64_t id = 0; id < kMostIds && !seller.word.empty(); ++id) {
      try {
        if (seller.costs ? seller.costs({.item = item, .ids = {id}}) != std::string(item.activity_tag)
                         : id > 10 || seller.tag != std::string(item.activity_tag))
          continue;
      } catch (const Refused&) {
        continue;  // there is no such row
      }
      if (const std::string activity = Format("{0}{1}", seller.word, id); isValid(activity)) return activity;
    }
  for (const StdSelectGift& gift : GetMetaDataMap<StdSelectGift>()) {  // the first of each group
    std::string chosen = Format("1|{0}", gift.ID);
    std::set<std::int32_t> groups;
    for (const StdSelectGiftAward& award : GetMetaDataMap<StdSelectGiftAward>())
      if (award.StdSelectGiftId == gift.ID && groups.insert(award.Group).second) chosen += Format("|{0}", award.ID);
    if (isValid(chosen)) return chosen;
  }
  return std::nullopt;
}

// Pays an order, claims everything that this brings, and undoes it. Empty if it was refused.
std::optional<Flow> Pay(Night& night, OddRequests& odd, const std::vector<MessageObject>& claims, const Order& order,
                        bool page) {
  std::optional<Flow> flow;
  night.Do([&](Player& player) {
    Lobby& lobby = player.lobby;
    player.db.Execute("SAVEPOINT payment");
    player.db.Run("DELETE FROM temp.flow");
    player.db.Run("UPDATE charge_order SET paid = 0 WHERE id = ?", order.id);
    lobby.Random.seed(1);
    HttpRequest request{};
    request.host = "127.0.0.1";
    if (page) {
      const auto ticket = player.db.First<std::string>("SELECT ticket FROM charge_order WHERE id = ?", order.id);
      request.path = Format("/pay/{0}/{1}", order.id, *ticket);
      request.method = "POST";
    } else {
      request.path = "/platform/pay";
      request.body = Json{{"uid", "Ann"}, {"token", "secret of Ann"}, {"order", std::to_string(order.id)}}.dump();
    }
    lobby.Answer(request);
    if (player.db.First<int>("SELECT paid FROM charge_order WHERE id = ?", order.id) == 1) {
      flow = odd.FlowOf(1);
      Claim(odd, claims, *flow);
    }
    player.db.Execute("ROLLBACK TO payment; RELEASE payment");
  });
  return flow;
}

TEST(Agreed, Orders) {
  std::set<std::string> open, refused, paid;
  constexpr int kRounds = 8;  // the longest list of params in the calendar
  for (int round = 0; round < kRounds && (round == 0 || !open.empty()); ++round) {
    Night night(round);
    OddRequests odd(night.world, 1);
    night.Do([&](Player& player) {
      if (round % 2) GainVip(player, 4000);
      // Then only an event brings the bonus of a first purchase again.
      for (const auto& item : player.lobby.Part<Charges>().ItemsFor(player))
        player.Tally("charge." + item.ItemID, Period::Ever) = 1;
    });
    std::vector<Order> orders;
    for (const auto& item : night.world.lobby.Part<Charges>().ItemsFor(night.Her())) {
      if (round == 0) open.insert(item.ItemID);
      if (!open.contains(item.ItemID)) continue;
      Player player = night.Her();
      const auto activity = ActivityFor(player, item);
      if (!activity) continue;
      open.erase(item.ItemID);
      const auto ordered = night.world.lobby.Serve(1, NetProtocolManager::MessageOf(PROTO_CHARGE::TCM_CREATE_ORDER{
                                                          .ItemID = item.ItemID, .Activity = *activity}));
      EXPECT_TRUE(ordered.granted) << std::string(item.ItemID);
      night.world.db.Run("UPDATE role SET level = 1");
      EXPECT_EQ(CanBeOrdered(player, item.ItemID, *activity), IsForBeginners(item)) << std::string(item.ItemID);
      night.world.db.Run("UPDATE role SET level = 20");
      orders.push_back({item.ItemID, *activity, night.world.db.LastId(), {}});
      // The oldest of many unpaid orders would be deleted.
      night.world.db.Run("UPDATE charge_order SET paid = 2 WHERE id = ?", orders.back().id);
    }
    std::vector<MessageObject> claims = ClaimEarlierRewards(night, odd);
    for (Order& order : orders) {
      const auto flow = Pay(night, odd, claims, order, false);
      ASSERT_TRUE(flow) << order.item;
      order.agreed = *flow;
    }
    night.PassMidnight(3600);
    claims = ClaimEarlierRewards(night, odd);
    for (const Order& order : orders)
      for (const bool page : {false, true}) {
        const auto flow = Pay(night, odd, claims, order, page);
        (flow ? paid : refused).insert(order.item);
        if (flow) {
          EXPECT_EQ(Loss(order.agreed, *flow), "") << order.item << " " << order.activity;
        }
      }
  }
  for (const std::string& item : open)
    ADD_FAILURE() << item << " was never offered: this test doesn't know how it is ordered";
  EXPECT_TRUE(paid.contains("black30")) << "nothing has changed";
  EXPECT_TRUE(refused.contains("gold30")) << "the bonus has ended";
  EXPECT_TRUE(refused.contains("pass")) << "it would be the next season's";
}

}  // namespace agreed_test
