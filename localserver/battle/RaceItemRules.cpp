// What racers find in the boxes on the course, and what becomes of it. Who is behind finds better things.
#include "localserver/battle/Buffs.h"
#include "localserver/battle/Traps.h"
#include "tables/rows_science.h"
#include "tables/store.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <memory>
#include <numeric>

using namespace localserver;
using namespace PROTO_ARENA_LOGIC;

namespace {

constexpr std::uint32_t kBox = 10052, kTarget = 10053;  // StdTrap
constexpr std::uint32_t kThrown = 1011, kTurbo = 1012;  // StdScienceBuff
constexpr std::uint32_t kMine = 10051, kDecoys = 10007;
constexpr int kAgain = 10 * Battle::kFramesPerSecond;   // until a box is back
constexpr float kReach = 15;                            // metres that a place may be off

// What a row of StdScienceRace does: a buff for who uses it, a trap behind him, a buff for whom its missile hits.
struct Item {
  int id;
  int ahead, behind;  // how often the first and the last find it
  std::uint32_t buff, trap, hits;
};
// The fields left out are 0, which Uses takes as no such effect.
constexpr Item kItems[] = {{.id = 1, .ahead = 1, .behind = 5, .hits = kThrown},
                           {.id = 2, .ahead = 5, .behind = 1, .trap = kMine},
                           {.id = 3, .ahead = 2, .behind = 5, .buff = kTurbo},
                           {.id = 4, .ahead = 4, .behind = 1, .trap = kDecoys}};
const Item* ItemOf(int id) {
  const auto* found = std::ranges::find(kItems, id, &Item::id);
  return found == std::end(kItems) ? nullptr : found;
}

class RaceItems {
public:
  explicit RaceItems(Battle& battle) : battle_(battle) {}

  void Begin() {
    for (const Place& place : battle_.plan.map.items) Lay(kBox, place);
    // A copy, so that raising the target leaves the battle plan unchanged.
    for (Place place : battle_.plan.map.targets) {
      constexpr float kHigh = 5;  // metres over the road
      place.y += kHigh;
      Lay(kTarget, place);
    }
  }

  // His place was reported a moment ago, as at the gates.
  void Touches(Seat& from, std::uint32_t trap) { Take(from, trap, kBox, 40); }
  void Shoots(Seat& from, std::uint32_t trap) { Take(from, trap, kTarget, 400); }

  void Uses(Seat& from, const TCM_USE_ITEM& use) {
    std::vector<int>& bag = bags_[from.id];
    const Item* item = ItemOf(use.itemId);
    // The slot must still hold the named item. Using one moves the later items down a slot, so a
    // request based on an older bag can name the wrong one.
    if (!item || use.slotId < 0 || use.slotId >= int(bag.size()) || bag[std::size_t(use.slotId)] != use.itemId) throw TooLate();
    // The item stays in the bag, and the player's game is told so.
    if (!battle_.CanAct(from)) return Tell(from);
    bag.erase(bag.begin() + use.slotId);
    TSM_USE_ITEM told{.remoteId = int(from.id), .itemId = use.itemId, .targetType = use.targetType, .targetId = use.targetId};
    told.pos.Make() = *use.pos;
    battle_.ToOthers(from, told);
    Tell(from);
    // Kept until Hits reports the same bullet of the same vehicle.
    if (item->hits) missiles_[{from.id, use.bulletId}] = {item, battle_.Frame()};
    if (item->buff) GiveBuff(from, from, item->buff);
    if (item->trap) LayTrap(from, item->trap, Behind(from));
  }

  void Hits(Seat& from, const TCM_ITEM_HIT& hit) {
    constexpr int kFlies = 15 * Battle::kFramesPerSecond;
    // Extracting the entry lets each missile count for one report at most, even if a check below
    // rejects it.
    const auto missile = missiles_.extract({from.id, hit.bulletId});
    if (!missile || battle_.Frame() - missile.mapped().second > kFlies || hit.targetType != EHitTargetTypeVehicle) return;
    const auto* row = GetMetaData<StdScienceRace>(missile.mapped().first->id);
    Seat* target = battle_.Find(hit.targetId);
    // The range is divided by 100 to get metres, with kReach added for each of the two vehicles:
    // 20000 gives 200 + 30 = 230. Without a row it is 0.
    const float far = row ? float(row->bullet_maxdistance) / 100 + 2 * kReach : 0;
    if (target && target != &from && !target->dead && Distance(target->place, from.place) <= far)
      GiveBuff(*target, from, missile.mapped().first->hits);
  }

  void Tell(Seat& racer) {
    TSM_ITEMPACK_UPDATE pack;
    // The slot is the pack's size before the item is added, so it equals the index in the bag that
    // Uses checks.
    for (const int item : bags_[racer.id]) pack.items.push_back({.slotId = int(pack.items.size()), .itemid = item});
    battle_.To(racer, pack);
  }

private:
  static constexpr std::size_t kMost = 2;  // that a racer carries

  void Lay(std::uint32_t kind, const Place& place) {
    // The trap needs some vehicle as its owner, so the first seat serves; there must be at least
    // one.
    LayTrap(battle_.Seats().front(), kind, {.x = place.x, .y = place.y, .z = place.z});
  }

  void Take(Seat& from, std::uint32_t trap, std::uint32_t kind, float reach) {
    const TTrap* found = battle_.FindTrap(trap);
    // Somebody else may have taken it already. Comparing the kind also keeps a target from being
    // taken by touch, or a box by a shot.
    if (!found || found->trapStdID != kind) throw TooLate();
    // Copied before Untrap removes the trap, because the timer needs the place kAgain frames
    // later.
    const Place place{found->pos->x, found->pos->y, found->pos->z};
    if (!battle_.CanAct(from) || Distance(place, from.place) > reach) return;
    battle_.Untrap(trap);
    battle_.After(kAgain, [this, kind, place] { Lay(kind, place); });
    std::vector<int>& bag = bags_[from.id];
    // A full bag gains nothing, but the box is used up all the same and comes back later.
    if (bag.size() >= kMost) return;
    bag.push_back(Draw(from));
    Tell(from);
  }

  int Draw(const Seat& racer) {
    // Rank runs from 0 for the leader to `last`; a raceRank of 0 counts as the leader. `last` is
    // at least 1, or a lone racer would have only weights of 0.
    const int last = std::max(1, int(battle_.Seats().size()) - 1), rank = std::clamp(int(racer.raceRank) - 1, 0, last);
    // With five seats, the leader's weights are 4, 20, 8 and 16, and those of the last racer 20,
    // 4, 20 and 4.
    const auto weight = [&](const Item& item) { return item.ahead * (last - rank) + item.behind * rank; };
    int drawn = int(battle_.Random(std::uint32_t(
        std::accumulate(std::begin(kItems), std::end(kItems), 0, [&](int sum, const Item& item) { return sum + weight(item); }))));
    // Subtracts the weights in turn until the number falls below 0: for that leader, 23 becomes 19
    // and then -1, which gives item 2.
    for (const Item& item : kItems)
      if ((drawn -= weight(item)) < 0) return item.id;
    return kItems[0].id;
  }

  static TPosition Behind(const Seat& racer) {
    constexpr float kFar = 6, kRadians = 0.0174533f;  // metres
    const float heading = racer.place.heading * kRadians;
    // Heading 0 points along z and 90 along x, so the trap lies 6 metres lower on that axis.
    return {.x = racer.place.x - kFar * std::sin(heading), .y = racer.place.y, .z = racer.place.z - kFar * std::cos(heading)};
  }

  Battle& battle_;
  std::map<std::uint32_t, std::vector<int>> bags_;                              // by vehicle
  // Here the int is the frame of firing, from which Hits works out the missile's age.
  std::map<std::pair<std::uint32_t, int>, std::pair<const Item*, int>> missiles_;  // by vehicle and bullet: since which frame
};

}  // namespace

void RaceItemRules(Battle& battle) {
  if (!battle.plan.IsRace()) return;
  // The handlers share ownership, so the bags and missiles live as long as any handler does. The
  // timer in Take holds only a plain `this` and relies on that.
  const auto items = std::make_shared<RaceItems>(battle);
  battle.OnStart([items] { items->Begin(); });
  // Bags are kept by vehicle id, so whoever joins is shown what that vehicle already carries, or
  // an empty bag.
  battle.OnJoin([items](Seat& newcomer) { items->Tell(newcomer); });
  battle.On([items](Seat& from, const TCM_VEHICLE_HIT_TRAP& hit) { items->Touches(from, std::uint32_t(hit.trapId)); });
  battle.On([items](Seat& from, const TCM_USE_ITEM& use) { items->Uses(from, use); });
  battle.On([items](Seat& from, const TCM_ITEM_HIT& hit) { items->Hits(from, hit); });
  battle.shotTrap = [items](Seat& shooter, std::uint32_t trap) { items->Shoots(shooter, trap); };
}
