#include "social/guild/screens/JoinConditions.h"

#include "tables/rows_ranking.h"
#include "tables/rows_shop.h"
#include "tables/store.h"

void JoinConditions::LoadUI() {
  need("JoinLevel", mJoinLevel);
  need("JoinVip", mJoinVip);
}

void JoinConditions::Show(std::uint32_t rank, std::uint32_t vip) {
  mJoinLevel.ReloadDatas(std::uint32_t(GetMetaDataMap<StdRoleInfo>().size()), rank);
  mJoinVip.ReloadDatas(HighestVip(), int(vip));
  UpdateActive("Vip", HighestVip() > 0);
}

int JoinConditions::HighestVip() { return int(GetMetaDataMap<StdVip>().size()) - 1; }  // the first row is "no limit"
