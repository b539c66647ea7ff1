/*
 * Drives a seat onto the item boxes of a race track, uses what they give and checks what the other
 * players then see. A test starts with the fixture's battle already begun: seat 1 takes and uses
 * items, and seat 2 is the target and the witness. A box is taken by placing the seat on it and
 * then reporting the hit, and the carried items are read from the last pack update. Battle time
 * has to pass between steps, for boxes to come back and for missiles to arrive.
 */
#include "localserver/battle/Traps.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "tests/localserver/battle/modes/Race.h"

using namespace PROTO_ARENA_LOGIC;
using namespace PROTO_CMD_TYPE;
using namespace localserver;

namespace {

constexpr std::uint32_t kBox = 10052, kThrown = 1011;

struct RaceItemRulesTest : Race {
  // Returns copies, so a box can still be named and driven to after it has been taken and has left
  // Traps().
  std::vector<TTrap> Boxes() {
    std::vector<TTrap> boxes;
    for (const auto& [id, trap] : battle.battle->Traps())
      if (trap.trapStdID == kBox) boxes.push_back(trap);
    return boxes;
  }
  // Moves the player to a box, and returns the items that they then carry.
  std::vector<int> Take(int id, const TTrap& box) {
    battle.Seat(id).place = {.x = box.pos->x, .y = box.pos->y, .z = box.pos->z};
    battle.Say(id, TCM_VEHICLE_HIT_TRAP{.trapId = int(box.trapID)});
    std::vector<int> items;
    // This is the last pack that was sent, so a refused box yields the items of the earlier update
    // and not an empty list.
    for (const TPackItem& item : battle[id].Last<TSM_ITEMPACK_UPDATE>().items) items.push_back(item.itemid);
    return items;
  }
};

}  // namespace

TEST_F(RaceItemRulesTest, ABoxGivesAnItemAndComesBack) {
  const auto boxes = Boxes();
  ASSERT_GE(boxes.size(), 6u);
  battle.Seat(1).place = {};
  battle.Say(1, TCM_VEHICLE_HIT_TRAP{.trapId = int(boxes[0].trapID)});  // from far away
  EXPECT_EQ(battle[1].Count(CMD_TYPE_ARENA_LOGIC, SM_ITEMPACK_UPDATE), 0);
  EXPECT_EQ(Take(1, boxes[0]).size(), 1u);
  EXPECT_EQ(Take(1, boxes[1]).size(), 2u);
  EXPECT_EQ(Take(1, boxes[2]).size(), 2u) << "they carry no more";
  // The third box is gone too, though it added nothing to the full pack of two.
  EXPECT_EQ(Boxes().size(), boxes.size() - 3);
  battle.Live(11);
  EXPECT_EQ(Boxes().size(), boxes.size());
  // Laid where the player stands, so distance can't be the reason why it stays.
  const std::uint32_t mine = LayTrap(battle.Seat(2), 10051, PositionOf(battle.Seat(1).place));
  battle.Say(1, TCM_VEHICLE_HIT_TRAP{.trapId = int(mine)});
  EXPECT_TRUE(battle.battle->FindTrap(mine)) << "no box";
}

TEST_F(RaceItemRulesTest, BothItemsCanBeUsedAtOnce) {
  const auto boxes = Boxes();
  Take(1, boxes[0]);
  const std::vector<int> items = Take(1, boxes[1]);
  ASSERT_EQ(items.size(), 2u);
  for (int slot = 0; slot < 2; ++slot) {  // before the game knows that the second one has moved up
    // After slot 0 is used, the other item sits in slot 0 while this request still says slot 1;
    // the item id has to settle which one is meant.
    TCM_USE_ITEM use{.slotId = slot, .itemId = items[std::size_t(slot)]};
    use.pos.Make();
    battle.Say(1, use);
  }
  EXPECT_TRUE(battle[1].Last<TSM_ITEMPACK_UPDATE>().items.empty());
}

TEST_F(RaceItemRulesTest, WhoHasFinishedUsesNoMore) {
  const std::vector<int> items = Take(1, Boxes().front());
  ASSERT_EQ(items.size(), 1u);
  battle.Seat(1).raceTime = 60000;
  TCM_USE_ITEM use{.itemId = items[0]};
  use.pos.Make();
  battle.Say(1, use);
  // Still the unused item from before: a box that gave another would make it 2.
  EXPECT_EQ(Take(1, Boxes().front()).size(), 1u) << "nor takes more";
}

TEST_F(RaceItemRulesTest, MissilesHitVehiclesInReachAndSoon) {
  constexpr int kMissile = 1;
  struct Case {
    EHitTargetType met;
    float away;
    double kept;  // s until the hit is reported
    bool hits;
  };
  int bullet = 0;
  // Too far, reported too late, wrong kind of target, and a proper hit. The hit comes last, so its
  // buff can't be mistaken for one in a case that must miss.
  for (const Case& one : {Case{EHitTargetTypeVehicle, 500, 0, false},
                          {EHitTargetTypeVehicle, 80, 16, false},
                          {EHitTargetTypeTrap, 80, 0, false},
                          {EHitTargetTypeVehicle, 80, 0, true}}) {
    ++bullet;
    // What a box holds varies. Other items are used up as well, which empties the pack, so front()
    // is the new item in the next round.
    for (int item = 0; item != kMissile;) {
      battle.Live(11);  // until the boxes are back
      item = Take(1, Boxes().front()).front();
      TCM_USE_ITEM use{.bulletId = bullet, .itemId = item};
      use.pos.Make();
      battle.Say(1, use);
    }
    battle.Live(one.kept);
    battle.Seat(2).place = Ahead(battle.Seat(1).place, one.away);
    battle.Say(1, TCM_ITEM_HIT{.bulletId = bullet, .targetType = one.met, .targetId = 2});
    battle.Live(2);  // by then it has arrived
    EXPECT_EQ(battle.Seat(2).buffs.empty(), !one.hits) << bullet;
  }
}

// Takes boxes until each kind of item has been used.
TEST_F(RaceItemRulesTest, AllItemsWork) {
  std::set<int> used;
  // The limit of 60 ends the loop if a kind never turns up; the count after the loop then fails.
  for (int tries = 0; tries < 60 && used.size() < 4; ++tries) {
    const auto boxes = Boxes();
    ASSERT_FALSE(boxes.empty());
    const std::vector<int> items = Take(1, boxes.front());
    ASSERT_EQ(items.size(), 1u);
    const std::size_t traps = battle.battle->Traps().size(), buffs = battle.Seat(1).buffs.size();
    TCM_USE_ITEM use{.bulletId = 100 + tries, .itemId = items[0], .targetType = EHitTargetTypeVehicle, .targetId = 2};
    use.pos.Make();
    battle.Say(1, use);
    battle.Say(1, use);  // the second request is ignored
    EXPECT_EQ(battle[2].Last<TSM_USE_ITEM>().itemId, items[0]);
    if (used.insert(items[0]).second) {
      // A missile changes nothing on the user's side, so it is checked by its hit below. Other
      // items must lay a trap or buff their user.
      const bool missile = items[0] == 1, laid = battle.battle->Traps().size() > traps,
                 buffed = battle.Seat(1).buffs.size() > buffs;
      EXPECT_TRUE(missile || laid || buffed) << "item " << items[0];
      if (missile) {  // it flies 80 metres in a little more than a second, also if its hit is reported at once
        battle.Seat(2).place = Ahead(battle.Seat(1).place, 80);
        battle.Say(1, TCM_ITEM_HIT{.bulletId = use.bulletId, .targetType = EHitTargetTypeVehicle, .targetId = 2});
        // No buff after 0.8 s, but one after 1.3 s in all: the flight time counts from the use of
        // the item, not from the report.
        battle.Run(0.8);
        EXPECT_TRUE(battle.Seat(2).buffs.empty());
        battle.Run(0.5);
        EXPECT_EQ(battle[2].Last<TSM_ADD_BUFFER>().buffers.at(0).StdBufferID, kThrown);
      }
    }
    battle.Live(3);
  }
  EXPECT_EQ(used.size(), 4u);
}
