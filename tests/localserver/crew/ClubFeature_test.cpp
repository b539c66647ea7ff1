/*
 * Gives presents to members of the club until they are friends, takes friends into the crew and
 * draws from the lottery, all through a client's requests to a lobby. Club.Do() prepares levels,
 * items and database rows on the lobby's side, then clears the client's messages, so that a later
 * Await() sees only answers to the test's own requests. Friendship, the day's gifts and the silver
 * carry over from step to step within a test, so the order of the steps matters.
 */
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_MEMBER.h"
#include "protocol/PROTO_MEMBER_CLUB.h"
#include "rules/crew/MemberRules.h"
#include "rules/lobby/Errors.h"
#include "tests/rig/LobbyClient.h"

namespace club_feature_test {

using namespace localserver;
using namespace PROTO_CMD_TYPE;
using namespace PROTO_MEMBER_CLUB;

// a member of the club; not a member; friendship needed
constexpr std::uint32_t kSpecialist = 4105, kRecruit = 4101, kKnow = 300;
// gifts that the specialist likes, neither likes nor dislikes, and dislikes
constexpr std::uint32_t kBadge = 6101;
constexpr std::uint32_t kLiked = 6210, kOrdinary = 6204, kDisliked = 6207;

// The members depend on their order: Ann has to be connected to the world before Online().front()
// can find her player.
struct Club {
  World world{std::make_shared<IoLoop>(), {}};
  LobbyClient ann{world, "Ann"};
  Player player = world.lobby.Online().front();
  Club() {
    Do([&] {
      player.SetLevel(14);
      for (std::uint32_t gift = 6201; gift <= 6215; ++gift) player.Give({gift, 100});
    });
  }
  void Do(const std::function<void()>& work) {
    world.lobby.Do("a test", work);
    // Messages caused by the work may still be on their way; they have to arrive before they can
    // be forgotten.
    ann.Settle();
    ann.Forget();
  }
  void Give(std::vector<TPRESENT_GIFT_ITEM> gifts, std::uint32_t member = kSpecialist) {
    ann.Send(TCM_PRESENT_GIFT{.memberId = member, .giftList = std::move(gifts)});
  }
};

TEST(ClubFeature, GiftsCountAsTheyAreLikedAndNoMoreThanADayAllows) {
  Club club;
  club.Give({{kLiked, 2}, {kOrdinary, 1}, {kDisliked, 1}});
  auto message = club.ann.Await<TSM_UPDATE_MEMBER_INFO>();
  // 20 for each liked gift, 10 for an ordinary and 5 for a disliked one: 55.
  EXPECT_EQ(message.memberInfo->progress, 2 * 20 + 10 + 5u);
  EXPECT_EQ(message.remainderPresent, 6u);
  // More than the 6 that are left today, a sum that wraps around to 1 in 32 bits, none of a gift,
  // an item that is no gift, an empty list, somebody outside the club, and no member at all.
  const struct {
    std::vector<TPRESENT_GIFT_ITEM> gifts;
    std::uint32_t member;
  } kRefused[] = {{{{kLiked, 7}}, kSpecialist},
                  {{{kLiked, 4294967295u}, {kLiked, 2}}, kSpecialist},
                  {{{kLiked, 0}}, kSpecialist},
                  {{{1000, 1}}, kSpecialist},
                  {{}, kSpecialist},
                  {{{kLiked, 1}}, kRecruit},
                  {{{kLiked, 1}}, 0}};
  for (const auto& wanted : kRefused) {
    club.Give(wanted.gifts, wanted.member);
    EXPECT_GT(club.ann.Await<TSM_SEND_ERROR>().errorNo, 0u);
  }
  // Only the first two were taken; a refused request costs nothing, not even part of its list.
  EXPECT_EQ(club.player.Count(kLiked), 98);
  // Exactly what the day still allows, so the refused requests haven't used up any of it.
  club.Give({{kLiked, 6}});
  EXPECT_EQ(club.ann.Await<TSM_UPDATE_MEMBER_INFO>().remainderPresent, 0u);
}

TEST(ClubFeature, AFriendComesAlongOnceForEachFriendship) {
  Club club;
  club.ann.Send(TCM_TAKE_MEMBER{.memberId = kSpecialist});
  EXPECT_GT(club.ann.Await<TSM_SEND_ERROR>().errorNo, 0u) << "no friend yet";
  club.Do(
      [&] { club.player.db.Run("INSERT INTO friendship VALUES (?, ?, ?)", club.player.role, kSpecialist, kKnow - 1); });
  // From 299, the first liked gift would lead to 319 and is cut off at 300. The other nine stay
  // with the player and don't count for the day.
  club.Give({{kLiked, 5}, {kOrdinary, 5}});
  const auto message = club.ann.Await<TSM_UPDATE_MEMBER_INFO>();
  EXPECT_EQ(message.memberInfo->progress, kKnow) << "no more than a friend";
  EXPECT_EQ(message.remainderPresent, 9u);
  EXPECT_EQ(club.player.Count(kLiked), 99) << "one was enough";
  club.ann.Send(TCM_TAKE_MEMBER{.memberId = kSpecialist});
  // The first request uses up the friendship, whose progress falls back to 0, so the second one is
  // refused.
  club.ann.Send(TCM_TAKE_MEMBER{.memberId = kSpecialist});
  EXPECT_EQ(club.ann.Await<PROTO_MEMBER::TSM_MEMBER_ADD>().Member->MemberStdID, kSpecialist);
  EXPECT_EQ(club.ann.Await<TSM_UPDATE_MEMBER_INFO>().memberInfo->progress, 0u);
  EXPECT_GT(club.ann.Await<TSM_SEND_ERROR>().errorNo, 0u) << "they have come along already";
}

TEST(ClubFeature, AFriendStaysAFriendWhileTheCrewIsFull) {
  Club club;
  club.Do([&] {
    club.player.db.Run("INSERT INTO friendship VALUES (?, ?, ?)", club.player.role, kSpecialist, kKnow);
    // Filled with as many rows as a crew may have, so it is full whoever was in it before.
    for (int i = 0; i < MemberRules::kMostMembers; ++i)
      club.player.db.Run("INSERT INTO crew (role, member, exp, level, stage) VALUES (?, ?, 0, 1, 1)", club.player.role,
                         kRecruit);
  });
  const auto badges = club.player.Count(kBadge);
  club.ann.Send(TCM_TAKE_MEMBER{.memberId = kSpecialist});
  EXPECT_EQ(club.ann.Await<TSM_SEND_ERROR>().errorNo, eCrew_Full);
  // The refusal comes before anything is handed over or taken away.
  EXPECT_EQ(club.player.Count(kBadge), badges);
  club.Do([&] { club.player.db.Run("DELETE FROM crew WHERE role = ? AND place IS NULL", club.player.role); });
  // No new gifts are needed: the friendship outlasted the refusal.
  club.ann.Send(TCM_TAKE_MEMBER{.memberId = kSpecialist});
  EXPECT_EQ(club.ann.Await<PROTO_MEMBER::TSM_MEMBER_ADD>().Member->MemberStdID, kSpecialist);
}

TEST(ClubFeature, FriendsThankAndTheDrawBringsGiftsForMore) {
  Club club;
  int thanks = 0;
  for (int day = 0; day < 60; ++day) {
    // Clears the day's count of gifts in place of waiting for a new day.
    club.Do([&] { club.player.Tally("club.gifts", Period::Day) = 0; });
    club.Give({{kDisliked, 1}}, 4103);
    club.ann.Await<TSM_UPDATE_MEMBER_INFO>();
    // Thanks come only on some days, so they can't be awaited. Do() has dropped the messages of
    // the day before, and what is counted is today's alone.
    club.ann.Settle();
    thanks += club.ann.Received(CMD_TYPE_MEMBER_CLUB, SM_MEMBER_RETURN_GIFTS);
  }
  // Chance decides, about one time in four; 6 to 24 of 60 are accepted.
  EXPECT_NEAR(thanks, 15, 9);
  auto silver = club.player.Count(2002);
  for (const int price : {0, 2000, 4000, 6000, 8000}) {
    // Fills the silver up to 20000 before each draw: after the one for 4000, 16000 are left and
    // 4000 are added.
    club.Do([&] { club.player.Give({2002, 20000 - silver}); });
    silver = club.player.Count(2002);
    club.ann.Send(TCM_LOTTERY_REQUEST());
    club.ann.Await<TSM_LOTTERY_INFO>();
    EXPECT_EQ(silver - club.player.Count(2002), price);
    silver = club.player.Count(2002);
  }
  // 12000 silver are left after the draw for 8000, more than any price so far, yet a sixth draw is
  // refused.
  club.ann.Send(TCM_LOTTERY_REQUEST());
  EXPECT_GT(club.ann.Await<TSM_SEND_ERROR>().errorNo, 0u);
}

}  // namespace club_feature_test
