/*
 * Trades one item for another at the rates of a table row, in a single request. TargetItem and
 * TargetNum are what the player pays, Item and NeedNum what comes out.
 */
#include "localserver/lobby/Lobby.h"
#include "protocol/PROTO_EXCHANGE.h"
#include "rules/economy/Prices.h"
#include "rules/lobby/Errors.h"
#include "tables/rows_commander.h"
#include "tables/store.h"

using namespace localserver;

namespace {

void Compound(Player& player, const PROTO_EXCHANGE::TCM_SYNTHESIS& request) {
  const auto* recipe = GetMetaData<StdSynthesis>(request.synthesis_id);
  if (!recipe || recipe->TargetNum <= 0 || recipe->NeedNum <= 0) throw Refused(eRoom_NotForSale);
  if (!request.synthesis_num || request.synthesis_num > kLargestOrder) throw Refused(eRoom_NotForSale);
  if (ESynthesisType(recipe->Tapy) == ESynthesisType::E_Commander) player.Need(FunctionType::Commander);
  // Being 64 bits wide, it keeps the products below from overflowing. With TargetNum 3, NeedNum 1
  // and 4 times, the player pays 12 and gets 4.
  const std::int64_t times = request.synthesis_num;
  player.Pay({recipe->TargetItem, recipe->TargetNum * times});
  player.Give({recipe->Item, recipe->NeedNum * times});
  player.Send(PROTO_EXCHANGE::TSM_SYNTHESIS{
      .item_list = {{std::uint32_t(recipe->Item), std::uint32_t(recipe->NeedNum * times)}}});
}

}  // namespace

// Combines items into others, by the recipes of StdSynthesis.
void RecipeFeature(Lobby& lobby) { lobby.On(Compound); }
