/*
 * Chooses the class of a trap from its table row. MakeTrap walks kKinds from the top, creates the
 * object of the first match and hands it its rows; calling CreateTarp is left to the caller.
 */
#include "battle/weapons/traps/TrapKinds.h"

#include "battle/weapons/props/RaceBoxes.h"
#include "battle/weapons/traps/BurnBulletTrap.h"
#include "battle/weapons/traps/DisturbBulletTrap.h"
#include "battle/weapons/traps/SmokeVeil.h"
#include "tables/rows_battle.h"
#include "tables/store.h"

namespace {

template <class T> std::shared_ptr<BattleTrapBase> Make() { return std::make_shared<T>(); }

// The first matching row is used. 0 matches everything.
struct Kind {
  int trapType, equipId;
  std::shared_ptr<BattleTrapBase> (*make)();
};
// The order matters: a row with trapType 3 and equip_id 10007 becomes a SmokeVeil, because the
// first entry matches before the one for 10007 is reached.
constexpr Kind kKinds[] = {
    {3, 0, Make<SmokeVeil>},      {0, 10001, Make<SmokeVeil>},         {0, 10002, Make<SmokeVeil>},
    {0, 10003, Make<SmokeVeil>},  {0, 10007, Make<DisturbBulletTrap>}, {8, 0, Make<BurnBulletTrap>},
    {5, 0, Make<RaceAtkBoxTrap>},
};

}  // namespace

std::shared_ptr<BattleTrapBase> MakeTrap(const StdTrap& row) {
  for (const Kind& kind : kKinds) {
    if ((kind.trapType && kind.trapType != row.trapType) || (kind.equipId && kind.equipId != row.equip_id)) continue;
    auto trap = kind.make();
    // Only the address is kept, so the row must outlive the trap.
    trap->TrapInfo = &row;
    trap->BulletInfo = GetMetaData<StdBullet>(row.bullet_id);
    return trap;
  }
  return nullptr;
}
