/*
 * Checks the crew mainly through a client-side copy that is built from nothing but the server's
 * messages. One test fires thousands of random requests, valid and invalid, and demands after each
 * that every place has exactly one active member; a new log-in must then give the same crew. The
 * others follow exact costs, a crew without room, and the gain of a finished crew in battle.
 */
#include "localserver/garage/Garage.h"
#include "localserver/social/Mails.h"
#include "protocol/PROTO_MEMBER.h"
#include "rules/growth/VehicleSetup.h"
#include "tables/rows_crew.h"
#include "tables/store.h"
#include "tests/rig/BattleGain.h"
#include "tests/rig/LobbyClient.h"

#include <map>
#include <random>

namespace crew_feature_test {  // named, since neighbouring tests use the same names for other records

using namespace localserver;
using namespace PROTO_MEMBER;

constexpr std::uint32_t kLeaflet = 16001, kDiary = 16005, kBadge = 6101;

// The crew as the client knows it from the server's messages.
struct Known {
  std::map<std::string, TMember> crew;
  // The first message not yet applied. Hear continues from here, so the client's list may only
  // grow between two calls on the same Known.
  std::size_t received = 0;

  // Applies messages in the order of arrival, since later ones refer to members that earlier ones
  // added. A member added twice or removed while unknown fails the test.
  void Hear(const LobbyClient& client) {
    for (; received < client.received.size(); ++received) {
      const MessageObject& message = client.received[received];
      if (const auto list = message.Rec<TSM_MEMBER_LIST>()) {
        for (const TMember& one : list->List) EXPECT_TRUE(crew.emplace(one.MemberID, one).second) << "doubled";
      }
      if (const auto added = message.Rec<TSM_MEMBER_ADD>()) {
        EXPECT_TRUE(crew.emplace(added->Member->MemberID, *added->Member).second) << "doubled";
      }
      if (const auto gone = message.Rec<TSM_MEMBER_DEL>()) {
        EXPECT_EQ(crew.erase(gone->MemberID), 1u);
      }
      if (const auto risen = message.Rec<TSM_MEMBER_LEVELUP>()) {
        // at() throws for an unknown id, so news about a member that the client was never told of
        // can't pass unnoticed.
        crew.at(risen->MemberID).Level = risen->Level;
        crew.at(risen->MemberID).Exp = risen->Exp;
      }
      if (const auto risen = message.Rec<TSM_MEMBER_STAGEUP>()) crew.at(risen->MemberID).Stage = risen->Stagr;
      // The message names the new active member but not the one relieved, so everyone in the same
      // place is cleared first and the chosen one set last.
      if (const auto chosen = message.Rec<TSM_MEMBER_SELECT>()) {
        for (auto& [id, one] : crew)
          if (PlaceOf(one) == PlaceOf(crew.at(chosen->MemberID))) one.Select = false;
        crew.at(chosen->MemberID).Select = true;
      }
    }
  }
  // Members compete for a place when both vehicle type and role agree; in each such place one of
  // them is active.
  static std::pair<int, int> PlaceOf(const TMember& member) {
    const auto& row = *GetMetaData<StdMember>(member.MemberStdID);
    return {row.ship_type, row.membertype};
  }
  // Puts the compared fields of each member into a string, so that two crews can be checked with
  // one comparison and a difference is readable.
  std::map<std::string, std::string> Received() const {
    std::map<std::string, std::string> all;
    for (const auto& [id, one] : crew)
      all[id] = Format("{0} {1} {2} {3} {4}", one.MemberStdID, one.Exp, one.Level, one.Stage, one.Select);
    return all;
  }
};

TEST(CrewFeature, NoRequestLosesOrDuplicatesMembers) {
  World world{std::make_shared<IoLoop>(), {}};
  LobbyClient ann(world, "Ann");
  Player player = world.lobby.Online().front();
  // Running the cheat twice adds 48 members each time, which gives 16 + 96 = 112 and enough of the
  // same kind to spend on promotions.
  world.lobby.Do("a rise", [&] {
    player.SetLevel(5);
    (*world.lobby.FindCheat("crew"))(player, {});
    (*world.lobby.FindCheat("crew"))(player, {});
    player.Give({{kLeaflet, 3000}, {kDiary, 60}, {kBadge, 600}});
  });
  ann.Settle();
  Known known;
  known.Hear(ann);
  ASSERT_EQ(known.crew.size(), 16u + 2 * 48);

  // The fixed seed makes a failing series of requests repeatable.
  std::mt19937 random(7);
  const auto below = [&random](std::size_t end) { return std::size_t(random() % end); };
  // One pick in twelve is an id that doesn't exist, either a made-up or an empty one. The crew
  // must not be empty here, or below would divide by zero.
  const auto anybody = [&]() -> std::string {
    if (below(12) == 0) return below(2) ? "nobody" : "";
    return std::next(known.crew.begin(), std::ptrdiff_t(below(known.crew.size())))->first;
  };
  // Takes about half of those of the same kind, possibly the member itself. The test with contains
  // comes first because operator[] would add an empty member to the copy for an unknown id.
  const auto alike = [&](const std::string& id) {  // others of the same kind, and sometimes any member
    std::vector<std::string> some;
    for (const auto& [other, one] : known.crew)
      if (known.crew.contains(id) && one.MemberStdID == known.crew[id].MemberStdID && below(2)) some.push_back(other);
    if (below(4) == 0) some.push_back(anybody());
    return some;
  };
  std::map<std::size_t, int> answered;
  for (int i = 0; i < 10000; ++i) {
    const std::string id = anybody();
    // Dismissals make up one request in twenty, the other three kinds share the rest, so the crew
    // isn't used up early.
    const std::size_t request = below(20) == 0 ? 3 : below(3), before = ann.received.size();
    if (request == 0) ann.Send(TCM_MEMBER_SELECT{.MemberID = id});
    // Up to eight leaflets and perhaps one diary. In one case of nine a badge takes the diary's
    // place, and a count may be 0.
    if (request == 1)
      ann.Send(TCM_MEMBER_LEVELUP{
          .MemberID = id,
          .List = {{kLeaflet, std::uint32_t(below(9))}, {below(9) ? kDiary : kBadge, std::uint32_t(below(2))}}});
    if (request == 2)
      ann.Send(TCM_MEMBER_STAGEUP{.MemberID = id, .MemberIDs = below(2) ? alike(id) : std::vector<std::string>()});
    // Names the same member twice; if both were carried out, the second removal would fail in
    // Hear.
    if (request == 3) ann.Send(TCM_MEMBER_DISMISS{.MemberID = {id, id}});
    // Every request must bring at least one message, be it a result or an error.
    ASSERT_TRUE(ann.Until([&] { return ann.received.size() > before; }));
    if (i % 16 == 0) ann.Settle();
    for (std::size_t news = before; news < ann.received.size(); ++news)
      answered[request] += ann.received[news].Rec<TSM_ERROR>() ? 0 : 1;
    known.Hear(ann);
    // Adding false still creates the entry, so a place without an active member shows up as 0. A
    // place without any member is missing altogether, which the size of 16 catches.
    std::map<std::pair<int, int>, int> serving;
    for (const auto& [other, one] : known.crew) serving[Known::PlaceOf(one)] += one.Select;
    ASSERT_EQ(serving.size(), 16u);
    for (const auto& [place, count] : serving)
      ASSERT_EQ(count, 1) << "of kind " << place.first << ", place " << place.second;
  }
  // Guards against a run in which one kind of request was nearly always refused and so proved
  // little.
  for (std::size_t request = 0; request < 4; ++request) EXPECT_GT(answered[request], 5) << "request " << request + 1;
  // Late messages have to be in the copy before it is compared.
  ann.Settle();
  known.Hear(ann);

  ann.Leave();
  ann.Login();
  ann.Enter();
  ann.Settle();
  // Starts from the first message, so the comparison rests on what the server sends at log-in and
  // not on what was known before.
  Known again;
  again.Hear(ann);
  EXPECT_EQ(again.Received(), known.Received()) << "after a new log-in";
}

TEST(CrewFeature, TrainingTakesNoMoreThanIsNeededAndLeavingReturnsAPart) {
  World world{std::make_shared<IoLoop>(), {}};
  LobbyClient ann(world, "Ann");
  Player player = world.lobby.Online().front();
  const auto list = ann.Await<TSM_MEMBER_LIST>().List;
  ASSERT_EQ(list.size(), 16u);
  const std::string first = list.front().MemberID;
  ann.Send(TCM_MEMBER_SELECT{.MemberID = first});
  ann.Await<TSM_ERROR>();  // below the rank that unlocks the feature
  world.lobby.Do("a rise", [&] {
    player.SetLevel(5);
    player.Give({{kLeaflet, 200}, {kBadge, 15}, {6001, 2}});
  });
  const std::string added = ann.Await<TSM_MEMBER_ADD>().Member->MemberID;
  // A leaflet is worth 50 points. Three make 150: 100 lead to level 2 and 50 remain.
  ann.Send(TCM_MEMBER_LEVELUP{.MemberID = first, .List = {{kLeaflet, 3}}});
  const auto risen = ann.Await<TSM_MEMBER_LEVELUP>();
  EXPECT_EQ(risen.Level, 2u);
  EXPECT_EQ(risen.Exp, 50u);
  // Level 10 needs 4,500 points in all, or 90 leaflets. Three are already used, so 87 of the 190
  // offered are taken.
  ann.Send(TCM_MEMBER_LEVELUP{.MemberID = first, .List = {{kLeaflet, 190}}});
  EXPECT_EQ(ann.Await<TSM_MEMBER_LEVELUP>().Level, 10u);
  EXPECT_EQ(player.Count(kLeaflet), 200 - 90);  // 4,500 points
  // The second stage costs five badges, 15 - 10.
  ann.Send(TCM_MEMBER_STAGEUP{.MemberID = first});
  EXPECT_EQ(ann.Await<TSM_MEMBER_STAGEUP>().Stagr, 2u);
  EXPECT_EQ(player.Count(kBadge), 10);

  // Here another member of the same kind pays instead of badges, so their number stays at 10.
  ann.Send(TCM_MEMBER_STAGEUP{.MemberID = first, .MemberIDs = {added}});
  EXPECT_EQ(ann.Await<TSM_MEMBER_STAGEUP>().Stagr, 3u);
  EXPECT_EQ(player.Count(kBadge), 10);
  ann.Send(TCM_MEMBER_DISMISS{.MemberID = {first}});
  ann.Await<TSM_ERROR>();  // active members can't leave
  // Two were given and one was spent above, so one of the starting crew counts here too. The
  // refused dismissal has taken nobody.
  EXPECT_EQ(player.Count(6001), 2);
}

// Ranks also give crew members. A player whose crew is full must still get the new rank, or the rewards of everyone in
// that battle would fail.
TEST(CrewFeature, MembersWithoutRoomWaitInTheMail) {
  World world{std::make_shared<IoLoop>(), {}};
  LobbyClient ann(world, "Ann");
  Player player = world.lobby.Online().front();
  // Brings the 16 starting members to 500, the limit of a crew. Rows go straight into the table,
  // which spares 484 separate gifts.
  for (int i = 0; i < 484; ++i)
    world.db.Run("INSERT INTO crew (role, member, exp, level, stage) SELECT role, member, 0, 1, 1 FROM crew LIMIT 1");
  const auto people = [&] { return world.db.First<int>("SELECT COUNT(*) FROM crew").value_or(0); };
  ASSERT_EQ(people(), 500);
  EXPECT_TRUE(world.lobby.Do("a rank with crew members", [&] { player.SetLevel(6); }));
  EXPECT_EQ(player.Level(), 6u);
  EXPECT_TRUE(world.lobby.Do("two more", [&] { player.Give({6001, 2}); }));
  EXPECT_EQ(people(), 500);
  // The latest gift is in front, and both members share one entry with a count of 2.
  const auto mail = world.lobby.Part<Mails>().Of(player.role).front();
  EXPECT_EQ(mail.template_, kNoRoomMail);
  EXPECT_EQ(mail.items.at(0).id, 6001u);
  EXPECT_EQ(mail.items.at(0).count, 2u);
}

// Upgrade budget: 2 % for hit points, armour and damage, 8 % for other values.
TEST(CrewFeature, AFinishedCrewKeepsToItsBudget) {
  TableSet::Publish(std::make_unique<TableSet>("build/data/tables"));
  const VehicleSetup alone = FactorySetup(110024);
  // Starts as a copy of the bare vehicle, so the crew added below is the only difference between
  // the two.
  VehicleSetup crewed = alone;
  for (const StdMember& row : GetMetaDataMap<StdMember>())
    if (row.ship_type == 1 && row.memberstar == 5)
      crewed.All<TMember>().push_back({.MemberStdID = std::uint32_t(row.memberid),
                                       .Level = std::uint32_t(row.max_level),
                                       .Stage = std::uint32_t(row.max_stage)});
  ASSERT_EQ(crewed.All<TMember>().size(), 4u);
  const auto ratio = [&](std::uint32_t property, int slot) { return BattleGain(crewed, alone, property, slot); };
  // Checked from both sides: a share of 1.02 accepts 1.01 to 1.03, so a crew that gives too little
  // fails as well.
  for (const auto& [property, share] :
       std::map<std::uint32_t, double>{{1, 1.02}, {3, 1.02}, {6, 1.08}, {8, 1.08}, {10, 1.08}, {182, 1.08}})
    EXPECT_NEAR(ratio(property, 0), share, 0.01) << property;
  EXPECT_NEAR(ratio(501, 1) / ratio(506, 1), 1.02, 0.002) << "damage a second";
}

}  // namespace crew_feature_test
