#include "battle/rules/VehicleSetup.h"
#include "protocol/PROTO_MEMBER.h"
#include "tables/ids.h"
#include "tables/rows_crew.h"
#include "tables/store.h"

namespace {

// What a crew's cards say in one word (StdPropShow), in a battle's properties. Weapons have one for each of their kinds.
struct Improvement {
  std::uint32_t says;
  std::vector<std::uint32_t> properties;
  int way = 1;  // -1: less of it is better
};
const std::vector<Improvement>& Improvements() {
  static const std::vector<Improvement> all = {
      {4101, {10}},                                                 // sight
      {4102, {1}},                                                  // hit points
      {4103, {182, 628, 728, 831, 929}},                            // the turret, also helicopters' by what it fires
      {4104, {501, 601, 701, 801, 901, 1001, 1401, 1501}},          // damage
      {4105, {6, 206}},                                             // speed, forwards and back
      {4106, {8}},                                                  // turning
      {4107, {3, 4, 5}},                                            // armour
      {4108, {506, 606, 705, 806, 906, 1005, 1406, 1506}, -1},      // loading
      {4109, {502, 602, 702, 802, 902, 1402, 1502}},                // a shell's speed
  };
  return all;
}

void Improve(FightShares& shares, std::int64_t props, std::int64_t convert) {
  for (const PROTO_ARENA_LOGIC::TProp& share : FightRow(props, convert))
    for (const Improvement& improvement : Improvements())
      for (const std::uint32_t property : improvement.properties)
        if (improvement.says == share.prop_id) shares.AddShare(PropertySource::S_Member, property, improvement.way * share.prop_value);
}

}  // namespace

// The crew that serves in vehicles of this kind.
void MemberGrowth(const VehicleSetup& setup, FightShares& shares) {
  for (const PROTO_MEMBER::TMember& member : setup.All<PROTO_MEMBER::TMember>())
    if (const auto* row = GetMetaData<StdMember>(member.MemberStdID)) {
      Improve(shares, MemberLevelProps(*row, int(member.Level)), row->member_fightconvertid);
      Improve(shares, MemberStageProps(*row, int(member.Stage)), row->member_rank_attributeconversion);
    }
}
