/*
 * Sells goods for play money. An order from the game becomes an unpaid row in `charge_order`, a
 * request to /platform/pay marks that row as paid, and Deliver hands out the goods and tells the
 * game. The row holds the item's id but no price, so the payment looks the item up again and uses
 * what the server's file says by then. A tally for each player and item decides whether the bonus
 * for a first purchase is still due.
 */
#include "base/Clock.h"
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
  // Overwrites whatever the file says about `First`, as it depends on the player.
  for (TChargeItem& item : items) item.First = player.Tally("charge." + item.ItemID, Period::Ever) == 0;
  return items;
}

std::optional<TChargeItem> Find(const Player& player, const std::string& id) {
  for (const TChargeItem& item : ItemsFor(player))
    if (item.ItemID == id) return item;
  return std::nullopt;
}

// `item` must have been looked up before the tally grows, since its `First` selects the bonus.
void Deliver(const Player& player, const TChargeItem& item, const std::string& order) {
  // The first bonus replaces the usual one. With Diamond 60, FirstDiamond 60 and RewardDiamond 6,
  // the first purchase gives 120 and later ones 66.
  const std::uint32_t reward = item.First ? item.FirstDiamond : item.RewardDiamond;
  const std::uint32_t black = item.BlackGold + (item.First ? item.FirstBlackGold : item.RewardBlackGold);
  // Has to come before the list is sent again below, which would otherwise still promise the first
  // bonus.
  player.Tally("charge." + item.ItemID, Period::Ever) += 1;
  player.Give({{MoneyItem(CurrencyType_Gold), item.Diamond + reward}, {MoneyItem(CurrencyType_BlackGold), black}},
              {.show = emItemShowType_None});  // TSM_CHARGE_OK tells him
  // Price is in hundredths: 600 is told as an amount of 6.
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

}  // namespace

// Purchases with play money: an order, the payment over the launcher's port, the goods.
void ChargeFeature(Lobby& lobby) {
  lobby.Tables("charge", {"CREATE TABLE charge_order (id INTEGER PRIMARY KEY AUTOINCREMENT, role INTEGER, item TEXT, "
                          "activity TEXT, time INTEGER, paid INTEGER DEFAULT 0)"});
  lobby.OnEnter([](Player& player) { player.Send(TSM_CHARGE_ITEM{.Items = ItemsFor(player)}); });
  lobby.On([](Player& player, const TCM_CREATE_ORDER& wish) {
    if (!Find(player, wish.ItemID)) throw Refused(eRoom_NotForSale);
    player.db.Run("INSERT INTO charge_order (role, item, activity, time) VALUES (?, ?, ?, ?)", player.role, wish.ItemID,
                  wish.Activity, Clock::UnixTime());
    player.Send(TSM_CHARGE_ORDER{.OrderID = std::to_string(player.db.LastId()), .UrlParams = ""});
  });
  lobby.On([](Player& player, const TCM_CANCEL_ORDER& wish) {
    // Only the player's own unpaid orders can be cancelled; one that is paid stays on record.
    player.db.Run("DELETE FROM charge_order WHERE id = ? AND role = ? AND paid = 0", wish.OrderID, player.role);
  });
  // {"uid", "token", "order"}: pays an open order of this account.
  lobby.OnHttp("/platform/pay", [&lobby](const HttpRequest& request) {
    const Json json = ReadJson(request.body);
    const std::string order = TextOf(json, "order");
    // Check never creates an account, and the id it returns is also the role's. As no network is
    // given, wrong secrets for a name all count together here.
    const Player player = lobby.Of(lobby.Part<Accounts>().Check(TextOf(json, "uid"), TextOf(json, "token")));
    // The order must belong to this player and be unpaid, so a repeated request finds nothing and
    // delivers nothing.
    const auto item = lobby.db.First<std::string>("SELECT item FROM charge_order WHERE id = ? AND role = ? AND paid = 0", order,
                                                  player.role);
    // An item that has been taken off the list since the order was made is refused, and the order
    // stays unpaid.
    const auto goods = item ? Find(player, *item) : std::nullopt;
    if (!goods) throw Refused(eRoom_NotForSale, "There is no such order");
    // Marked before the delivery, so that an order whose delivery fails halfway can't be paid and
    // delivered again.
    lobby.db.Run("UPDATE charge_order SET paid = 1 WHERE id = ?", order);
    Deliver(player, *goods, order);
    return JsonAnswer({{"order", order}, {"amount", double(goods->Price) / 100}, {"priceType", goods->PriceType}});
  });
}
