#include "protocol/PROTO_MEMBER.h"
#include "rules/growth/Improvements.h"
#include "tables/ids.h"
#include "tables/rows_crew.h"
#include "tables/store.h"

// Adds the attributes of the crew that serves in vehicles of this kind.
void MemberGrowth(const VehicleSetup& setup, FightShares& shares) {
  const auto add = [&shares](std::int64_t props, std::int64_t convert) {
    for (const PROTO_ARENA_LOGIC::TProp& share : FightRow(props, convert))
      Improve(shares, PropertySource::S_Member, share.prop_id, share.prop_value);
  };
  for (const PROTO_MEMBER::TMember& member : setup.All<PROTO_MEMBER::TMember>())
    if (const auto* row = GetMetaData<StdMember>(member.MemberStdID)) {
      add(MemberLevelProps(*row, int(member.Level)), row->member_fightconvertid);
      add(MemberStageProps(*row, int(member.Stage)), row->member_rank_attributeconversion);
    }
}
