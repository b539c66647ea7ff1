#include "base/Clock.h"
#include "base/Format.h"
#include "localserver/http/Json.h"
#include "localserver/lobby/Accounts.h"
#include "localserver/lobby/Errors.h"
#include "localserver/lobby/Lobby.h"
#include "localserver/lobby/ServerData.h"
#include "protocol/PROTO_CHARGE.h"

using namespace localserver;
using namespace PROTO_CHARGE;
using namespace PROTO_ITEMPACK;

namespace {

// What is sold for play money: data/server/charge.tsv, with the members of the record as columns.
std::vector<TChargeItem> ItemsFor(const Player& player) {
  auto items = ServerRecords<TChargeItem>(player.lobby, "charge.tsv");
  for (TChargeItem& item : items) item.First = player.Tally("charge." + item.ItemID, Period::Ever) == 0;
  return items;
}

std::optional<TChargeItem> Find(const Player& player, const std::string& id) {
  for (const TChargeItem& item : ItemsFor(player))
    if (item.ItemID == id) return item;
  return std::nullopt;
}

void Deliver(const Player& player, const TChargeItem& item, const std::string& order) {
  player.db.Run("UPDATE charge_order SET paid = 1 WHERE id = ?", order);
  const std::uint32_t reward = item.First ? item.FirstDiamond : item.RewardDiamond;
  const std::uint32_t black = item.BlackGold + (item.First ? item.FirstBlackGold : item.RewardBlackGold);
  player.Tally("charge." + item.ItemID, Period::Ever) += 1;
  player.Give({{MoneyItem(CurrencyType_Gold), item.Diamond + reward}, {MoneyItem(CurrencyType_BlackGold), black}},
              {.show = emItemShowType_None});  // TSM_CHARGE_OK tells him
  player.Send(TSM_CHARGE_OK{.diamond = item.Diamond,
                            .rewardDiamond = reward,
                            .vipExp = 0,
                            .amount = float(item.Price) / 100,
                            .priceType = item.PriceType,
                            .rechargeID = item.ItemID,
                            .insideID = item.InsideID,
                            .orderID = order});
  player.Send(TSM_CHARGE_ITEM{.Items = ItemsFor(player)});  // the first purchase has had its bonus
}

// What an order that isn't paid yet is about.
TChargeItem OpenOrder(const Player& player, const std::string& order) {
  const auto item = player.db.First<std::string>("SELECT item FROM charge_order WHERE id = ? AND role = ? AND paid = 0",
                                                 order, player.role);
  const auto goods = item ? Find(player, *item) : std::nullopt;
  if (!goods) throw Refused(eRoom_NotForSale, "There is no such order");
  return *goods;
}

HttpAnswer Page(std::string_view words, std::string_view button) {
  constexpr std::string_view kPage =
      "<!doctype html><meta charset=utf-8><meta name=viewport content='width=device-width'><title>Tarskwar</title>"
      "<style>body{{font:20px sans-serif;background:#20262b;color:#dde4e8;text-align:center;padding:12vh 1em}}"
      "button{{font:inherit;padding:.7em 2em;border:0;border-radius:.3em;background:#d58a2e;color:#fff}}</style>"
      "<h1>Tarskwar</h1><p>{0}</p>{1}";
  return {.body = Format(kPage, words, button), .type = "text/html;charset=utf-8"};
}

// "/pay/7/ticket": GET shows it, POST pays.
HttpAnswer PayPage(Lobby& lobby, const HttpRequest& request) {
  const std::string_view path = std::string_view(request.path).substr(5);
  const std::string order(path.substr(0, path.find('/'))), ticket(path.substr(std::min(order.size() + 1, path.size())));
  const auto role = lobby.db.First<RoleId>("SELECT role FROM charge_order WHERE id = ? AND ticket = ?", order, ticket);
  if (!role) return Page("There is no such order.<br>没有这个订单。", "");
  const Player player = lobby.Of(*role);
  if (lobby.db.First<int>("SELECT paid FROM charge_order WHERE id = ?", order).value_or(0))
    return Page("This has been paid. Have fun!<br>已支付，祝您游戏愉快！", "");
  const TChargeItem goods = OpenOrder(player, order);
  if (request.method == "POST") {
    Deliver(player, goods, order);
    return Page("Thank you! It is in the game already.<br>谢谢！物品已到账。", "");
  }
  return Page(Format("{0}<br>{1:0.00} {2}", goods.ItemName, double(goods.Price) / 100, goods.PriceType),
              "<form method=post><button>Pay with play money · 用游戏币支付</button></form>");
}

}  // namespace

// Purchases with play money: an order, the payment over the launcher's port, the goods.
void ChargeFeature(Lobby& lobby) {
  lobby.Tables("charge", {"CREATE TABLE charge_order (id INTEGER PRIMARY KEY AUTOINCREMENT, role INTEGER, item TEXT, "
                          "activity TEXT, time INTEGER, paid INTEGER DEFAULT 0)",
                          "ALTER TABLE charge_order ADD COLUMN ticket TEXT",
                          "CREATE INDEX charge_order_of_role ON charge_order (role, paid)"});
  lobby.OnEnter([](Player& player) { player.Send(TSM_CHARGE_ITEM{.Items = ItemsFor(player)}); });
  lobby.On([](Player& player, const TCM_CREATE_ORDER& wish) {
    constexpr std::size_t kLongestActivity = 100;  // bytes
    constexpr int kMostOpen = 10;
    if (!Find(player, wish.ItemID)) throw Refused(eRoom_NotForSale);
    if (wish.Activity.size() > kLongestActivity) throw Refused(eRoom_TooMuch);
    const std::string ticket = Accounts::RandomText();
    player.db.Run("INSERT INTO charge_order (role, item, activity, time, ticket) VALUES (?, ?, ?, ?, ?)", player.role,
                  wish.ItemID, wish.Activity, Clock::UnixTime(), ticket);
    const std::string order = std::to_string(player.db.LastId());
    // Who orders ever more without paying loses the oldest ones.
    player.db.Run(
        "DELETE FROM charge_order WHERE role = ?1 AND paid = 0 AND id NOT IN "
        "(SELECT id FROM charge_order WHERE role = ?1 AND paid = 0 ORDER BY id DESC LIMIT ?2)",
        player.role, kMostOpen);
    player.Send(TSM_CHARGE_ORDER{.OrderID = order, .UrlParams = "/pay/" + order + "/" + ticket});
  });
  lobby.On([](Player& player, const TCM_CANCEL_ORDER& wish) {
    player.db.Run("DELETE FROM charge_order WHERE id = ? AND role = ? AND paid = 0", wish.OrderID, player.role);
  });
  // {"uid", "token", "order"}: pays an open order of this account.
  lobby.OnHttp("/platform/pay", [&lobby](const HttpRequest& request) {
    const Json json = ReadJson(request.body);
    const std::string order = TextOf(json, "order");
    const Player player = lobby.Of(lobby.Part<Accounts>().Check(TextOf(json, "uid"), TextOf(json, "token")));
    const TChargeItem goods = OpenOrder(player, order);
    Deliver(player, goods, order);
    return JsonAnswer({{"order", order}, {"amount", double(goods.Price) / 100}, {"priceType", goods.PriceType}});
  });
  // Game halls let the player pay outside of the game, and then tell the address of his order. Whoever has that may pay
  // it: it also is a page with a button, for browsers and phones.
  lobby.OnHttp("/pay/", [&lobby](const HttpRequest& request) { return PayPage(lobby, request); });
  // Where our server takes the place of a hall's own payment service: {"statusCode": 1, "data": page}.
  lobby.OnHttp("/api/360/doPay", [](const HttpRequest& request) {
    const std::string_view name = "payNotifyUrl=", query = request.query;
    const std::size_t start = query.find(name);
    if (start == query.npos) return JsonAnswer({{"statusCode", 2}});
    const std::string_view page = query.substr(start + name.size());
    return JsonAnswer({{"statusCode", 1}, {"data", page.substr(0, page.find('&'))}});
  });
}
