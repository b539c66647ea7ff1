#pragma once

#include "localserver/lobby/Lobby.h"
#include "localserver/lobby/Refused.h"
#include "protocol/PROTO_SHOP.h"
#include "rules/economy/GoodsPrice.h"

#include <cstdint>
#include <functional>
#include <set>
#include <vector>

namespace localserver {

enum ShopError : std::uint32_t {
  eShop_SoldOut = 4422,
  eShop_Locked = 4423,  // a condition isn't met
};

// All shops. Each feature adds its own, and players request them by type:
//
//   lobby.Part<Shops>().Add({.id = 1001, .type = eShop_Common1, .send = [](const Player& player) { … }});
class Shops {
public:
  struct Shop {
    std::uint32_t id = 0;  // StdShopRank; its first digit is its kind (rules/economy/ShopKinds.h)
    PROTO_SHOP::ESHOP_TYPE type{};
    std::function<void(const Player& player)> send{};  // sends the shop's goods; may refuse
    bool greets = true;                                // also sent after the login and at midnight, not only on request
  };

  void Add(Shop shop) { all_.push_back(std::move(shop)); }
  void Send(const Player& player, PROTO_SHOP::ESHOP_TYPE type) const;  // refuses if there is no such shop
  void Greet(const Player& player) const;

  // The function that unlocks the shop: that of its first tab (StdShopRank).
  static FunctionType FunctionOf(std::uint32_t shop);

  // Whether the player meets condition1 and condition2 of an article's or offer's row.
  template <class Row> static bool AreMet(const Player& player, const Row& row) {
    return MeetsAll(row, [&player](ShopCondition condition, std::int32_t parameter) {
      return IsMet(player, condition, parameter);
    });
  }

  // Whether the player meets the conditions of the whole shop.
  static bool IsOpen(const Player& player, std::uint32_t shop);
  static void NeedOpen(const Player& player, std::uint32_t shop);  // refuses if they don't

  // Whether the goods contain something that can only be owned once, and the player has it or would get several. Also
  // true for the loan of a vehicle that the player owns. Whoever sells, lends or offers anything asks this first, for
  // what players see as well as for what they request.
  static bool HasAlready(const Player& player, const Items& goods, std::int64_t count = 1);
  // Refuses if that is so, and people for whom the crew has no room.
  static void NeedNew(const Player& player, const Items& goods, std::int64_t count = 1);

  // What is offered to players may change when they get or lose something that can only be owned once, in any way.
  void OnOwned(std::function<void(Player& player)> send) { owned_.push_back(std::move(send)); }
  void Owned(const Player& player);  // soon calls these functions, once for all that changes now

private:
  static bool IsMet(const Player& player, ShopCondition condition, std::int32_t parameter);
  std::vector<Shop> all_;
  std::vector<std::function<void(Player& player)>> owned_;
  std::set<RoleId> news_;  // players for whom `owned_` will be called
};

}  // namespace localserver
