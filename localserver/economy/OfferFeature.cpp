// Limited offers: one group a week (5001), bags of the day, of the week and of the month's first days (5002), and a
// vehicle every second week (5003). The calendar of events defines when, their rows what (rules/economy/OfferRules.h).
#include "rules/economy/OfferRules.h"

#include "base/Format.h"
#include "localserver/activities/Activities.h"
#include "localserver/activities/TaskCounts.h"
#include "localserver/economy/Charges.h"
#include "localserver/economy/Shops.h"
#include "localserver/economy/Vip.h"
#include "localserver/garage/Garage.h"
#include "localserver/lobby/Midnight.h"
#include "localserver/match/Scores.h"
#include "localserver/social/Mails.h"
#include "rules/economy/ItemSums.h"
#include "rules/lobby/Errors.h"

#include <algorithm>
#include <map>
#include <utility>

using namespace localserver;
using namespace PROTO_SHOP;
using Group = StdShopRecommendGroup;
using Bag = StdShopRecommendItem;

namespace {

constexpr const char *kWeekOffer = "weekoffer", *kFortnight = "fortnight", *kPayday = "payday";  // events
enum BagTab { kDayTab = 2001, kWeekTab = 2002, kPaydayTab = 2003 };                              // StdShopSort

// A group with the time in which one player can buy from it. OnSaleIn builds it afresh for each
// message and purchase; it is never stored.
struct OnSale {
  const Group* group = nullptr;
  std::int64_t from = 0, until = 0;  // Unix time
  // Period::Day or Period::Week for bags that return by themselves, otherwise the start time of
  // the event's run. A new run thus begins with empty counters.
  Period period = 0;                 // purchases in the same period count together
};

std::vector<const Bag*> BagsIn(const Group& group) {
  std::vector<const Bag*> bags;
  for (const Bag& row : GetMetaDataMap<Bag>())
    if (row.CommodityId == group.CommodityId) bags.push_back(&row);
  // Ladders rely on this order: NeedOnSale takes the ids as the order of the steps.
  std::ranges::sort(bags, {}, &Bag::id);
  return bags;
}

// ---- what players have bought and claimed

Counter Bought(const Player& player, const Bag& bag, Period period) {
  return player.Tally(Format("offer.{0}", bag.id), period);
}
std::int64_t BoughtIn(const Player& player, const Group& group, Period period) {
  std::int64_t all = 0;
  for (const Bag* bag : BagsIn(group)) all += Bought(player, *bag, period);
  return all;
}
Counter Claimed(const Player& player, const Group& group, Period period) {  // one bit for each reward
  return player.Tally(Format("offer.rewards.{0}", group.CommodityId), period);
}
bool IsSoldOut(const Player& player, const Bag& bag, Period period) {
  // A sumCount of 0 means no limit, so such a bag is never sold out. As a step of a ladder it
  // would keep the later steps locked.
  return bag.sumCount > 0 && Bought(player, bag, period) >= bag.sumCount;
}

// ---- what is on sale

std::vector<const Group*> GroupsOf(std::uint32_t shop) {
  std::vector<const Group*> groups;
  for (const Group& group : GetMetaDataMap<Group>())
    if (group.Switch == 1 && std::uint32_t(group.shopID) == shop) groups.push_back(&group);
  // The id decides between groups with the same Sort, so the order stays the same from call to
  // call.
  std::ranges::sort(groups, {}, [](const Group* group) { return std::pair(group->Sort, group->CommodityId); });
  return groups;
}

// Each run begins with another vehicle. Players who own it see the next one, unless they bought it in this run.
const Group* VehicleFor(const Player& player, const Run& run) {
  auto groups = GroupsOf(OfferRules::kVehicleShop);
  const auto first = std::ranges::find(groups, run.param, &Group::CommodityId);
  // With vehicles A, B, C, D and a run that names C, the order becomes C, D, A, B. A player who
  // owns C is offered D. If the run names none of them, the order stays as it is.
  if (first != groups.end()) std::ranges::rotate(groups, first);
  const auto group = std::ranges::find_if(groups, [&](const Group* one) {
    return !Garage::Find(player, std::uint32_t(one->ShowVehicle)) || BoughtIn(player, *one, run.begin) > 0;
  });
  // Null if the player owns every vehicle and bought none of them in this run; the shop is then
  // empty.
  return group == groups.end() ? nullptr : *group;
}

// The one place that decides what a player can buy. The messages, the purchases and the claims all
// go through it, so a closed shop or an ended event stops them together.
std::vector<OnSale> OnSaleIn(const Player& player, std::uint32_t shop) {
  if (!GetMetaData<StdShopRecommend>(shop) || !Shops::IsOpen(player, shop)) return {};
  const auto during = [&player](const char* event) {
    const auto run = player.lobby.Part<Activities>().Now(player, event);
    return run && run->IsOn() ? run : std::nullopt;
  };
  std::vector<OnSale> sale;
  // Accepts null, for a run whose group doesn't exist or a player without a vehicle to buy. The
  // start of the run also serves as the period of the purchases.
  const auto sell = [&sale](const Group* group, const Run& run) {
    if (group && group->Switch == 1) sale.push_back({group, run.begin, run.end, run.begin});
  };
  if (shop == OfferRules::kWeekShop) {
    if (const auto run = during(kWeekOffer)) sell(GetMetaData<Group>(run->param), *run);
  } else if (shop == OfferRules::kVehicleShop) {
    if (const auto run = during(kFortnight)) sell(VehicleFor(player, *run), *run);
  } else if (shop == OfferRules::kBagShop) {
    const std::int64_t week = player.lobby.Week();
    const auto payday = during(kPayday);
    // Bags of the day and the week need no event: their times come from the calendar, and their
    // counters start again with the period. Only the payday tab waits for its run.
    for (const Group* group : GroupsOf(shop)) {
      if (group->ShopSortLabelNumber == kDayTab)
        sale.push_back({group, Midnight(0), Midnight(1), Period::Day});
      else if (group->ShopSortLabelNumber == kWeekTab)
        sale.push_back({group, Scores::WeekBegins(week), Scores::WeekBegins(week + 1), Period::Week});
      else if (group->ShopSortLabelNumber == kPaydayTab && payday)
        sell(group, *payday);
    }
  }
  return sale;
}

TShopRecommendInfo Describe(const Player& player, const OnSale& sale) {
  TShopRecommendInfo message{.shop_group = std::uint32_t(sale.group->CommodityId),
                             .buy_count = std::uint32_t(BoughtIn(player, *sale.group, sale.period)),
                             .shop_reward = std::uint32_t(Claimed(player, *sale.group, sale.period)),
                             .open_time = std::uint32_t(sale.from),
                             .off_time = std::uint32_t(sale.until)};
  for (const Bag* bag : BagsIn(*sale.group))
    message.items_list.push_back({.id = std::uint32_t(bag->id),
                                  .buy_count = std::uint32_t(Bought(player, *bag, sale.period)),
                                  .sum_count = std::uint32_t(bag->sumCount),
                                  .discount = std::uint32_t(bag->discount),
                                  .price = std::uint32_t(bag->Price),
                                  .currency_type = std::uint32_t(bag->currencyType)});
  return message;
}

// The vehicle that each player saw on sale last.
struct SeenVehicles {
  // Null if the shop was empty. Once the garage has changed, VehicleFor no longer tells which
  // vehicle was on the screen, so it is kept here.
  std::map<RoleId, const Group*> of;
};

template <class T> void SendOffers(const Player& player, std::uint32_t shop) {
  // `whole` marks the complete list of a shop; SendChange sends a single group without it.
  T message{.shop_id = shop, .whole = true};
  const std::vector<OnSale> all = OnSaleIn(player, shop);
  for (const OnSale& sale : all) message.shop_items_list.push_back(Describe(player, sale));
  player.Send(std::move(message));
  if (shop == OfferRules::kVehicleShop)
    player.lobby.Part<SeenVehicles>().of[player.role] = all.empty() ? nullptr : all[0].group;
}
void SendChange(const Player& player, const OnSale& sale) {
  player.Send(TSM_SHOP_RECOMMEND_UPDATE{.shop_id = std::uint32_t(sale.group->shopID),
                                        .shop_items_list = {Describe(player, sale)}});
}
// Other games keep offers until the next login: there, those that are over are sold out.
void SendOver(const Player& player, const Group& group, const Run& run) {
  TShopRecommendInfo over = Describe(player, {&group, run.begin, run.end, run.begin});
  // Both numbers become equal and at least 1: a limit of 3 shows 3 of 3, and an unlimited bag 1 of
  // 1 instead of 0 of 0, which would mean no limit. The stored counters don't change.
  for (TShopItemInfo& bag : over.items_list) bag.buy_count = bag.sum_count = std::max(bag.sum_count, 1u);
  player.Send(TSM_SHOP_RECOMMEND_UPDATE{.shop_id = std::uint32_t(group.shopID), .shop_items_list = {std::move(over)}});
}

// The player has got or lost a vehicle: maybe the one on sale.
void OfferVehicleAgain(const Player& player) {
  const Group* seen = player.lobby.Part<SeenVehicles>().of[player.role];
  // The old vehicle is reported as over before the shop is sent again, because SendOffers replaces
  // the entry in SeenVehicles.
  if (const auto run = player.lobby.Part<Activities>().Now(player, kFortnight); run && seen)
    if (seen != VehicleFor(player, *run)) SendOver(player, *seen, *run);
  player.lobby.Part<Shops>().Send(player, eShop_Recommend2);
}

// ---- purchases and rewards

// Refuses bags that aren't on sale for this player, are sold out, or follow a step that the player hasn't bought yet.
OnSale NeedOnSale(const Player& player, const Bag* bag) {
  const auto* group = bag ? GetMetaData<Group>(bag->CommodityId) : nullptr;
  if (!group) throw Refused(eRoom_NotForSale);
  const std::vector<OnSale> all = OnSaleIn(player, std::uint32_t(group->shopID));
  // Finding the group in the player's own list also refuses a vehicle that another player may buy
  // but this one isn't offered.
  const auto sale = std::ranges::find(all, group, &OnSale::group);
  if (sale == all.end()) throw Refused(eRoom_NotForSale);
  if (IsSoldOut(player, *bag, sale->period)) throw Refused(eShop_SoldOut);
  if (group->CommodityType == eShop_Recommend_Ladder)
    for (const Bag* step : BagsIn(*group)) {
      // The steps before the bag must be sold out, not just bought once: with a limit of 2 on the
      // first step, the second opens after two purchases. The bag itself ends the search.
      if (step == bag) break;
      if (!IsSoldOut(player, *step, sale->period)) throw Refused(eShop_Locked);
    }
  return *sale;
}

void GiveAll(Player& player, const OnSale& sale, const Items& items) {
  player.Give(items);
  SendChange(player, sale);
}

void Deliver(Player& player, const Bag& bag, const OnSale& sale) {
  // Counted before the goods are given. A new vehicle can call OfferVehicleAgain, and VehicleFor
  // keeps an owned vehicle on sale only if BoughtIn already sees this purchase. The change sent by
  // GiveAll needs the new count as well.
  ++Bought(player, bag, sale.period);
  Did(player, PROTO_TASKCOND::ETaskCondType_ActivityBuy, 1, std::uint32_t(sale.group->shopID));
  GiveAll(player, sale, OfferRules::ContentsOf(bag));
}

void BuyOffer(Player& player, const TCM_SHOP_RECOMMEND_BUY& request) {
  const Bag* bag = GetMetaData<Bag>(request.item_id);
  // Also refuses a null bag, so it has to come before the lines that read from `bag`.
  const OnSale sale = NeedOnSale(player, bag);
  const bool matches =
      std::cmp_equal(sale.group->shopID, request.shop_id) && std::cmp_equal(sale.group->CommodityId, request.group_id);
  if (!matches || bag->currencyType <= 0) throw Refused(eRoom_NotForSale);  // the others cost play money
  if (request.count != 1) throw Refused(eRoom_TooMuch);
  player.Pay({MoneyItem(std::uint32_t(bag->currencyType)), bag->Price});
  Deliver(player, *bag, sale);
}

void ClaimReward(Player& player, const TCM_SHOP_RECOMMEND_REWARD& request) {
  const std::vector<OnSale> all = OnSaleIn(player, request.shop_id);
  const auto sale = std::ranges::find_if(
      all, [&request](const OnSale& one) { return std::cmp_equal(one.group->CommodityId, request.group_id); });
  if (sale == all.end()) throw Refused(eRoom_NotForSale);
  const auto rewards = OfferRules::RewardsOf(*sale->group);
  // The client names a reward by its condition, the number of purchases that it needs.
  const auto reward = std::ranges::find_if(
      rewards, [&request](const auto* one) { return std::cmp_equal(one->condition, request.reward_id); });
  if (reward == rewards.end()) throw Refused(eRoom_NotForSale);
  Counter claimed = Claimed(player, *sale->group, sale->period);
  if (BoughtIn(player, *sale->group, sale->period) < (*reward)->condition || (claimed & OfferRules::BitOf(**reward)))
    throw Refused(eSign_NotNow);
  // Adding sets the bit because the check above has made sure that it is clear. Adding it twice
  // would carry into the bit of another reward.
  claimed += OfferRules::BitOf(**reward);
  GiveAll(player, *sale, OfferRules::ContentsOf(**reward));
}

// When an offer ends: mails the rewards that players have earned with their purchases and not claimed.
void MailRewards(const Player& player, const Run& run, const std::vector<const Group*>& groups) {
  Items due;
  for (const Group* group : groups) {
    // The run's start is the period under which OnSaleIn counted the purchases, so this still
    // finds them after the end.
    const std::int64_t bought = BoughtIn(player, *group, run.begin);
    if (!bought) continue;
    Counter claimed = Claimed(player, *group, run.begin);
    for (const auto* reward : OfferRules::RewardsOf(*group)) {
      if (bought < reward->condition || (claimed & OfferRules::BitOf(*reward))) continue;
      // Marked as claimed like in ClaimReward, so a second call for the same run finds nothing
      // due.
      claimed += OfferRules::BitOf(*reward);
      AddTo(due, OfferRules::ContentsOf(*reward));
    }
  }
  // The rewards of all groups go into one mail, and without any there is none.
  if (!due.empty()) player.lobby.Part<Mails>().Send(player.role, {.params = {"ID_ShopRecom_Mail"}, .items = due});
}

// The bag that is sold for play money under this tag.
const Bag* SoldAs(const Sale& sale) {
  for (const Bag& bag : GetMetaDataMap<Bag>())
    if (!bag.Recharge.empty() && bag.Recharge == std::string(sale.item.activity_tag)) return &bag;
  return nullptr;
}

}  // namespace

void OfferFeature(Lobby& lobby) {
  constexpr struct {
    std::uint32_t shop;
    ESHOP_TYPE type;
    void (*send)(const Player&, std::uint32_t shop);
  } kShops[] = {{OfferRules::kWeekShop, eShop_Recommend1, &SendOffers<TSM_SHOP_RECOMMEND1>},
                {OfferRules::kBagShop, eShop_Recommend1, &SendOffers<TSM_SHOP_RECOMMEND1>},
                {OfferRules::kVehicleShop, eShop_Recommend2, &SendOffers<TSM_SHOP_RECOMMEND2>}};
  Shops& shops = lobby.Part<Shops>();
  for (const auto& [shop, type, send] : kShops)
    shops.Add({.id = shop, .type = type, .send = [shop, send](const Player& player) { send(player, shop); }});
  shops.OnOwned(OfferVehicleAgain);

  const auto sendAll = [&shops](const Player& player) {
    // The shops of the week and of the bags share the first type, so two types cover all three
    // shops.
    for (const ESHOP_TYPE type : {eShop_Recommend1, eShop_Recommend2}) shops.Send(player, type);
  };
  lobby.Part<VipRises>().listeners.push_back(sendAll);  // a shop's condition can be a VIP level
  const auto sendToAll = [&lobby, sendAll](const Run&) { lobby.ForAll(sendAll); };
  // Connects an event with the groups it sells. All three events behave alike: the shops are sent
  // when a run begins, its offers are closed when it ends, and unclaimed rewards are mailed.
  // `groups` gets the run, because the offer of the week depends on it.
  const auto hold = [&lobby, sendAll, sendToAll](const char* event,
                                                 std::function<std::vector<const Group*>(const Run&)> groups) {
    const auto mail = [groups](const Player& player, const Run& run) {
      MailRewards(player, run, groups(run));
      // Empty, because MailRewards has sent the items itself.
      return Items();
    };
    const auto end = [&lobby, groups, sendAll](const Run& run) {
      lobby.ForAll([groups, sendAll, run](const Player& player) {
        // Of the vehicles, only the one offered to this player is closed. The others were never on
        // this player's screen in that state, while the groups of the other shops are the same for
        // everybody.
        for (const Group* group : groups(run))
          if (group->shopID != OfferRules::kVehicleShop || group == VehicleFor(player, run))
            SendOver(player, *group, run);
        sendAll(player);
      });
    };
    lobby.Part<Activities>().On(event, {.begun = sendToAll, .over = end, .unclaimed = mail, .claimsUntilEnd = true});
  };
  // All vehicles, since players can have bought different ones in the same run. MailRewards skips
  // those without purchases.
  hold(kFortnight, [](const Run&) { return GroupsOf(OfferRules::kVehicleShop); });
  hold(kPayday, [](const Run&) {
    auto groups = GroupsOf(OfferRules::kBagShop);
    // The bags of the day and the week are in the same shop, but don't end with this event.
    std::erase_if(groups, [](const Group* group) { return group->ShopSortLabelNumber != kPaydayTab; });
    return groups;
  });
  hold(kWeekOffer, [](const Run& run) {
    const auto* group = GetMetaData<Group>(run.param);
    return group ? std::vector{group} : std::vector<const Group*>();
  });

  lobby.On(BuyOffer);
  lobby.On(ClaimReward);
  lobby.Part<Charges>().AddSeller({.tag = "offer.*",
                                   .check =
                                       [](const Player& player, const Sale& sale) {
                                         const Bag* bag = SoldAs(sale);
                                         // Refuses the order before it is paid, for an unknown tag
                                         // too. After this line `bag` isn't null.
                                         NeedOnSale(player, bag);
                                         return Offered{OfferRules::ContentsOf(*bag)};
                                       },
                                   .give =
                                       [](Player& player, const Sale& sale) {
                                         const Bag* bag = SoldAs(sale);
                                         // Play money is charged outside this function, so nothing
                                         // is paid here. The offer is looked up again, and its
                                         // period is the one in which Deliver counts the purchase.
                                         Deliver(player, *bag, NeedOnSale(player, bag));
                                       }});
}
