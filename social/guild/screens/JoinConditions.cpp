/*
 * Fills the two pickers from the tables. The rank picker reports its choice to ShowRank, which
 * draws that rank's picture and name.
 */
#include "social/guild/screens/JoinConditions.h"

#include "resources/looks/Players.h"
#include "tables/rows_ranking.h"
#include "tables/rows_shop.h"
#include "tables/store.h"

#include <algorithm>

void JoinConditions::LoadUI() {
  need("JoinLevel", mJoinLevel, CountPicker::CountChanged{this, &JoinConditions::ShowRank});
  need("JoinVip", mJoinVip);
}

void JoinConditions::Show(std::uint32_t rank, std::uint32_t vip) {
  mJoinLevel.ReloadDatas(std::uint32_t(GetMetaDataMap<StdRoleInfo>().size()), rank);
  mJoinVip.ReloadDatas(HighestVip(), int(vip));
  // If the table has no level above 0 there is nothing to choose, so the VIP part is hidden.
  UpdateActive("Vip", HighestVip() > 0);
}

void JoinConditions::ShowRank(std::uint32_t rank) {
  UpdateTexture("RankSign", UICommonUtil::MilitaryRankPicture(rank));
  UpdateLabel("RankName", UICommonUtil::GetMilitaryRankName(rank));
}

int JoinConditions::HighestVip() {  // level 0 is "no limit"
  // Starting at 0 covers an empty table; rows with levels 1, 3 and 2 give 3.
  int highest = 0;
  for (const StdVip& row : GetMetaDataMap<StdVip>()) highest = std::max(highest, row.vipLv);
  return highest;
}
