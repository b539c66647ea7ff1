#include "social/guild/screens/JoinConditions.h"

#include "tables/rows_shop.h"
#include "tables/store.h"

void JoinConditions::LoadUI() {
  need("JoinLevel", mJoinLevel);
  need("JoinVip", mJoinVip);
}

void JoinConditions::Show(std::uint32_t highestRank, std::uint32_t rank, std::uint32_t vip) {
  const int highestVip = int(GetMetaDataMap<StdVip>().size()) - 1;  // the first row is "no limit"
  mJoinLevel.ReloadDatas(highestRank, rank);
  mJoinVip.ReloadDatas(highestVip, int(vip));
  UpdateActive("Vip", highestVip > 0);
}
