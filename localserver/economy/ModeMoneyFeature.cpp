// The currencies of single modes, for their own shops (StdShopCommonItem.monies.tsv). The amounts are balanced for an
// evening of playing; tools/economy simulates it. Missions define theirs in StdPveMode, ranked battles in StdSports.
#include "localserver/battle/Earnings.h"
#include "localserver/lobby/Lobby.h"

using namespace localserver;
using namespace PROTO_ITEMPACK;

namespace {

void PayForRace(Earned& earned) {
  constexpr std::int64_t kFinish = 6, kBest[] = {20, 15, 10};
  if (!earned.of.raceTime) return;
  const std::uint32_t rank = earned.of.raceRank;
  earned.found.push_back(
      {MoneyItem(CurrencyType_Racing), rank >= 1 && rank <= std::size(kBest) ? kBest[rank - 1] : kFinish});
}

}  // namespace

void ModeMoneyFeature(Lobby& lobby) {
  lobby.Part<Earnings>().changes.push_back([](Earned& earned) {
    if (earned.result.matchMode == EMatchMode::EMatchModeRace) PayForRace(earned);
  });
}
