#include "protocol/PROTO_TITLE.h"
#include "rules/battle/BattleProps.h"
#include "rules/growth/Improvements.h"
#include "tables/rows_social.h"
#include "tables/store.h"

// Adds the bonuses of the driver's titles.
void TitleGrowth(const VehicleSetup& setup, FightShares& shares) {
  for (const PROTO_TITLE::TTitleData& title : setup.All<PROTO_TITLE::TTitleData>()) {
    const auto* row = GetMetaData<StdTitle>(title.title_id);
    if (!row) continue;
    for (const PROTO_ARENA_LOGIC::TProp& share : FightRow(row->fightpropid, row->fightconvertid))
      if (share.prop_id == PropWord::HitPointsByTitles)
        shares.AddShare(PropertySource::S_Member, VehicleProp::HitPoints, share.prop_value);
      else
        AddValue(shares, PropertySource::S_Member, share);
  }
}
