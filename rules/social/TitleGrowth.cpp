/*
 * Turns each title in the setup into shares of battle properties, all under S_Member: the title's
 * row names the properties and their values. Titles without a row add nothing.
 */
#include "protocol/PROTO_TITLE.h"
#include "rules/battle/BattleProps.h"
#include "rules/growth/Improvements.h"
#include "tables/rows_social.h"
#include "tables/store.h"

#include <cmath>

// Adds the bonuses of the driver's titles.
void TitleGrowth(const VehicleSetup& setup, FightShares& shares) {
  for (const PROTO_TITLE::TTitleData& title : setup.All<PROTO_TITLE::TTitleData>()) {
    const auto* row = GetMetaData<StdTitle>(title.title_id);
    if (!row) continue;
    // Hit points go in as whole numbers, 12.6 as 13; other ids pass through AddValue.
    for (const FightShare& share : ExactRow(row->fightpropid, row->fightconvertid))
      if (share.id == PropWord::HitPointsByTitles)
        shares.AddShare(PropertySource::S_Member, VehicleProp::HitPoints, std::int32_t(std::lround(share.value)));
      else
        AddValue(shares, PropertySource::S_Member, share.id, share.value);
  }
}
