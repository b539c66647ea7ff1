#include "protocol/PROTO_MEMBER.h"
#include "rules/growth/Improvements.h"
#include "tables/ids.h"
#include "tables/rows_crew.h"
#include "tables/store.h"

// Adds the attributes of the crew that serves in vehicles of this kind.
void MemberGrowth(const VehicleSetup& setup, FightShares& shares) {
  constexpr auto kFrom = PropertySource::S_Member;
  for (const PROTO_MEMBER::TMember& member : setup.All<PROTO_MEMBER::TMember>())
    if (const auto* row = GetMetaData<StdMember>(member.MemberStdID)) {
      ImproveByRow(shares, kFrom, MemberLevelProps(*row, int(member.Level)), row->member_fightconvertid);
      ImproveByRow(shares, kFrom, MemberStageProps(*row, int(member.Stage)), row->member_rank_attributeconversion);
    }
}
