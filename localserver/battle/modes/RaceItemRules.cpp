// The items that racers find in boxes on the course, and their effects. Racers who are behind find better items.
#include "base/ChooseByWeight.h"
#include "localserver/battle/Buffs.h"
#include "localserver/battle/Traps.h"
#include "tables/rows_science.h"
#include "tables/store.h"

#include <algorithm>
#include <map>
#include <memory>

using namespace localserver;
using namespace PROTO_ARENA_LOGIC;

namespace {

constexpr std::uint32_t kBox = 10052, kTarget = 10053;                // StdTrap
constexpr std::uint32_t kThrown = 1011, kTurbo = 1012, kDust = 1013;  // StdScienceBuff
constexpr std::uint32_t kMine = 10051;
constexpr int kAgain = 10 * Battle::kFramesPerSecond;  // frames until a box is back
constexpr float kReach = 15;                           // metres by which a position may be off

// The effect of a row of StdScienceRace: a buff for its user, a trap behind them, or a buff for the target of its
// missile.
struct Item {
  int id;
  int ahead, behind;  // how often the first and the last racer find it
  std::uint32_t buff, trap, hits;
};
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
    for (Place place : battle_.plan.map.targets) {
      constexpr float kHigh = 5;  // metres over the road
      place.y += kHigh;
      Lay(kTarget, place);
    }
  }

  void Touches(Seat& from, std::uint32_t trap) {
    constexpr float kNear = 25;  // metres; 15 are too few on lines that pause for seconds
    Take(from, trap, kBox, kNear + from.movement.SeenAhead());
  }
  void Shoots(Seat& from, std::uint32_t trap) { Take(from, trap, kTarget, 400); }  // farther than its shells fly

  void Uses(Seat& from, const TCM_USE_ITEM& use) {
    std::vector<int>& bag = bags_[from.id];
    const Item* item = ItemOf(use.itemId);
    // Its slot doesn't matter: if both items are used at once, the second one has moved up meanwhile.
    const auto held = std::ranges::find(bag, use.itemId);
    if (!item || held == bag.end()) throw TooLate();
    if (!battle_.CanAct(from)) return SendState(from);
    bag.erase(held);
    TSM_USE_ITEM message{
        .remoteId = int(from.id), .itemId = use.itemId, .targetType = use.targetType, .targetId = use.targetId};
    message.pos.Make() = *use.pos;
    battle_.ToOthers(from, message);
    SendState(from);
    if (item->hits) missiles_[{from.id, use.bulletId}] = {.item = item, .launched = battle_.Frame()};
    Work(from, *item);
  }

  // The missile needs its time to get there, also if the hit is reported at once.
  void Hits(Seat& from, const TCM_ITEM_HIT& hit) {
    constexpr int kFlies = 15 * Battle::kFramesPerSecond;
    const auto missile = missiles_.extract({from.id, hit.bulletId});
    if (!missile || battle_.Frame() - missile.mapped().launched > kFlies || hit.targetType != EHitTargetTypeVehicle)
      return;
    const auto& [item, launched] = missile.mapped();
    const auto* row = GetMetaData<StdScienceRace>(item->id);
    Seat* target = battle_.Find(hit.targetId);
    if (!row || !target) return;
    const float far = Distance(target->place, from.place);
    if (!battle_.Within("racer's missile", far, float(row->bullet_maxdistance) / 100 + 2 * kReach)) return;
    Arrive(*target, from, *item, launched + FramesTo(far - kReach, *row) - battle_.Frame());
  }

  // Computer players take the items that they drive over, and use them a while later.
  void Step() {
    constexpr int kLook = Battle::kFramesPerSecond / 5;
    if (battle_.Frame() % kLook) return;
    for (Seat& racer : battle_.Seats()) {
      if (!racer.role.empty() || !battle_.CanAct(racer)) continue;
      TakeWhatIsNear(racer);
      if (!bags_[racer.id].empty() && battle_.Frame() >= waits_[racer.id]) UseFirst(racer);
    }
  }

  void SendState(Seat& racer) {
    TSM_ITEMPACK_UPDATE pack;
    for (const int item : bags_[racer.id]) pack.items.push_back({.slotId = int(pack.items.size()), .itemid = item});
    battle_.To(racer, pack);
  }

private:
  static constexpr std::size_t kMost = 2;  // items that a racer can carry
  struct Missile {
    const Item* item = nullptr;
    int launched = 0;  // frame
  };

  static int FramesTo(float metres, const StdScienceRace& row) {
    return int(metres / std::max(1.f, float(row.bullet_speed) / 10) * Battle::kFramesPerSecond);
  }
  void Arrive(Seat& target, const Seat& attacker, const Item& item, int frames) {
    battle_.After(frames, [&target, &attacker, buff = item.hits] {
      if (!target.dead && !target.raceTime && !HasDecoys(target)) Strike(target, attacker, buff);
    });
  }

  // The dust hides the road.
  static void Strike(Seat& target, const Seat& attacker, std::uint32_t buff) {
    GiveBuff(target, attacker, kDust);
    GiveBuff(target, attacker, buff);
  }

  void Work(Seat& user, const Item& item) {
    constexpr float kBehind = -6;  // metres
    if (item.buff) GiveBuff(user, user, item.buff);
    if (item.trap) LayTrap(user, item.trap, PositionOf(Ahead(user.place, kBehind)));
  }

  void TakeWhatIsNear(Seat& racer) {
    constexpr float kNear = 5;  // metres
    std::uint32_t near = 0;
    for (const auto& [id, trap] : battle_.Traps())
      if (trap.trapStdID == kBox && Distance(PlaceOf(*trap.pos), racer.place) < kNear) near = id;
    if (!near) return;
    Take(racer, near, kBox, kNear);
    waits_[racer.id] = battle_.Frame() + (3 + int(battle_.Random(8))) * Battle::kFramesPerSecond;
  }

  // A missile waits until there is a target within range ahead.
  void UseFirst(Seat& racer) {
    std::vector<int>& bag = bags_[racer.id];
    const Item& item = *ItemOf(bag.front());
    const auto ahead = std::ranges::find(battle_.Seats(), racer.raceRank - 1, &Seat::raceRank);
    Seat* target = item.hits && ahead != battle_.Seats().end() ? &*ahead : nullptr;
    const auto* row = GetMetaData<StdScienceRace>(item.id);
    const float far = target ? Distance(target->place, racer.place) : 0;
    if (item.hits &&
        (!row || !target || target->dead || target->raceTime || far > float(row->bullet_maxdistance) / 100))
      return;
    bag.erase(bag.begin());
    waits_[racer.id] = battle_.Frame() + kAgain / 2;
    TSM_USE_ITEM message{.remoteId = int(racer.id),
                         .itemId = item.id,
                         .targetType = target ? EHitTargetTypeVehicle : EHitTargetTypeNone,
                         .targetId = target ? int(target->id) : -1};
    message.pos = PositionOf(target ? target->place : racer.place);
    battle_.ToAll(message);
    Work(racer, item);
    if (target) Arrive(*target, racer, item, FramesTo(far, *row));
  }

  void Lay(std::uint32_t kind, const Place& place) { LayTrap(battle_.Seats().front(), kind, PositionOf(place)); }

  void Take(Seat& from, std::uint32_t trap, std::uint32_t kind, float reach) {
    const TTrap* found = battle_.FindTrap(trap);
    if (!found || found->trapStdID != kind) throw TooLate();
    const Place place = PlaceOf(*found->pos);
    const char* limit = kind == kBox ? "racer's box" : "racer's target";
    if (!battle_.CanAct(from) || !battle_.Within(limit, Distance(place, from.place), reach)) return;
    battle_.Untrap(trap);
    battle_.After(kAgain, [this, kind, place] { Lay(kind, place); });
    std::vector<int>& bag = bags_[from.id];
    if (bag.size() >= kMost) return;
    bag.push_back(Draw(from));
    SendState(from);
  }

  int Draw(const Seat& racer) {
    const int last = std::max(1, int(battle_.Seats().size()) - 1), rank = std::clamp(int(racer.raceRank) - 1, 0, last);
    const auto weight = [&](const Item& item) { return item.ahead * (last - rank) + item.behind * rank; };
    const auto* drawn =
        ChooseByWeight(kItems, weight, [this](std::uint64_t sum) { return battle_.Random(std::uint32_t(sum)); });
    return drawn == std::end(kItems) ? kItems[0].id : drawn->id;
  }

  Battle& battle_;
  std::map<std::uint32_t, std::vector<int>> bags_;             // by vehicle
  std::map<std::uint32_t, int> waits_;                         // frame until which a computer player waits
  std::map<std::pair<std::uint32_t, int>, Missile> missiles_;  // by vehicle and bullet
};

}  // namespace

void RaceItemRules(Battle& battle) {
  if (!battle.plan.IsRace()) return;
  const auto items = std::make_shared<RaceItems>(battle);
  battle.OnStart([items] { items->Begin(); });
  battle.EachFrame([items] { items->Step(); });
  battle.OnJoin([items](Seat& newcomer) { items->SendState(newcomer); });
  battle.On([items](Seat& from, const TCM_VEHICLE_HIT_TRAP& hit) { items->Touches(from, std::uint32_t(hit.trapId)); });
  battle.On([items](Seat& from, const TCM_USE_ITEM& use) { items->Uses(from, use); });
  battle.On([items](Seat& from, const TCM_ITEM_HIT& hit) { items->Hits(from, hit); });
  battle.shotTrap = [items](Seat& shooter, std::uint32_t trap) { items->Shoots(shooter, trap); };
}
