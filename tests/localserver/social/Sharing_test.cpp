/*
 * Checks what players show to others: pictures, which go in and out over HTTP, and vehicles, which
 * are asked for by messages. Ann is the one who shares and Ben the one who looks. Pictures are
 * posted through her client and read back by handing requests straight to the lobby. Vehicle data
 * is asked for again after each change, because the answer must follow the garage and not the
 * moment of sharing.
 */
#include "localserver/social/Sharing.h"

#include "base/Base64.h"
#include "localserver/battle/Fights.h"
#include "localserver/garage/Garage.h"
#include "localserver/lobby/Accounts.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_SHARE.h"
#include "rules/lobby/Errors.h"
#include "tests/rig/Items.h"
#include "tests/rig/LobbyClient.h"

namespace {

using namespace localserver;
using namespace PROTO_SHARE;

struct SharingTest : testing::Test {
  World world{std::make_shared<IoLoop>(), {}};
  LobbyClient ann{world, "Ann"}, ben{world, "Ben"};
  // Found by name, as two clients are online. Both must be declared above, since the role exists
  // only once Ann has entered.
  const Player player = world.lobby.Of(world.db.First<RoleId>("SELECT id FROM role WHERE name = 'Ann'").value_or(0));

  // Returns the error text of the answer, which is empty if the picture was accepted.
  std::string Post(const std::string& picture, const std::string& login) {
    return TextOf(ann.Ask("/share", {{"login_data", login}, {"picture", ToBase64(picture)}}), "error");
  }
  HttpAnswer Get(const std::string& path) {
    HttpRequest request{};
    request.path = path;
    return world.lobby.Answer(request);
  }
};

TEST_F(SharingTest, SharedPicturesAreShownInTheClub) {
  const std::string login = ann.gateway["login_data"].dump(), picture = "\xff\xd8\xff what she sees \xff\xd9";
  // Gives the silver gained by one request, so the player's starting silver doesn't matter.
  const auto reward = [&] {
    const std::int64_t before = player.Count(kSilver);
    ann.Send(PROTO_CMD_TYPE::CMD_TYPE_SHARE, CM_MOMENT_REWARD);
    ann.Settle();
    return player.Count(kSilver) - before;
  };
  EXPECT_EQ(reward(), 0) << "nothing has been shared";
  // Three refusals: no login, no JPEG markers, and 400,005 bytes where 300 * 1024 = 307,200 is the
  // most. None of them may use up a picture number.
  EXPECT_NE(Post(picture, "{}"), "");
  EXPECT_NE(Post("<html>", login), "");
  EXPECT_NE(Post("\xff\xd8\xff" + std::string(400'000, 'a') + "\xff\xd9", login), "");
  EXPECT_EQ(NewestPicture(world.lobby), 0);
  EXPECT_EQ(Post(picture, login), "");
  // Base64 makes 4 characters of 3 bytes, so 307,200 bytes become 409,600 characters, and the body
  // needs room for its other fields too.
  EXPECT_GT(world.lobby.LongestBody("/share"), ToBase64(std::string(300 * 1024, 'a')).size()) << "the largest picture";
  EXPECT_EQ(reward(), 2000);
  EXPECT_EQ(reward(), 0) << "once a day";
  world.lobby.Part<Accounts>().Ban(player.role, 4'000'000'000);
  EXPECT_NE(Post(picture, login), "") << "she is banned";
  world.lobby.Part<Accounts>().Ban(player.role, 0);
  // Nine more after the first make ten. The post refused during the ban doesn't count, or the last
  // of these would fail.
  for (int i = 1; i < 10; ++i) EXPECT_EQ(Post(picture, login), "");
  EXPECT_NE(Post(picture, login), "") << "ten a day";

  const Json list = ReadJson(Get("/club/list").body)["pictures"];
  ASSERT_EQ(list.size(), 10u);
  EXPECT_EQ(list[0]["name"], "Ann");
  const HttpContent shown = Get("/club/1.jpg").content;
  ASSERT_EQ(shown.size, picture.size());
  // Read in two pieces by offset and length, to show that a later piece starts where the first one
  // ended.
  EXPECT_EQ(shown.read(0, 5) + shown.read(5, shown.size - 5), picture);
  EXPECT_EQ(Get("/club/99.jpg").status, 404);
  ann.DeleteAccount();
  EXPECT_EQ(Get("/club/1.jpg").status, 404) << "her account is deleted";
  // The number stays at the highest one given, though none of her pictures is left.
  EXPECT_EQ(NewestPicture(world.lobby), 10) << "there is nothing new";
}

TEST_F(SharingTest, OthersLookAtAVehicleAsItIsToday) {
  world.lobby.Do("better", [&] { Garage::SetRank(player, kKestrel, 3); });
  ann.Send(TCM_SHARE_VEHICLE{.VehicleStdID = kKestrel});
  ben.Send(TCM_VEHICLE_INFO{.RoleID = player.Uid(), .VehicleStdID = kKestrel});
  const auto message = ben.Await<TSM_VEHICLE_INFO>();
  EXPECT_EQ(message.RoleID, player.Uid());
  EXPECT_EQ(message.Vehicle->Rank, 3u);
  EXPECT_EQ(message.Part.size(), 4u);
  EXPECT_GE(message.Equip.size(), 1u);
  // A vehicle she doesn't have and a player who doesn't exist get the same error.
  for (const auto& [role, vehicle] : {std::pair(player.Uid(), 99u), std::pair(std::string("x"), kKestrel)}) {
    ben.Send(TCM_VEHICLE_INFO{.RoleID = role, .VehicleStdID = vehicle});
    EXPECT_EQ(ben.Await<PROTO_SHARE::TSM_ERROR>().error, eShare_NoVehicle);
  }
  // Asks anew each time, so a change by the owner shows in the next count.
  const auto paints = [&] {
    ben.Send(TCM_VEHICLE_INFO{.RoleID = player.Uid(), .VehicleStdID = kKestrel});
    return ben.Await<TSM_VEHICLE_INFO>().Paint.size();
  };
  world.lobby.Do("a theme",
                 [&] { player.db.Run("INSERT INTO paint_worn VALUES (?, ?, 5, 1501, 0)", player.role, kKestrel); });
  EXPECT_EQ(paints(), 1u);
  ann.Send(PROTO_VEHICLE::TCM_PAINTING_THEME{.VehicleStdID = kKestrel, .UseTheme = false});
  ann.Settle();
  EXPECT_EQ(paints(), 0u) << "its owner has switched it off";
  // This request names no vehicle, so the server has to choose: the one last fought with, or
  // another if there was no battle.
  ben.Send(TCM_RANK_VEHICLE_INFO{.RoleID = player.Uid()});
  EXPECT_EQ(ben.Await<TSM_VEHICLE_RANK_SHARE>().vehicle_info->Vehicle->VehicleStdID, kKestrel) << "no battle yet";
  player.Tally(kLastVehicle, Period::Ever) = kKestrel;
  ben.Send(TCM_RANK_VEHICLE_INFO{.RoleID = player.Uid()});
  EXPECT_GE(ben.Await<TSM_VEHICLE_RANK_SHARE>().vehicle_info->Member.size(), 1u) << "with its crew";
  world.lobby.Do("a cheat", [&] {
    // The cheat takes a Player it may change, and the fixture's is const, hence the copy.
    Player herself = player;
    (*world.lobby.FindCheat("commander"))(herself, {"1", "20", "10"});
  });
  ben.Send(TCM_RANK_VEHICLE_INFO{.RoleID = player.Uid()});
  EXPECT_EQ(ben.Await<TSM_VEHICLE_RANK_SHARE>().vehicle_info->Commander.size(), 1u);
}

}  // namespace
