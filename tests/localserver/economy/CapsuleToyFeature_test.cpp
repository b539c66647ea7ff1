/*
 * Plays the capsule game through a client while its event runs, and checks tickets, stars and
 * prizes. A round gathers stars as long as the same colour is drawn; another colour ends it, and
 * claiming the reward clears it for the next one. If the event ends first, the prize comes by
 * mail. CapsuleToys steps the clock to reach that end, while KeptCapsules restarts the server in
 * the middle of a round. The last test looks at the odds themselves.
 */
#include "localserver/activities/Activities.h"
#include "localserver/economy/Draws.h"
#include "localserver/social/Mails.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_GASHAPON.h"
#include "rules/economy/CapsuleRules.h"
#include "tests/rig/KeptWorld.h"
#include "tests/rig/Purchase.h"
#include "tests/rig/Tables.h"

namespace capsule_toy_feature_test {

using namespace localserver;
using namespace PROTO_GASHAPON;
using PROTO_CMD_TYPE::CMD_TYPE_GASHAPON;

constexpr std::uint32_t kCoins = 2018;

struct CapsuleToys : testing::Test {
  static void SetUpTestSuite() { UseTables(); }
  CapsuleToys() {
    Do([&] {
      ann.SetLevel(30);
      world.lobby.Part<Activities>().Start("capsules", 3600);
    });
  }
  // Messages that the work causes are dropped here, so that a later Await doesn't take one of them
  // for its answer.
  void Do(const std::function<void()>& work) {
    world.lobby.Do("a test", work);
    annsGame.Settle();
    annsGame.Forget();
  }
  std::int64_t Tickets() const { return ann.Count(CapsuleRules::TicketItem()); }
  TSM_GASHAPON_INFO Play(emPlayMode mode) {
    annsGame.Send(TCM_GASHAPON_PLAY{.mode = mode});
    return annsGame.Await<TSM_GASHAPON_INFO>();
  }
  // Any error will do: its number isn't compared.
  void Refuses(auto request) {
    annsGame.Send(std::move(request));
    annsGame.Await<TSM_SEND_ERROR>();
  }
  // The order of these members matters: the clock is replaced before the world starts, and ann can
  // only be looked up once her client is online.
  Clock::Stepped clock;
  World world{std::make_shared<IoLoop>(), {}};
  LobbyClient annsGame{world, "Ann"};
  Player ann = world.lobby.Online().front();
};

TEST_F(CapsuleToys, PlayMoneyBuysTickets) {
  const auto before = Tickets();
  EXPECT_EQ(BuyAs(annsGame, "capsules1"), 0);
  EXPECT_EQ(Tickets(), before + 5);
}

TEST_F(CapsuleToys, ARoundGoesOnWhileTheColourStaysAndPaysWhatItHasReached) {
  Do([&] { ann.Give({CapsuleRules::TicketItem(), 900}); });
  int ended = 0, kept = 0, chosen = 0;
  for (int round = 0; round < 60; ++round) {
    Refuses(TCM_GASHAPON_PLAY{.mode = emPlayMode_Protected});  // nothing to protect yet
    Refuses(TCM_GASHAPON_GET_REWARD{});
    auto now = Play(emPlayMode_Normal);
    const std::uint32_t colour = now.CurGashaponInfo->color;
    EXPECT_FALSE(now.IsEnd);
    EXPECT_EQ(now.StarLevel, now.CurGashaponInfo->star);
    while (!now.IsEnd && now.StarLevel < 7) {
      const auto before = now.StarLevel;
      const auto tickets = Tickets();
      // Odd rounds pay for protection as soon as it is allowed, even rounds never do, so both
      // outcomes of a wrong colour occur.
      const bool safe = round % 2 && before >= CapsuleRules::kSafeFrom;
      now = Play(safe ? emPlayMode_Protected : emPlayMode_Normal);
      // The price depends on the stars before the play, not on those it leads to.
      const auto* price = CapsuleRules::PriceAt(1, int(before));
      EXPECT_EQ(Tickets(), tickets - (safe ? price->ProtectCurrencyNum : price->CurrencyNum));
      EXPECT_EQ(now.IsEnd, now.CurGashaponInfo->color != colour);
      // With 5 stars, 3 more of the same colour give 7, not 8. Another colour leaves 5 if the play
      // was protected, otherwise 1.
      EXPECT_EQ(now.StarLevel, !now.IsEnd ? std::min(before + now.CurGashaponInfo->star, 7u) : safe ? before : 1);
      ended += now.IsEnd;
      kept += now.IsEnd && safe;
    }
    Refuses(TCM_GASHAPON_PLAY{});
    const bool top = now.StarLevel == 7;
    // Only the top level offers a choice, counted from 1: there 4 is accepted below, while 5 or no
    // choice is refused. With fewer stars the index has to be 0.
    Refuses(TCM_GASHAPON_GET_REWARD{.ChooseIndex = top ? 5u : 1u});
    if (top) Refuses(TCM_GASHAPON_GET_REWARD{});
    const auto coins = ann.Count(kCoins);
    annsGame.Send(TCM_GASHAPON_GET_REWARD{.ChooseIndex = top ? 4u : 0u});
    const auto paid = annsGame.Await<TSM_GASHAPON_INFO>();
    EXPECT_EQ(paid.StarLevel, 0u);
    EXPECT_TRUE(paid.IsGetReward);
    EXPECT_GT(ann.Count(kCoins), coins);
    chosen += top;
  }
  // The draws are random, so this makes sure that lost, protected and complete rounds have all
  // been seen.
  EXPECT_GT(ended, 0);
  EXPECT_GT(kept, 0);
  EXPECT_GT(chosen, 0);
}

TEST_F(CapsuleToys, TicketsComeEachDayAndOnceForReadingHowItWorks) {
  clock.Advance(1);
  LobbyClient again{world, "Ann"};
  again.Settle();
  EXPECT_EQ(Tickets(), 2);
  // The first reading adds 3 to the 2 tickets of the day. The second is answered too, but with 0,
  // and the count stays at 5.
  for (const std::uint32_t gift : {3u, 0u}) {
    again.Send(CMD_TYPE_GASHAPON, CM_GASHAPON_CLOSE_TIPS);
    EXPECT_EQ(again.Await<TSM_SEND_GIFT_RES>().count, gift);
    EXPECT_EQ(Tickets(), 5);
  }
}

TEST_F(CapsuleToys, ARoundThatTheEventEndsIsPaidByMail) {
  Do([&] { ann.Give({CapsuleRules::TicketItem(), 9}); });
  Play(emPlayMode_Normal);
  const std::size_t mails = world.lobby.Part<Mails>().Of(ann.role).size();
  // The event was started for 3600 seconds, so it is over now.
  clock.Advance(3700);
  ASSERT_TRUE(annsGame.Until([&] { return world.lobby.Part<Mails>().Of(ann.role).size() > mails; }));
  Refuses(TCM_GASHAPON_PLAY{});
  Refuses(TCM_GASHAPON_GET_REWARD{});
}

TEST_F(CapsuleToys, TheMailHasAPrizeThatThePlayerDoesntOwn) {
  std::vector<std::uint32_t> choice;
  for (const ItemCount& one : CapsuleRules::ChoicesOf(*CapsuleRules::AwardAt(1, CapsuleRules::kTopLevel)))
    choice.push_back(std::uint32_t(one.id));
  Do([&] { ann.Give(Items{{choice.at(0), 1}, {CapsuleRules::TicketItem(), 900}}); });
  // Ended rounds are claimed, which sets the stars back to 0, until one reaches the top. That one
  // stays unclaimed, so the mail has to choose the prize.
  for (TSM_GASHAPON_INFO now; now.StarLevel < CapsuleRules::kTopLevel;) {
    now = Play(now.StarLevel >= CapsuleRules::kSafeFrom ? emPlayMode_Protected : emPlayMode_Normal);
    if (!now.IsEnd) continue;
    annsGame.Send(TCM_GASHAPON_GET_REWARD{});
    now = annsGame.Await<TSM_GASHAPON_INFO>();
  }
  const std::size_t mails = world.lobby.Part<Mails>().Of(ann.role).size();
  clock.Advance(3700);
  ASSERT_TRUE(annsGame.Until([&] { return world.lobby.Part<Mails>().Of(ann.role).size() > mails; }));
  bool found = false;
  for (const Mails::Record& mail : world.lobby.Part<Mails>().Of(ann.role))
    for (const auto& one : mail.items) {
      EXPECT_NE(one.id, choice[0]) << "she has it";
      found |= one.id == choice[1];
    }
  EXPECT_TRUE(found);
}

struct KeptCapsules : KeptWorld {
  static void SetUpTestSuite() { UseTables(); }
};

TEST_F(KeptCapsules, ARoundOutlivesTheServer) {
  world->lobby.Do("a test", [&] {
    Her().SetLevel(30);
    Her().Give({CapsuleRules::TicketItem(), 900});
    world->lobby.Part<Activities>().Start("capsules", 36000);
  });
  ann->Settle();
  ann->Forget();
  std::uint32_t stars = 0;
  // Stops in an open round with 3 to 6 stars. A round that ended or reached 7 is claimed and a new
  // one begun, since it couldn't go on after the restart.
  while (stars < 3 || stars == 7) {
    ann->Send(TCM_GASHAPON_PLAY{.mode = stars >= CapsuleRules::kSafeFrom ? emPlayMode_Protected : emPlayMode_Normal});
    const auto now = ann->Await<TSM_GASHAPON_INFO>();
    stars = now.StarLevel;
    if (!now.IsEnd && stars < 7) continue;
    // At 7 stars the comparison gives index 1, the first choice; otherwise 0, for no choice.
    ann->Send(TCM_GASHAPON_GET_REWARD{.ChooseIndex = stars == 7});
    stars = ann->Await<TSM_GASHAPON_INFO>().StarLevel;
  }
  Restart();
  const auto coins = Her().Count(kCoins);
  // What the server sent before this claim must not be mistaken for its answer.
  ann->Settle();
  ann->Forget();
  ann->Send(TCM_GASHAPON_GET_REWARD{});
  EXPECT_TRUE(ann->Await<TSM_GASHAPON_INFO>().IsGetReward);
  EXPECT_EQ(Her().Count(kCoins) - coins, CapsuleRules::AwardAt(1, int(stars))->FixedBonusNum1);
}

// The screen relies on this order.
TEST_F(CapsuleToys, TheLastLineOfTheOddsIsAnotherColour) {
  // Each number of stars has its own odds, from "capsules1" on. The top level is left out because
  // no play follows it.
  for (int stars = 1; stars < CapsuleRules::kTopLevel; ++stars) {
    const auto odds = world.lobby.Part<Draws>().OddsOf(ann, Format("capsules{0}", stars));
    EXPECT_EQ(odds.back().row, 4u);
    EXPECT_GT(odds.back().share, 0.2);
    EXPECT_LT(odds.back().share, 0.5);
  }
}

}  // namespace capsule_toy_feature_test
