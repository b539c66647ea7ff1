/*
 * Follows a shared picture from the figures in it to the file and the upload. The first tests feed
 * replies by hand: they check how a vehicle's battles are turned into values, grades and a mark,
 * how the server's parameters switch sharing off, and which picture opens. The last two log in to
 * a local server and run the real exchange, down to reading the QR code back from the saved file.
 * A request must come before its reply, since the client remembers from it what the picture is
 * about.
 */
#include "social/share/ShareUILogic.h"

#include "base/Files.h"
#include "core/state/GlobalDatas.h"
#include "engine/image.h"
#include "engine/qr_code.h"
#include "engine/render/build_list.h"
#include "engine_gl/display.h"
#include "localserver/social/Sharing.h"
#include "resources/ResourcesPathHelper.h"
#include "social/share/ShareMVPUILogic.h"
#include "state/garage/vehicles/VehicleDatas.h"
#include "state/lobby/CustomParams.h"
#include "state/social/share/ShareRequests.h"
#include "state/social/share/ShareSwitches.h"
#include "tests/rig/Items.h"
#include "tests/rig/LobbyRig.h"
#include "tests/rig/PlayerRig.h"
#include "ui/ScreenShot.h"

#include <gtest/gtest.h>

namespace {

using PROTO_SHARE::TSM_VEHICLE_MOMENT;

const TSM_VEHICLE_MOMENT kDone{.VehicleStdID = kKestrel,
                               .UseCount = 10,
                               .AtkCount = 100,
                               .AtkHit = 62,
                               .RaziKill = 31,
                               .Distance = 24'400,
                               .AtkOut = 81'234,
                               .DestroyTree = 1204,
                               .MaxKill = 7};

TEST(SharedVehicle, IsPraisedForItsBestValue) {
  PlayerRig ui;
  const auto figures = ShareUILogic::FiguresOf(kDone);
  // AtkHit 62 of AtkCount 100 makes 62%, AtkOut 81234 over 10 uses makes 8123 without the
  // remainder, and a Distance of 24400 becomes 24 km. UseCount, RaziKill and MaxKill are shown as
  // they are.
  const char* values[] = {"62%", "8123", "24 km", "10", "31", "7"};
  const int grades[] = {1, 1, 1, 0, 1, 0};
  // The loop runs over what FiguresOf returns, so both arrays above must have an entry for each
  // figure, in the same order.
  for (std::size_t i = 0; i < figures.size(); ++i) {
    EXPECT_EQ(figures[i].value, values[i]);
    EXPECT_EQ(figures[i].grade, grades[i]) << figures[i].name;
  }
  EXPECT_EQ(ShareUILogic::MarkOf(figures), "Steady hand");
  TSM_VEHICLE_MOMENT ace = kDone;
  // RaziKill had grade 1 at 31 already, but another value gave the mark. Raising it alone to 50
  // changes the mark.
  ace.RaziKill = 50;
  EXPECT_EQ(ShareUILogic::MarkOf(ShareUILogic::FiguresOf(ace)), "Ace");
  // UseCount and AtkCount are 0 here, so there is nothing to divide by, and no mark is given.
  EXPECT_EQ(ShareUILogic::MarkOf(ShareUILogic::FiguresOf({.VehicleStdID = kKestrel})), "")
      << "the vehicle was never in a battle";
}

TEST(SharedVehicle, TheServerMaySwitchSingleWaysOff) {
  PlayerRig ui;
  // Replaces the whole list of parameters and returns whether sharing as such and the moments are
  // on. Parameter 9 stays the same in all three calls, so the differences come from parameter 8.
  const auto shown = [&](const char* channel) {
    CustomParams::Ins().ListCustomParam = {{.param_id = 8, .param_list = {channel}},
                                           {.param_id = 9, .param_list = {"0"}}};
    return std::pair(ShareManager::GetTotalOnOff(), ShareManager::GetMomentOnOff());
  };
  EXPECT_EQ(shown("1"), std::pair(true, true));
  EXPECT_EQ(shown("2"), std::pair(true, false));
  EXPECT_EQ(shown("0"), std::pair(false, false));
}

TEST(SharedVehicle, TheLastRequestDecidesWhichPictureOpens) {
  PlayerRig ui;
  GlobalDatas::Datas().Name = "HammerAmber99x";
  DepotStageEvent::SendToServerVehicleMoment(kKestrel);
  ui.Receive(TSM_VEHICLE_MOMENT(kDone));
  ui.Step(0.5);
  EXPECT_TRUE(ui.Shown("ShareFrame"));
  EXPECT_EQ(ui.Text("PlayerDes").find("1204") != std::string::npos, true) << ui.Text("PlayerDes");
  // Takes the first picture away, so the second check begins with an empty screen.
  UISubsystem::ClearAllUI();
  // The reply below names the Kestrel again, so it can't tell the two pictures apart; this request
  // for 0 does.
  DepotStageEvent::SendToServerVehicleMoment(0);
  ui.Receive(TSM_VEHICLE_MOMENT{.VehicleStdID = kKestrel, .UseVehicleID = kKestrel});  // servers may name it twice
  ui.Step(0.5);
  EXPECT_TRUE(ui.Shown("PlayerInfoShareFrame"));
}

TEST(SharedVehicle, WearsItsPaintsInThePicture) {
  LobbyRig rig;
  rig.Login("Ann");
  constexpr std::uint32_t kRiverFlag = 1201;
  // Set after the login, which puts the vehicle into the garage; Of would have nothing to return
  // before.
  VehicleDatas::Ins().Of(kKestrel)->PaintIds = {kRiverFlag};
  DepotStageEvent::SendToServerVehicleMoment(kKestrel);
  // The preview and its mast may not exist yet while the picture is being built. That counts as no
  // flag, and Until tries again.
  const auto fliesFlag = [] {
    const Ref<engine::Node> preview = engine::Find("_PreviewVehicle_");
    const Ref<engine::Node> mast = preview ? engine::FindBelow(*preview, "flag_p") : nullptr;
    return mast && !mast->Children().empty();
  };
  EXPECT_TRUE(rig.Until(fliesFlag));
}

TEST(SharedVehicle, TheQrCodeInItsPictureOpensThePageForFriends) {
  LobbyRig rig;
  rig.Login("Ann");
  std::shared_ptr<engine::Texture> last;
  // The closure refers to the variable, not to its present value, so it hands out the frame that
  // click draws later.
  ScreenShot::Ins().read = [&last] { return last; };
  // The frame is drawn after the tap has hidden the button and before the next step. In that step
  // the client reads the picture, so last must be filled by then.
  const auto click = [&](const char* button) {
    rig.Click(button);
    EXPECT_FALSE(rig.Shown(button)) << "the picture must not contain the button";
    EXPECT_FALSE(rig.Shown("ToastFrame")) << "nor a message";
    const auto& screen = engine::Module<engine::Screen>();
    const auto display = engine::Display::Headless(screen.width, screen.height);
    display->Draw(engine::CurrentFrame());
    last = display->ReadBack();
    rig.Step(1);
  };
  DepotStageEvent::SendToServerVehicleMoment(kKestrel);
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("SavePhoneButton"); }));
  rig.Step(1);
  click("SavePhoneButton");
  std::vector<std::filesystem::path> files;
  for (const auto& file : std::filesystem::directory_iterator(ResourcesPathHelper::PersistentDataPath() / "pictures"))
    files.push_back(file);
  ASSERT_EQ(files.size(), 1u);
  // With PICTURES set, the picture is also copied there for people to look at; a copy from an
  // earlier run is overwritten.
  if (const char* folder = std::getenv("PICTURES"))
    std::filesystem::copy_file(files[0], std::string(folder) + "/shared.png",
                               std::filesystem::copy_options::overwrite_existing);
  const auto picture = engine::ReadImage(GameUtil::GetByteFromFile(files[0]).value(), "a picture");
  ASSERT_TRUE(picture);
  const std::string link = engine::ReadQrCode(*picture).value_or("no code");
  const std::string place = Format("http://127.0.0.1:{0}/", rig.World().LauncherPort());
  ASSERT_TRUE(link.starts_with(place)) << link;
  localserver::HttpRequest request{};
  request.method = "GET";
  // place ends with a slash, which the path must keep, hence the start one character earlier. With
  // a place of 23 characters and the question mark at 30, it takes 8 characters from 22 on.
  // Without a question mark it takes the rest.
  request.path = link.substr(place.size() - 1, link.find('?') - place.size() + 1);
  // The server object is asked directly, without a connection.
  const auto page = rig.World().lobby.Answer(request);
  EXPECT_EQ(page.status, 200) << request.path;
  EXPECT_EQ(page.file.filename(), "index.html");

  EXPECT_TRUE(rig.Shown("ToastFrame")) << "it tells where the picture is";
  click("MomentsButton");
  // The upload takes several steps, so the server is asked until it has a picture.
  EXPECT_TRUE(rig.Until([&] { return localserver::NewestPicture(rig.World().lobby) > 0; }));
}

}  // namespace
