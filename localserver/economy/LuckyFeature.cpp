// The lucky draw, an event: players buy packs, which fill a bar, and get a draw for each full bar. StdLuckyBuy and
// StdLuckyBuyJackpot define the content of the packs, data/server/lucky.tsv their prices.
#include "base/Format.h"
#include "base/Number.h"
#include "localserver/activities/Activities.h"
#include "localserver/economy/Charges.h"
#include "localserver/economy/Draws.h"
#include "localserver/economy/Shops.h"
#include "localserver/economy/Winnings.h"
#include "localserver/lobby/ServerData.h"
#include "rules/economy/ItemSums.h"
#include "rules/lobby/Errors.h"
#include "tables/rows_lottery.h"
#include "tables/store.h"

#include <algorithm>

using namespace localserver;
using namespace PROTO_ACTIVITY;

namespace {

constexpr char kLuckyDraw[] = "lucky", kPack[] = "lucky.";  // lucky.3: a pack that is sold for play money

// Unclaimed makes one with only the row set; that is enough for the bar and the draws, which don't
// read currency or price.
struct Pack {
  const StdLuckyBuy* row = nullptr;
  std::uint32_t currency = 0, price = 0;  // currency 0: play money
};

// Pack 3 uses lucky.3.first for the first draw of a run and lucky.3 for the later ones.
std::string DrawOf(const StdLuckyBuy& pack, bool first) {
  return Format("{0}{1}{2}", kPack, pack.id, first ? ".first" : "");
}

// Both draws must exist, since TakePrize switches from one to the other within a run.
bool HasPrizes(Lobby& lobby, const StdLuckyBuy& pack) {
  Draws& draws = lobby.Part<Draws>();
  return draws.Has(DrawOf(pack, true)) && draws.Has(DrawOf(pack, false));
}

// Those without prizes in draws.tsv aren't sold: their bars would fill for nothing.
std::vector<Pack> Packs(Lobby& lobby) {
  std::vector<Pack> packs;
  for (const DataRow& line : ServerRows(lobby, "lucky.tsv")) {
    const Pack pack{GetMetaData<StdLuckyBuy>(line.Number("id")), std::uint32_t(line.Number("currency")),
                    std::uint32_t(line.Number("price"))};
    if (HasPrizes(lobby, *pack.row)) packs.push_back(pack);
  }
  return packs;
}

// ---- counters of a player

// What a bar holds is paid for: it stays for the next run.
Counter Luck(const Player& player, const Pack& pack) {
  return player.Tally(Format("lucky.luck.{0}", pack.row->id), Period::Ever);
}
// The start of the run is the period of this count, so a new run begins at 0 without any reset.
Counter Bought(const Player& player, const Pack& pack, std::int64_t run) {
  return player.Tally(Format("lucky.bought.{0}", pack.row->id), run);
}
Counter Drawn(const Player& player, const Pack& pack, std::int64_t run) {
  return player.Tally(Format("lucky.drawn.{0}", pack.row->id), run);
}
// At least 1, because a bar of size 0 would be full even when empty, and drawing would never lower
// it: the loop in Unclaimed would not end.
std::int64_t FullBar(const Pack& pack) { return std::max(1, int(pack.row->maxLuckyValue)); }
bool MayDraw(const Player& player, const Pack& pack) { return Luck(player, pack) >= FullBar(pack); }

// reward_count is 1 only if a draw was made and the bar is exactly empty. With a bar of 100 and a
// luck of 130, the draw leaves 30 and the next bar has already begun.
TLUCKY_BUY_INFO Describe(const Player& player, const Pack& pack, const Run& run) {
  const std::int64_t drawn = Drawn(player, pack, run.begin);
  TLUCKY_BUY_INFO message{.activity_id = player.lobby.Part<Activities>().IdOf(kLuckyDraw),
                          .buy_id = std::uint32_t(pack.row->id),
                          .price = pack.price,
                          .current_type = pack.currency,
                          .buy_count = std::uint32_t(Bought(player, pack, run.begin)),
                          .max_count = std::uint32_t(pack.row->buyCount),
                          .lucky_value = std::uint32_t(Luck(player, pack)),
                          .reward_count = drawn && !Luck(player, pack) ? 1u : 0u,  // 0: the next bar has begun
                          .first_reward = drawn ? 1u : 0u};
  // For play money the price field carries the InsideID of the charge item with this pack's tag.
  // If the player has no such item, the price of lucky.tsv stays.
  if (!pack.currency)
    for (const auto& item : player.lobby.Part<Charges>().ItemsFor(player))
      if (item.activity_tag == Format("{0}{1}", kPack, pack.row->id)) message.price = item.InsideID;
  return message;
}

// Activities may return a run that isn't on; here it counts as none.
std::optional<Run> RunNow(const Player& player) {
  const auto run = player.lobby.Part<Activities>().Now(player, kLuckyDraw);
  return run && run->IsOn() ? run : std::nullopt;
}

// Outside a run the list goes out empty.
void SendPacks(const Player& player) {
  TSM_ACTIVITY_LUCKY_BUY_LIST list;
  if (const auto run = RunNow(player))
    for (const Pack& pack : Packs(player.lobby)) list.lucky_buy_list.push_back(Describe(player, pack, *run));
  player.Send(std::move(list));
}

// ---- packs and draws

// Refuses packs that aren't on sale.
std::pair<Pack, Run> Need(const Player& player, std::int64_t id) {
  // Returns copies. The pointer in Pack leads to the table, not to the local list, so it stays
  // usable after this function.
  const auto run = RunNow(player);
  const std::vector<Pack> packs = Packs(player.lobby);
  const auto pack = std::ranges::find_if(packs, [id](const Pack& one) { return one.row->id == id; });
  if (!run || pack == packs.end()) throw Refused(eRoom_NotForSale);
  return {*pack, *run};
}
// The rows of type 1 are what each bought pack contains for certain.
Items ContentsOf(const Pack& pack) {
  Items contents;
  constexpr int kContents = 1;
  for (const StdLuckyBuyJackpot& one : GetMetaDataMap<StdLuckyBuyJackpot>())
    if (one.luckyBuyID == pack.row->id && one.type == kContents) contents.push_back({one.award, one.number});
  return contents;
}
void NeedSome(const Player& player, const Pack& pack, const Run& run, std::int64_t count) {
  // With buyCount 5 and 3 bought in this run, 2 more pass and 3 are refused. Zero and negative
  // counts are refused first, as they would otherwise pass the limit.
  if (count < 1 || Bought(player, pack, run.begin) + count > pack.row->buyCount) throw Refused(eShop_SoldOut);
  Shops::NeedNew(player, ContentsOf(pack), count);
}

// Both ways of buying end here once the pack is paid. The counters change before Describe, so the
// message shows the new bar and count.
void GivePacks(Player& player, const Pack& pack, const Run& run, std::int64_t count) {
  const GotItems got = player.Give(Times(ContentsOf(pack), count));
  Bought(player, pack, run.begin) += count;
  // The bar may go beyond full: three packs with a luckyValue of 50 add 150, which is one draw and
  // 50 left over for a bar of 100.
  Luck(player, pack) += pack.row->luckyValue * count;
  TSM_ACTIVITY_LUCKY_BUY message{.item_list = ListOf<TITEM_INFO>(got)};
  message.lucky_buy_info.Make() = Describe(player, pack, run);
  player.Send(std::move(message));
}

void BuyPacks(Player& player, const TCM_ACTIVITY_LUCKY_BUY& request) {
  const auto [pack, run] = Need(player, request.buy_id);
  NeedSome(player, pack, run, request.buy_count);
  // Packs for play money are sold by the seller in LuckyFeature, which in turn refuses those with
  // a currency.
  if (!pack.currency) throw Refused(eRoom_NotForSale);
  player.Pay(AsSeen({{MoneyItem(pack.currency), std::int64_t(pack.price) * request.buy_count}}, request.price));
  GivePacks(player, pack, run, request.buy_count);
}

// The reward for a full bar. The first draw of a run is a better one.
Items TakePrize(const Player& player, const Pack& pack, std::int64_t run) {
  // The draw's name depends on the count before it goes up; raising it first would skip the better
  // draw.
  Counter drawn = Drawn(player, pack, run);
  const Items prize = ItemsOf(player.lobby.Part<Draws>().Take(player, DrawOf(*pack.row, drawn == 0), 1, run));
  // Takes off one bar instead of emptying it, so 250 with a bar of 100 leaves 150 and a second
  // draw.
  Luck(player, pack) -= FullBar(pack);
  ++drawn;
  return prize;
}

// Each request makes one draw, even if several bars are full.
void DrawPrize(Player& player, const TCM_ACTIVITY_LUCKY_REWARD& request) {
  const auto [pack, run] = Need(player, request.buy_id);
  if (!MayDraw(player, pack)) throw Refused(eRoom_NotForSale);
  const GotItems got = player.Give(TakePrize(player, pack, run.begin));
  player.lobby.Part<Winnings>().Note(player, kLuckyDraw, got, {.run = run.begin, .mark = pack.row->id});
  TSM_ACTIVITY_LUCKY_REWARD message{.item_list = ListOf<TITEM_INFO>(got)};
  message.lucky_buy_info.Make() = Describe(player, pack, run);
  player.Send(std::move(message));
}

// The prizes of draws that the player has paid for and not made, also with packs that are no longer sold.
Items Unclaimed(const Player& player, const Run& run) {
  // Goes through all table rows instead of Packs, which lists only what lucky.tsv sells. Every
  // draw lowers the bar, which ends the inner loop: 250 with a bar of 100 gives two draws and
  // leaves 50. Rows without prizes keep their luck.
  Items prizes;
  for (const StdLuckyBuy& row : GetMetaDataMap<StdLuckyBuy>())
    for (const Pack pack{&row}; MayDraw(player, pack) && HasPrizes(player.lobby, row);)
      for (const ItemCount& one : TakePrize(player, pack, run.begin)) prizes.push_back(one);
  return prizes;
}

// A row that doesn't exist gives no items.
Items PrizeAt(std::int64_t row) {
  const auto* prize = GetMetaData<StdLuckyBuyJackpot>(row);
  return prize ? Items{{prize->award, prize->number}} : Items();
}

}  // namespace

void LuckyFeature(Lobby& lobby) {
  // Bars were once emptied when the event ended.
  lobby.Tables("lucky draw", {"UPDATE tally SET period = 0 WHERE name GLOB 'lucky.luck.*'"});
  Activities& events = lobby.Part<Activities>();
  events.On(kLuckyDraw, {.unclaimed = Unclaimed});
  events.OnSend(SendPacks);
  // A changed file can alter which packs are sold and at what price, so all players get the list
  // again.
  OnServerFileChange(lobby, "lucky.tsv", [&lobby] { lobby.ForAll(SendPacks); });
  lobby.Part<Draws>().SetRowItems("jackpot", &PrizeAt);
  lobby.On(BuyPacks);
  lobby.On(DrawPrize);
  const auto packOf = [](const Sale& sale) {
    // sizeof counts the closing zero of the prefix, hence the 1 less: six characters are cut and
    // lucky.3 leaves 3. A rest that isn't a number becomes 0, which Need then looks up like any
    // other id.
    return ReadNumber<std::int64_t>(std::string_view(sale.item.activity_tag).substr(sizeof kPack - 1)).value_or(0);
  };
  lobby.Part<Charges>().AddSeller({.tag = Format("{0}*", kPack),
                                   .check =
                                       [packOf](const Player& player, const Sale& sale) {
                                         // The same conditions as in BuyPacks, for a single pack,
                                         // since one sale delivers one.
                                         const auto [pack, run] = Need(player, packOf(sale));
                                         NeedSome(player, pack, run, 1);
                                         if (pack.currency) throw Refused(eRoom_NotForSale);
                                         return Offered{.items = ContentsOf(pack), .period = run.begin};  // for its bar
                                       },
                                   .give =
                                       [packOf](Player& player, const Sale& sale) {
                                         const auto [pack, run] = Need(player, packOf(sale));
                                         GivePacks(player, pack, run, 1);
                                       }});
}
