#include "protocol/PROTO_TITLE.h"
#include "rules/growth/VehicleSetup.h"
#include "tables/rows_social.h"
#include "tables/store.h"

// Adds the bonuses of the driver's titles.
void TitleGrowth(const VehicleSetup& setup, FightShares& shares) {
  constexpr std::uint32_t kShare = 4350, kHitPoints = 1;  // StdPropShow, and the battle's property that it means
  for (const PROTO_TITLE::TTitleData& title : setup.All<PROTO_TITLE::TTitleData>())
    if (const auto* row = GetMetaData<StdTitle>(title.title_id))
      for (const PROTO_ARENA_LOGIC::TProp& share : FightRow(row->fightpropid, row->fightconvertid))
        if (share.prop_id == kShare) shares.AddShare(PropertySource::S_Member, kHitPoints, share.prop_value);
}
