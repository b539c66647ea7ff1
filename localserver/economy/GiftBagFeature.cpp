// Bags of goods that are offered for some days, during an event (data/server/gift_bags.tsv). StdFlashgift defines their
// look and where they are shown.
#include "base/Clock.h"
#include "base/Format.h"
#include "base/Number.h"
#include "localserver/activities/Activities.h"
#include "localserver/activities/TaskCounts.h"
#include "localserver/economy/Cards.h"
#include "localserver/economy/Charges.h"
#include "localserver/economy/GiftBags.h"
#include "localserver/economy/Offers.h"
#include "localserver/economy/Shops.h"
#include "localserver/garage/Loans.h"
#include "localserver/lobby/ServerData.h"
#include "protocol/PROTO_FLASHSALEGIFT.h"
#include "rules/economy/GoodsPrice.h"
#include "rules/lobby/Errors.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"

#include <algorithm>

using namespace localserver;
using namespace PROTO_FLASHSALEGIFT;

namespace {

constexpr std::string_view kEvents[] = {"weekendbag", "rankbag"};
constexpr std::uint32_t kForNewcomers = 5;  // TGiftInfo::OpenGiftType

// One row of gift_bags.tsv. A bag with a tag is sold by order, and its price and discount then
// play no part in the payment.
struct Bag {
  std::uint32_t id = 0;
  std::string event, tag;  // `tag`: in charge.tsv, if it costs play money
  std::int64_t rank = 0;   // in runs of a single player: the rank for which it is offered
  ItemCount price{0, 0};   // before the discount
  std::int64_t discount = 0;
  Items items;  // the best first
  const StdFlashgift* Look() const { return GetMetaData<StdFlashgift>(id); }
  bool ForMoney() const { return !tag.empty(); }
};

// The run belongs to the offer because purchases are counted per run, and the time left is that of
// the run.
struct OnOffer {
  Bag bag;
  Run run;
};

std::vector<Bag> AllBags(const Lobby& lobby) {
  std::vector<Bag> bags;
  for (const DataRow& row : ServerRows(lobby, "gift_bags.tsv")) {
    Bag bag{.id = std::uint32_t(row.Number("id")),
            .event = row.Text("event"),
            .tag = row.Text("tag"),
            .rank = row.Number("rank"),
            .price = {MoneyItem(std::uint32_t(row.Number("currency"))), row.Number("price")},
            .discount = row.Number("discount"),
            .items = row.ItemList("items")};
    bags.push_back(std::move(bag));
  }
  return bags;
}

Counter BoughtIn(const Player& player, const OnOffer& one) {
  // A new run has another start and so a new count: a bag bought in one run can be offered again
  // in the next.
  return player.Tally(Format("bag.{0}", one.bag.id), one.run.begin);
}

// Of the bags with the same place on the screen, a different one is offered each week.
std::vector<Bag> InRun(std::vector<Bag> all, const Run& run) {
  // A run with a role belongs to a single player, and its param is the rank whose bags are due.
  // These aren't rotated: all bags of that rank are offered.
  if (run.role) {
    std::erase_if(all, [&run](const Bag& bag) { return bag.rank != run.param; });
    return all;
  }
  constexpr std::int64_t kWeek = 7 * Clock::kDay;
  std::map<std::int32_t, std::vector<Bag>> places;
  for (Bag& bag : all) places[bag.Look()->ShowControl].push_back(std::move(bag));
  std::vector<Bag> bags;
  // The number of whole weeks up to the start of the run picks the bag: for week 2900 and three
  // bags, 2900 % 3 = 2 takes the third in the order of the file. It stays the same for the whole
  // run, as only the start counts.
  for (auto& [place, turns] : places) bags.push_back(turns[std::size_t(run.begin / kWeek) % turns.size()]);
  return bags;
}

// The one place that decides what a player can buy now. Messages and purchases both go through it,
// so a bag that disappears here can't be bought either.
std::vector<OnOffer> OfferedTo(const Player& player) {
  std::vector<OnOffer> offered;
  for (const std::string_view event : kEvents) {
    std::vector<Bag> bags = AllBags(player.lobby);
    std::erase_if(bags, [event](const Bag& bag) { return bag.event != event; });
    // Several runs of an event can be on at once. InRun gets its own copy of the bags, so each run
    // chooses from the full list.
    for (const Run& run : player.lobby.Part<Activities>().AllNow(player, event))
      if (run.IsOn())
        for (Bag& bag : InRun(bags, run)) offered.push_back({std::move(bag), run});
  }
  // Owners of a bag's vehicle would get silver instead.
  std::erase_if(offered, [&player](const OnOffer& one) {
    return BoughtIn(player, one) > 0 || Shops::HasAlready(player, one.bag.items);
  });
  return offered;
}

// Searches by id for requests and by tag for orders. As the list is built anew, a bag that ran out
// or was bought since it was shown is refused. The result is a copy, because the list ends with
// this function.
template <class T> OnOffer NeedOnOffer(const Player& player, T Bag::* member, const T& value) {
  const auto all = OfferedTo(player);
  const auto one = std::ranges::find_if(all, [&](const OnOffer& each) { return each.bag.*member == value; });
  if (one == all.end()) throw Refused(eRoom_NotForSale);
  return *one;
}

ItemCount PriceOfBag(const Bag& bag) { return {bag.price.id, BagPrice(bag.price.count, bag.discount)}; }

// ---- messages

TGiftInfo RecordOfBag(const OnOffer& one) {
  const Bag& bag = one.bag;
  std::vector<TItem> items = ListOf<TItem>(bag.items);
  // Carries the price before the discount, with the discount beside it, while BuyBag takes the
  // reduced price. Bags for play money send no currency, only their tag. The time left is at least
  // 1, even if the run ends at this moment.
  TGiftInfo info{.ID = bag.id,
                 .Des = bag.Look()->describe1,
                 .Theorder = std::uint32_t(bag.Look()->Theorder),
                 .CurrencyType = bag.ForMoney() ? 0 : CurrencyOf(GetMetaData<StdItem>(bag.price.id)),
                 .CurrencyCount = bag.ForMoney() ? 0 : std::uint32_t(bag.price.count),
                 .Discount = std::uint32_t(bag.discount),
                 .SurplusTime = std::uint32_t(std::max<std::int64_t>(1, one.run.end - Clock::UnixTime())),
                 .RMBID = bag.tag,
                 .BeginTime = std::uint64_t(one.run.begin),
                 .OpenGiftType = one.run.role ? kForNewcomers : 0};
  // Needs at least one item in the bag: the first becomes the main item and the rest follow, which
  // is why the order in the file matters.
  info.MainItem.Make() = items.front();
  info.OtherItem.assign(items.begin() + 1, items.end());
  return info;
}

// The bags that players online have been sent.
struct SentBags : std::map<RoleId, std::set<std::uint32_t>> {};

void SendBags(Player& player) {
  // Creates the player's entry if there is none, and is then filled with exactly the bags in the
  // message, for SendOtherBags to compare with later.
  auto& sent = player.lobby.Part<SentBags>()[player.role];
  sent.clear();
  TSM_GIFT_LIST list{.whole = true};
  for (const OnOffer& one : OfferedTo(player)) {
    sent.insert(one.bag.id);
    list.list.push_back(RecordOfBag(one));
  }
  player.Send(std::move(list));
}

// After a change. Other games keep a bag until they are told that it is gone. Then it counts as bought until the next
// login, so a bag that they don't have must not be named: it could be offered later.
void SendOtherBags(Player& player) {
  // A copy, since the erasing below must not touch the remembered set. If 1, 2 and 3 were sent and
  // 2, 3 and 4 are on offer now, only 1 is named as gone, and the new list brings 4.
  std::set<std::uint32_t> gone = player.lobby.Part<SentBags>()[player.role];
  for (const OnOffer& one : OfferedTo(player)) gone.erase(one.bag.id);
  for (const std::uint32_t bag : gone) player.Send(TSM_GIFT_DEL{.ID = bag});
  SendBags(player);
}

// New bags open their screen if the player can pay for one of them and no other offer has opened recently.
void ShowNewBags(Player& player) {
  TSM_GIFT_ADD news;
  for (const OnOffer& one : OfferedTo(player)) {
    const ItemCount price = PriceOfBag(one.bag);
    const bool payable = one.bag.ForMoney() ? player.lobby.Part<Charges>().CanPay(player, one.bag.tag)
                                            : player.Count(std::uint32_t(price.id)) >= price.count;
    const bool shownInHall = one.run.role || one.bag.Look()->ShowControl == 1;
    // Open stands last so that it is only asked for bags that could really be shown.
    if (payable && shownInHall && player.lobby.Part<Offers>().Open(player, Format("bag.{0}", one.bag.id)))
      news.list.push_back(RecordOfBag(one));
  }
  if (!news.list.empty()) player.Send(std::move(news));
}

void SendTrials(const Player& player) {
  TSM_TASK_REWARD message;
  for (const auto& [type, id] :
       player.db.Rows<std::uint32_t, std::string>("SELECT type, id FROM trial WHERE role = ?", player.role))
    message.reward_list.push_back({.ID = id, .reward_type = type});
  player.Send(std::move(message));
}

// ---- requests

void TakeBag(Player& player, const OnOffer& one) {
  Counter bought = BoughtIn(player, one);
  // Counted before the items are given, so any list of offers built from here on leaves the bag
  // out.
  ++bought;
  player.Give(one.bag.items);
  Did(player, PROTO_TASKCOND::ETaskCondType_ActivityBuy);
  // Forgotten here because the message below already names it as gone; SendOtherBags would
  // otherwise name it a second time.
  player.lobby.Part<SentBags>()[player.role].erase(one.bag.id);
  player.Send(TSM_GIFT_DEL{.ID = one.bag.id});
}

void BuyBag(Player& player, const TCM_GET& request) {
  // Looks the bag up among the current offers, so the id alone doesn't entitle a player to buy it.
  const OnOffer one = NeedOnOffer(player, &Bag::id, request.ID);
  if (one.bag.ForMoney()) throw Refused(eRoom_NotForSale);  // play money needs an order
  player.Pay(AsSeen({PriceOfBag(one.bag)}, request.price));
  TakeBag(player, one);
}

// Players may drive a vehicle for some days before they buy it, once.
void TryVehicle(Player& player, const TCM_TASK_REWARD& request) {
  constexpr std::uint32_t kThreeDays = 3 * Clock::kDay;
  Items items;
  std::string id = request.ID;
  if (request.reward_type == emTaskRewardType_Gift1) {
    // Text that isn't a number becomes 0 and is then looked up like any other id.
    const OnOffer one = NeedOnOffer(player, &Bag::id, ReadNumber<std::uint32_t>(request.ID).value_or(0));
    id = std::to_string(one.bag.id);  // "03" is bag 3, too, and may not be tried again
    if (one.bag.Look()->tryout > 0) items = one.bag.items;
  } else if (request.reward_type == emTaskRewardType_Gift2 && request.ID == Cards::kVehicle) {
    player.Need(FunctionType::LifeLongCard68);
    if (!HasCard(player, Cards::kVehicle)) items = FirstOfCard(player.lobby, Cards::kVehicle);
  }
  const auto* kept = items.empty() ? nullptr : GetMetaData<StdItem>(items[0].id);
  const bool isVehicle = TurnsInto(kept, PROTO_ITEMPACK::ItemType_Vehicle);
  // Only the first item, the best of the bag, can be tried, and only if it turns into a vehicle
  // that can be lent; 0 stands for none.
  const std::uint32_t vehicle = isVehicle ? Garage::LentFor(std::uint32_t(kept->item_to_param2)) : 0;
  if (!vehicle) throw Refused(eRoom_NotForSale);
  Shops::NeedNew(player, {items[0]});
  // The primary key makes a trial unique per player, type and id. A second try inserts no row and
  // is refused before anything is lent.
  if (!player.db.Run("INSERT OR IGNORE INTO trial VALUES (?, ?, ?)", player.role, request.reward_type, id))
    throw Refused(eSign_NotNow);
  Garage::Lend(player, vehicle, kThreeDays, 0);
  SendTrials(player);
}

}  // namespace

bool localserver::BagUnlocks(const Player& player, FunctionType function) {
  // Goes by what the player was sent, not by what is on offer at this moment. It searches with
  // find, so that asking about a player without an entry doesn't create one.
  const auto& sent = player.lobby.Part<SentBags>();
  const auto bags = sent.find(player.role);
  return bags != sent.end() && std::ranges::any_of(bags->second, [function](std::uint32_t bag) {
           const auto* look = GetMetaData<StdFlashgift>(bag);
           return look && look->Jump_In == std::int32_t(function);
         });
}

void GiftBagFeature(Lobby& lobby) {
  lobby.Tables("gift bags", {"CREATE TABLE trial (role INTEGER, type INTEGER, id TEXT, PRIMARY KEY (role, type, id))"});
  lobby.OnEnter([](Player& player) {
    SendBags(player);
    SendTrials(player);
  });
  lobby.OnEntered(ShowNewBags);
  // The entry is needed only while the player is online: SendBags fills it anew at the next login.
  lobby.OnLeave([](Player& player) { player.lobby.Part<SentBags>().erase(player.role); });
  lobby.OnNewDay(SendOtherBags);
  // A new vehicle can make a bag pointless, as OfferedTo drops bags whose items the player has
  // already.
  lobby.Part<Shops>().OnOwned(SendOtherBags);
  OnServerFileChange(lobby, "gift_bags.tsv", [&lobby] { lobby.ForAll(SendOtherBags); });
  lobby.On(BuyBag);
  lobby.On(TryVehicle);
  for (const std::string_view event : kEvents) {
    // A shared run reaches all players online, a personal one just its player. Someone who is
    // offline is skipped and gets the bags on entering.
    const auto forPlayersOf = [&lobby](const Run& run, void (*work)(Player&)) {
      if (!run.role) return lobby.ForAll(work);
      if (auto player = lobby.Online(run.role)) work(*player);
    };
    lobby.Part<Activities>().On(event, {.begun =
                                            [forPlayersOf](const Run& run) {
                                              // The full list goes first, then the news that opens
                                              // the screen.
                                              forPlayersOf(run, SendOtherBags);
                                              forPlayersOf(run, ShowNewBags);
                                            },
                                        .over = [forPlayersOf](const Run& run) { forPlayersOf(run, SendOtherBags); }});
  }
  lobby.Part<Charges>().AddSeller(
      {.tag = "bag.*",
       .check =
           [](const Player& player, const Sale& sale) {
             // The tag is turned into a std::string because the template deduces one type from
             // both the member and the value.
             return Offered{NeedOnOffer(player, &Bag::tag, std::string(sale.item.activity_tag)).bag.items};
           },
       .give =
           [](Player& player, const Sale& sale) {
             // Looked up again when the goods are given, as the sale carries only the tag and
             // TakeBag needs the run to count the purchase.
             TakeBag(player, NeedOnOffer(player, &Bag::tag, std::string(sale.item.activity_tag)));
           }});
}
