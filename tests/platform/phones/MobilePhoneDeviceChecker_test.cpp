/*
 * Checks how a graphics device and its memory are turned into a rating for quality and resolution,
 * and how that rating reaches the settings. The first tests rate device names directly, with a
 * small list full of odd rows and with the real one. The next fetches a list from a local server
 * and follows it into the settings, where a player's own choice has to win. The last covers the
 * frame rates offered for a display.
 */
#include "platform/phones/MobilePhoneDeviceChecker.h"

#include "base/Files.h"
#include "core/Services.h"
#include "core/setting/GameSetting.h"
#include "engine/platform.h"
#include "platform/phones/FrameRateAvailable.h"
#include "tests/engine/HttpServer.h"
#include "tests/rig/UiRig.h"

#include <gmock/gmock.h>

#include <thread>

namespace {

using MobilePhoneDeviceChecker::Rating;

// Besides good rows there are a comment line with a Windows line end, question marks in place of
// numbers, a 9 where 3 is the highest rating, and a row cut short. Reading has to cope with them.
constexpr std::string_view kList =
    "// family|name|quality|resolution\r\n"
    "Adreno|540|2|3\nAdreno|640|1|1\nAdreno|640|3|3\nadreno|650|3|3\n"
    "PowerVR|8320|3|2\nPowerVR|544|2|2\nPowerVR_SGX|544|1|1\n"
    "Tegra|x1|3|3\nTegra|x2|?|3\nMali|g76 mc16|3|9\nMali|g31|0|?\nMali|g51\n";

TEST(DeviceRating, FollowsTheListAndTheMemory) {
  const DeviceGPUAsset list = DeviceGPUDownloader::Read(kList);
  // The default rating, expected when no name is given or no usable row fits the device.
  const Rating kOther;
  // Too little memory lowers only the quality. The Adreno 640 has High at 6144, Medium at 6143 and
  // Low at 4095, while its resolution stays High.
  const struct {
    const char* device;
    int memory;
    Rating rating;
  } kCases[] = {
      {"Adreno (TM) 640", 8000, {EQuality_High, EResolution_High}},  // the last match counts
      {"Adreno (TM) 540", 8000, {EQuality_Medium, EResolution_High}},
      {"Adreno (TM) 650", 8000, kOther},                             // the list spells it differently
      {"PowerVR Rogue 544", 8000, {EQuality_Low, EResolution_Low}},  // the older family is listed first
      {"NVIDIA Tegra X1", 8000, {EQuality_High, EResolution_High}},
      {"Tegra X2", 8000, kOther},
      {"Mali-G76 MC16", 8000, {EQuality_High, EResolution_High}},
      {"Mali-G31", 8000, {EQuality_Low, EResolution_Low}},
      {"Vivante GC7000", 8000, {EQuality_Low, EResolution_Low}},
      {"", 8000, kOther},
      {"Adreno (TM) 640", 6144, {EQuality_High, EResolution_High}},
      {"Adreno (TM) 640", 6143, {EQuality_Medium, EResolution_High}},
      {"Adreno (TM) 640", 4095, {EQuality_Low, EResolution_High}},
  };
  for (const auto& one : kCases)
    EXPECT_EQ(MobilePhoneDeviceChecker::Rate(one.device, one.memory, list), one.rating) << one.device << one.memory;
}

// The list that our servers have, with names as drivers write them.
TEST(DeviceRating, KnowsUsualComputers) {
  // The path is relative, so the test must run in the folder that contains data.
  const DeviceGPUAsset list =
      DeviceGPUDownloader::Read(GameUtil::GetStringFromFile("data/server/web/MobileDeviceInfo/GPU.txt"));
  const Rating kHigh{EQuality_High, EResolution_High}, kMedium{EQuality_Medium, EResolution_High},
      kLow{EQuality_Low, EResolution_Low};
  const std::pair<const char*, Rating> kCases[] = {
      {"NVIDIA GeForce RTX 3060/PCIe/SSE2", kHigh},
      {"GeForce GTX 1060 6GB/PCIe/SSE2", kHigh},
      {"NVIDIA GeForce GT 710/PCIe/SSE2", kMedium},
      {"AMD Radeon RX 580 Series (radeonsi, polaris10, LLVM 15.0.6, DRM 3.49, 6.1.0)", kHigh},
      {"AMD Radeon Graphics (radeonsi, renoir, LLVM 15.0.6, DRM 3.49, 6.1.0)", kMedium},
      {"Mesa Intel(R) UHD Graphics 630 (CFL GT2)", kMedium},
      {"Mesa Intel(R) Arc(tm) A770 Graphics (DG2)", kHigh},
      {"llvmpipe (LLVM 15.0.6, 256 bits)", kLow},
  };
  // With this much memory only the list decides.
  for (const auto& [device, rating] : kCases)
    EXPECT_EQ(MobilePhoneDeviceChecker::Rate(device, 16000, list), rating) << device;
}

// The launcher service has the list, unless a setting names another server.
TEST(DeviceRating, IsAppliedOnceAndKeepsThePlayersSettings) {
  HttpServer server([](const std::string&) { return HttpServer::Ok("Adreno|1|1|1\n"); });
  // Both rounds share the server and its count of requests. The first one asks once, so the second
  // begins at 1.
  for (const bool chosen : {false, true}) {
    UiRig ui;
    Services::Ins().LauncherHost = [&] { return server.Host(); };
    MobilePhoneDeviceChecker::StartCheck();  // without a window
    EXPECT_EQ(server.Requests(), chosen ? 1 : 0);
    engine::Module<engine::Desktop>().graphicsDevice = "Adreno 1";
    GameSetting::SuggestShadows();
    EXPECT_TRUE(GameSetting::EnableDynamicShadow());
    // The value doesn't change, but setting it counts as the player's choice, and the Low from the
    // list must not replace it.
    if (chosen) GameSetting::SetQuality(EQuality_Medium);  // as it is already
    MobilePhoneDeviceChecker::StartCheck();
    // Waits up to 500 times 5 milliseconds, 2.5 seconds plus the steps. The game has to be stepped
    // to take in the answer.
    for (int i = 0; i < 500 && !MobilePhoneDeviceChecker::IsChecked(); ++i) {
      std::this_thread::sleep_for(std::chrono::milliseconds(5));
      ui.Step();
    }
    EXPECT_EQ(GameSetting::Quality(), chosen ? EQuality_Medium : EQuality_Low);
    // The suggested shadows go off with the Low quality of the first round and stay on in the
    // second.
    EXPECT_EQ(GameSetting::EnableDynamicShadow(), chosen);
    EXPECT_TRUE(GameSetting::ShowPlayerName() && GameSetting::ShowPlayerType());
    EXPECT_EQ(GameSetting::Resolution(), EResolution_Low);
    const int asked = server.Requests();
    MobilePhoneDeviceChecker::StartCheck();
    // Gives a wrongly repeated request time to reach the server before the count is compared.
    std::this_thread::sleep_for(std::chrono::milliseconds(50));
    EXPECT_EQ(server.Requests(), asked);
  }
}

TEST(FrameRates, FollowTheDisplay) {
  // Rates above the display's are left out, so 165 still ends at 144. An unknown refresh rate of
  // -1 gives those up to 120, and the V2005A stops at 90 whatever its display can do.
  const auto rates = [](const char* model, int refresh) {
    const auto found = FrameRateAvailable::GetDatas(model, refresh);
    return std::vector<int>(found.begin(), found.end());
  };
  using testing::ElementsAre;
  EXPECT_THAT(rates("", -1), ElementsAre(60, 90, 120));
  EXPECT_THAT(rates("", 90), ElementsAre(60, 90));
  EXPECT_THAT(rates("", 120), ElementsAre(60, 90, 120));
  EXPECT_THAT(rates("", 165), ElementsAre(60, 90, 120, 144));
  EXPECT_THAT(rates("V2005A", 165), ElementsAre(60, 90));
}

}  // namespace
