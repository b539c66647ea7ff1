/*
 * Checks that fuel given by friends reaches its receiver by mail when the friendship or the
 * giver's account ends, and that the daily limit of ten gifts holds there too. Both tests take all
 * mail and compare the fuel before and after. They start a new day by setting the tally of gifts
 * back to 0.
 */
#include "localserver/economy/Fuel.h"
#include "localserver/social/Mails.h"
#include "protocol/PROTO_FRIEND.h"
#include "tests/rig/LobbyClient.h"

namespace fuel_gifts_test {

using namespace localserver;
using namespace PROTO_FRIEND;

// The first players of a server are friends from the start.
TEST(FuelGifts, TheLastOneComesByMailWhenAFriendshipEnds) {
  World world{std::make_shared<IoLoop>(), {}};
  LobbyClient ann{world, "Ann"}, ben{world, "Ben"};
  const Player receiver = world.lobby.Online().at(0);
  const auto claimed = [&] {
    const std::int64_t before = receiver.Count(Fuel::Item());
    world.lobby.Do("mail", [&] { world.lobby.Part<Mails>().TakeAll(receiver); });
    return receiver.Count(Fuel::Item()) - before;
  };
  ben.Send(TCM_FRIEND_SEND_GIVE{.ReceRoles = {receiver.Uid()}});
  const std::string giver = ann.Await<TSM_FRIEND_RECE_GIVE>().SendRole->sendRoleID;
  // This empties the mailbox, so the later differences contain nothing but the gift.
  claimed();
  world.lobby.Do("a day of gifts", [&] { receiver.Tally("friend.gifts", Period::Day) = 10; });
  ben.Send(TCM_FRIEND_DEL{.FriendID = receiver.Uid()});
  ann.Await<TSM_FRIEND_DEL>();
  EXPECT_EQ(claimed(), 0) << "it is the eleventh of this day";
  world.lobby.Do("the next day", [&] { receiver.Tally("friend.gifts", Period::Day) = 0; });
  // The gift that was held back is sent when Ann comes in again on the next day.
  ann.Leave();
  ann.Settle();
  ann.Login();
  ann.Enter();
  ann.Settle();
  EXPECT_EQ(claimed(), 5);
}

// Otherwise new accounts, which become friends at once, would bring any amount.
TEST(FuelGifts, ThoseOfDeletedAccountsCountLikeAnyOther) {
  World world{std::make_shared<IoLoop>(), {}};
  LobbyClient ann{world, "Ann"};
  const Player receiver = world.lobby.Online().at(0);
  for (int i = 0; i < 15; ++i) {
    LobbyClient giver{world, Format("Giver{0}", i)};
    giver.Send(TCM_FRIEND_SEND_GIVE{.ReceRoles = {receiver.Uid()}});
    // The gift must have been accepted before its giver's account goes.
    giver.Await<TSM_FRIEND_SEND_GIVE>();
    giver.DeleteAccount();
  }
  // Taken once for both checks, so the second result includes the first.
  const std::int64_t before = receiver.Count(Fuel::Item());
  const auto claimed = [&] {
    world.lobby.Do("mail", [&] { world.lobby.Part<Mails>().TakeAll(receiver); });
    return receiver.Count(Fuel::Item()) - before;
  };
  // A gift is 5 fuel, so ten of the 15 make 50.
  EXPECT_EQ(claimed(), 50) << "ten a day";
  world.lobby.Do("the next day", [&] { receiver.Tally("friend.gifts", Period::Day) = 0; });
  // This message gives the server an occasion to send the five gifts left: 15 * 5 = 75.
  ann.Send(PROTO_CMD_TYPE::CMD_TYPE_ROOM_MAIN, PROTO_ROOM_MAIN::CM_READY);
  ann.Settle();
  EXPECT_EQ(claimed(), 75) << "the others have waited";
}

}  // namespace fuel_gifts_test
