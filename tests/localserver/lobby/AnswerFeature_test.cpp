// Responses to requests that cost something reach players even if their connection drops first or the server restarts.
#include "localserver/garage/Bag.h"
#include "localserver/garage/Equips.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_EQUIP_FORGE.h"
#include "protocol/PROTO_ROOM_MAIN.h"
#include "protocol/PROTO_SHOP.h"
#include "tests/rig/Items.h"
#include "tests/rig/KeptWorld.h"

namespace answer_feature_test {

using namespace localserver;
using namespace PROTO_CMD_TYPE;
using namespace PROTO_EQUIP_FORGE;
using namespace PROTO_ITEMPACK;
using namespace PROTO_SHOP;

constexpr std::uint32_t kSchool = 2003, kTanks = 17, kLastGun = 25001;

// Ann gets the rank and goods that the paid requests below use up, five crates among them. Do also
// drops the messages about these gifts, so that later counts start from nothing.
struct Answers : KeptWorld {
  Answers() {
    Do([](const Player& her) {
      her.SetLevel(20);
      her.Give({{kSilver, 900'000}, {kScrap, 900}, {kCrate, 5}});
    });
  }
  // Runs the work as one step of the lobby, then settles and clears what the client has received,
  // so that Times counts later messages alone. If the step fails, the assertion leaves Do before
  // that.
  void Do(const std::function<void(const Player&)>& work) {
    ASSERT_TRUE(world->lobby.Do("a test", [&] { work(Her()); }));
    ann->Settle();
    ann->Forget();
  }
  std::int64_t Stored() { return world->db.First<std::int64_t>("SELECT COUNT(*) FROM answer").value_or(0); }

  // The server commits the request, and the connection drops before the response arrives.
  template <class T> void AskAndDrop(T request) {
    // Rows may be left from earlier answers, so the loop waits for the count to grow rather than
    // for a single row. It stops at the first new row, and the client leaves without settling.
    const std::int64_t before = Stored();
    ann->Send(std::move(request));
    for (int i = 0; i < 2000 && Stored() == before; ++i) world->loop->Turn(1);
    EXPECT_GT(Stored(), before);
    ann->Leave();
  }
  void ComeBack(bool restarted = false) {
    if (restarted) return Restart();
    ann->Login();
    ann->Enter();
  }
  template <class T> int Times() {
    ann->Settle();
    return int(std::ranges::count_if(ann->received, [](const MessageObject& one) { return one.Rec<T>() != nullptr; }));
  }
};

TEST_F(Answers, ResultsOfPaidRequestsAreSentAfterReconnecting) {
  for (const bool restarted : {false, true}) {
    SCOPED_TRACE(restarted);
    AskAndDrop(TCM_LOTTERY_REQUEST{.shop_id = kSchool, .item_id = kTanks});
    ComeBack(restarted);
    EXPECT_EQ(Times<TSM_LOTTERY_RESULT>(), 1);
    const auto crates = Bag::All(Her());
    const auto crate = std::ranges::find(crates, kCrate, &Bag::Stack::item);
    ASSERT_NE(crate, crates.end());
    AskAndDrop(TCM_ITEM_USE{.ItemID = crate->id, .Num = 1});
    ComeBack(restarted);
    EXPECT_EQ(Times<TSM_LOTTERY_RESULT>(), 0) << "it was confirmed";
    EXPECT_EQ(Times<TSM_ITEMPACK_COLLECT_END>(), 1);
    EXPECT_GT(Times<TSM_ITEMPACK_AUTO_ADD>(), 0);
    // Both answers have arrived by now. A confirmed one loses its row, so the second round starts
    // with an empty table again.
    EXPECT_EQ(Stored(), 0);
  }
}

// The next response gets the number of the one that was undone. It must wait for its own player.
TEST_F(Answers, OfAFailedStepConfirmNoOther) {
  bool hasFailed = false;
  world->lobby.OnEntered([&hasFailed](Player& player) {
    // std::exchange returns false on the first entry alone, so that one fails after its answer,
    // and later entries pass.
    if (std::exchange(hasFailed, true)) return;
    player.Answer(TSM_LOTTERY_RESULT());
    throw std::runtime_error("a test");
  });
  ann->Send(CMD_TYPE_ROOM_MAIN, PROTO_ROOM_MAIN::CM_READY);
  for (int i = 0; i < 2000 && !hasFailed; ++i) world->loop->Turn(1);
  ASSERT_TRUE(hasFailed);
  // Settling in Do gives Ann's client time to confirm. Had the undone answer still reached her,
  // confirming its number would delete the other player's row, and the count would be 0.
  Do([](const Player& her) {
    Player away(her.lobby, her.role + 1);
    away.answersWait = true;
    away.Answer(TSM_LOTTERY_RESULT());
  });
  EXPECT_EQ(Stored(), 1);
}

TEST_F(Answers, ResultsToChooseFromWaitUntilOneIsKept) {
  std::string id;
  Do([&](const Player& her) {
    PROTO_VEHICLE::stEquip gun;
    gun.EquipStdID = kLastGun;
    gun.Rank = gun.Level = 1;
    id = Equips::Add(her, gun).EquipID;
  });
  ann->Send(TCM_UNLOCK_SLOT{.equip_id = id, .slot_index = 1});
  AskAndDrop(TCM_FORGE_LEVEL{.equip_id = id, .slot_index = 1, .is_multi = true});
  // Seeing the list doesn't use it up. It comes once on each of the three entries, with and
  // without a restart, until a choice is made.
  for (const bool restarted : {false, true, false}) {
    ComeBack(restarted);
    EXPECT_EQ(Times<TSM_LEVEL_FORGE_RES_LIST>(), 1);
  }
  const auto rolled = Her().Offered<TSM_LEVEL_FORGE_RES_LIST>();
  ASSERT_TRUE(rolled);
  ASSERT_EQ(rolled->prop_list.size(), 10u);
  // chosen_index counts from 1, so 7 keeps prop_list[6] of the ten results.
  ann->Send(TCM_CHOOSE_FORGE_RES{.equip_id = id, .slot_index = 1, .chosen_index = 7});
  ann->Settle();
  EXPECT_EQ(Equips::Find(Her(), id).EquipForge.front().Prop->Value, rolled->prop_list[6].prop->Value);
  ComeBack();
  EXPECT_EQ(Times<TSM_LEVEL_FORGE_RES_LIST>(), 0);
}

// Nothing is stored for offline players, and a client that never confirms can't fill the table.
TEST_F(Answers, StoredAnswersAreLimited) {
  const Player her = Her();
  ann->Leave();
  for (int i = 0; i < 50; ++i) world->loop->Turn(1);
  ASSERT_TRUE(world->lobby.Do("a gift", [&] { her.Give({kScrap, 1}); }));
  EXPECT_EQ(Stored(), 0);
  ComeBack();
  // The lobby's own Do is called here because the fixture's would settle, and the client could
  // then confirm rows before they are counted. Of 100 answers, 20 rows remain.
  ASSERT_TRUE(world->lobby.Do("many gifts", [&] {
    for (int i = 0; i < 100; ++i) her.Give({kScrap, 1});
  }));
  EXPECT_EQ(Stored(), 20);
}

}  // namespace answer_feature_test
