#pragma once

#include "tables/helpers.h"

#include <cstdint>
#include <optional>
#include <vector>

struct StdItem;

// Prices and refunds, for the screens that show them and for the server that applies them.
//
//   player.Pay(PriceOf(PartRankUpCost(part, rank)));                                       // on the server
//   player.Give(ReturnsOf(GetMetaData<StdBreak>(EquipBreak(equip, rank)), kMaterials));
//
// Without a row there is no price: the server refuses, and screens offer nothing.
using Items = std::vector<ItemCount>;

// Money is an item too, which StdMoney names, by its number in PROTO_ITEMPACK::CurrencyType.
std::uint32_t MoneyItem(std::uint32_t currency);
std::uint32_t CurrencyOf(const StdItem* item);  // 0: it is no money

constexpr int kWholeShare = 10000;  // in ten-thousandths

// The most that can be bought, exchanged or combined with one request; number pickers end there.
constexpr std::uint32_t kLargestOrder = 999;

// A row of StdExpend, by the keys of tables/ids.h: money first, then the items in their order.
std::optional<Items> PriceOf(std::int64_t expend, int moneyShare = kWholeShare, int stuffShare = kWholeShare);

// One of the two plans, 1 and 2, of a row of StdBreak. Nothing for a missing row or another plan.
std::optional<Items> ReturnsOf(const MetaDataBase* row, int plan, int moneyShare = kWholeShare,
                               int stuffShare = kWholeShare);

// Each item once, in the order in which they came.
Items Summed(const Items& items);
