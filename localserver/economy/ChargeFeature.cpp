#include "base/Format.h"
#include "localserver/economy/Charges.h"
#include "localserver/economy/Offers.h"
#include "localserver/http/Json.h"
#include "localserver/lobby/Accounts.h"
#include "localserver/lobby/ServerData.h"
#include "rules/lobby/Errors.h"

using namespace localserver;
using namespace PROTO_CHARGE;

namespace {

void MakeOrder(Player& player, const TCM_CREATE_ORDER& request) {
  constexpr std::size_t kLongestActivity = 100;  // bytes
  constexpr int kMostOpen = 10;
  if (request.Activity.size() > kLongestActivity) throw Refused(eRoom_TooMuch);
  const Sale sale = player.lobby.Part<Charges>().CheckOrder(player, request.ItemID, request.Activity);
  if (request.price && request.price != sale.item.Price) throw Refused(eCharge_Changed);
  const std::string ticket = Accounts::RandomText();
  player.db.Run(
      "INSERT INTO charge_order (role, item, activity, time, ticket, price, offered) VALUES (?, ?, ?, ?, ?, ?, ?)",
      player.role, request.ItemID, request.Activity, Clock::UnixTime(), ticket, sale.item.Price, sale.offered);
  const std::string order = std::to_string(player.db.LastId());
  // The number of unpaid orders is limited: the oldest ones are deleted.
  player.db.Run(
      "DELETE FROM charge_order WHERE role = ?1 AND paid = 0 AND id NOT IN "
      "(SELECT id FROM charge_order WHERE role = ?1 AND paid = 0 ORDER BY id DESC LIMIT ?2)",
      player.role, kMostOpen);
  player.Send(TSM_CHARGE_ORDER{.OrderID = order, .UrlParams = "/pay/" + order + "/" + ticket});
}

// The sale of an unpaid order. Refused if the player would no longer get what they were offered, or at another price.
Sale OpenOrder(const Player& player, const std::string& order) {
  const auto open = player.db.Rows<std::string, std::string, std::uint32_t, std::string>(
      "SELECT item, activity, price, offered FROM charge_order WHERE id = ? AND role = ? AND paid = 0", order,
      player.role);
  if (open.empty()) throw Refused(eRoom_NotForSale, "There is no such order");
  const auto& [item, activity, price, offered] = open[0];
  Sale sale = player.lobby.Part<Charges>().CheckOrder(player, item, activity);
  const bool isOld = offered.empty();  // orders used to store only the price
  if (sale.item.Price != price || (!isOld && sale.offered != offered))
    throw Refused(eCharge_Changed,
                  "This offer has changed: order it again in the game. 这个优惠已经变动，请在游戏中重新下单。");
  return sale;
}

Sale PayOrder(Player player, const std::string& order) {
  player.lobby.EndDays(player);  // the VIP level that they buy must not change yesterday's rewards
  Sale sale = OpenOrder(player, order);
  player.answersWait = true;
  player.db.Run("UPDATE charge_order SET paid = 1 WHERE id = ?", order);
  player.lobby.Part<Charges>().Complete(player, sale, order);
  return sale;
}

// ---- the web page of an order, for browsers and phones

HttpAnswer Page(std::string_view words, std::string_view button = {}) {
  constexpr std::string_view kPage =
      "<!doctype html><meta charset=utf-8><meta name=viewport content='width=device-width'><title>Tarskwar</title>"
      "<style>body{{font:20px sans-serif;background:#20262b;color:#dde4e8;text-align:center;padding:12vh 1em}}"
      "button{{font:inherit;padding:.7em 2em;border:0;border-radius:.3em;background:#d58a2e;color:#fff}}</style>"
      "<h1>Tarskwar</h1><p>{0}</p>{1}";
  return {.body = Format(kPage, words, button), .type = "text/html;charset=utf-8"};
}

// The texts of the goods are part of the game; for the web page charge.tsv has a column.
std::string NameOf(const Player& player, const TChargeItem& item) {
  for (const DataRow& row : ServerRows(player.lobby, "charge.tsv"))
    if (row.Text("ItemID") == std::string(item.ItemID)) return row.Text("Page");
  return item.ItemID;
}

// "/pay/7/ticket": GET shows the order, POST pays it.
HttpAnswer PayPage(Lobby& lobby, const HttpRequest& request) {
  const std::string_view path = std::string_view(request.path).substr(5);
  const std::string order(path.substr(0, path.find('/'))), ticket(path.substr(std::min(order.size() + 1, path.size())));
  const auto found =
      lobby.db.Rows<RoleId, bool>("SELECT role, paid FROM charge_order WHERE id = ? AND ticket = ?", order, ticket);
  if (found.empty()) return Page("There is no such order.<br>没有这个订单。");
  const auto [role, paid] = found[0];
  if (paid) return Page("This has been paid. Have fun!<br>已支付，祝您游戏愉快！");
  const Player player = lobby.Of(role);
  TChargeItem item;
  try {
    item = OpenOrder(player, order).item;
  } catch (const Refused& refused) {
    return Page(refused.text.empty() ? "This can't be bought now.<br>现在无法购买。" : refused.text);
  }
  if (request.method == "POST") {
    PayOrder(player, order);
    return Page("Thank you! It is in the game already.<br>谢谢！物品已到账。");
  }
  return Page(Format("{0}<br>{1:0.00} {2}", NameOf(player, item), item.Price / 100.0, item.PriceType),
              "<form method=post><button>Pay with play money · 用游戏币支付</button></form>");
}

// Prices of the platform's store in the player's own currency: charge.tsv has a column for each currency, in
// hundredths.
HttpAnswer LocalPrices(const Lobby& lobby, const Json& asked) {
  const std::string currency = TextOf(asked, "currency");
  Json prices = Json::object();
  if (currency != "CNY" || !asked.contains("items") || !asked["items"].is_array()) return JsonAnswer(prices);
  for (const DataRow& row : ServerRows(lobby, "charge.tsv")) {
    const std::string id = row.Text("ItemID");
    const std::int64_t cents = row.Number(currency);
    if (cents > 0 && std::ranges::count(asked["items"], Json(id)))
      prices[id] = {{"channelGoodsId", id}, {"currency", currency}, {"amount", std::to_string(cents * 1'000'000)}};
  }
  return JsonAnswer(prices);
}

}  // namespace

// Purchases with play money: an order, the payment over the launcher's port, the goods (Charges.h).
void ChargeFeature(Lobby& lobby) {
  lobby.Tables("charge", {"CREATE TABLE charge_order (id INTEGER PRIMARY KEY AUTOINCREMENT, role INTEGER, item TEXT, "
                          "activity TEXT, time INTEGER, paid INTEGER DEFAULT 0)",
                          "ALTER TABLE charge_order ADD COLUMN ticket TEXT",
                          "CREATE INDEX charge_order_of_role ON charge_order (role, paid)",
                          "ALTER TABLE charge_order ADD COLUMN price INTEGER DEFAULT 0",
                          "ALTER TABLE charge_order ADD COLUMN offered TEXT NOT NULL DEFAULT ''"});
  Charges& charges = lobby.Part<Charges>();
  lobby.OnEnter([&charges](Player& player) {
    charges.AddMoney(player, 0);  // stores the first day, from which their months are counted
    charges.Send(player, player.lobby.Part<Offers>().Choose(player));
  });
  lobby.OnNewDay([&charges](Player& player) { charges.Send(player); });
  // Logs what nobody sells, once all sellers are registered.
  lobby.schedule.After(0, [&charges] { charges.Sold(); });
  for (const char* file : {"charge.tsv", "play_money.tsv"})
    OnServerFileChange(lobby, file, [&lobby, &charges] {
      charges.Sold();
      lobby.ForAll([&charges](const Player& player) { charges.Send(player); });
    });
  lobby.On(MakeOrder);
  lobby.On([](Player& player, const TCM_CANCEL_ORDER& request) {
    player.db.Run("DELETE FROM charge_order WHERE id = ? AND role = ? AND paid = 0", request.OrderID, player.role);
  });
  // {"uid", "token", "order"}: pays an open order of this account.
  lobby.OnHttp("/platform/pay", [&lobby](const HttpRequest& request) {
    const Json json = lobby.Part<Accounts>().Opened(ReadJson(request.body), request.path);
    const std::string order = TextOf(json, "order");
    const RoleId role = lobby.Part<Accounts>().Check(TextOf(json, "uid"), TextOf(json, "token"), request.network);
    const TChargeItem item = PayOrder(lobby.Of(role), order).item;
    return JsonAnswer({{"order", order}, {"amount", item.Price / 100.0}, {"priceType", item.PriceType}});
  });
  lobby.OnHttp("/platform/prices", [&lobby](const HttpRequest& request) {
    return LocalPrices(lobby, lobby.Part<Accounts>().Opened(ReadJson(request.body), request.path));
  });
  // Game halls let players pay outside of the game, on a web page whose address belongs to the order. Anyone who has
  // that address can pay with the page's button.
  lobby.OnHttp("/pay/", [&lobby](const HttpRequest& request) { return PayPage(lobby, request); });
  // Replaces a hall's own payment service, where there is none: {"statusCode": 1, "data": page}.
  lobby.OnHttp("/api/360/doPay", [](const HttpRequest& request) {
    const std::string_view name = "payNotifyUrl=", query = request.query;
    const std::size_t start = query.find(name);
    if (start == query.npos) return JsonAnswer({{"statusCode", 2}});
    const std::string_view page = query.substr(start + name.size());
    return JsonAnswer({{"statusCode", 1}, {"data", page.substr(0, page.find('&'))}});
  });
  lobby.Cheat("wallet", [&charges](Player& player, const Lobby::Words& words) {
    charges.AddMoney(player, words.Number<std::int64_t>(0, 30) * 100);
    charges.Send(player);
    const auto money = charges.MoneyOf(player);
    return money ? Format("{0:0.00} to spend", money->Left / 100.0) : std::string("there is no limit");
  });
}
