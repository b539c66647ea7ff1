/*
 * Drives the settings screens as a player would, by clicks and drags, and compares three things:
 * what the screen marks as chosen, what GameSetting or GamePrefs stores, and what the engine's
 * modules and nodes have received. Most tests use the Options fixture, which builds the interface
 * for one stage and opens OptionUILogic on request. The terms pages need a server, so that test
 * goes through LobbyRig. Stage, preferences and platform connector are prepared before the screen
 * opens, and a test's steps often build on the state that the previous ones left.
 */
#include "lobby/options/OptionUILogic.h"

#include "battle/hud/BattleActions.h"
#include "core/setting/GameQuality.h"
#include "core/setting/GameSetting.h"
#include "engine/audio/source.h"
#include "engine/platform.h"
#include "engine/render/camera.h"
#include "engine/render/settings.h"
#include "io/input/CameraInput.h"
#include "lobby/login/LoginNoticeUILogic.h"
#include "net/http/ResolveHost.h"
#include "platform/SDKChannelManager.h"
#include "tests/rig/LobbyRig.h"
#include "tests/rig/UiRig.h"
#include "widgets/UIHelper.h"
#include "widgets/jumps/ShowOptions.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace {

// The refresh rate is set before a test can open the screen, so the tests that press 144 frames
// don't depend on the display of the machine they run on.
struct Options : UiRig {
  explicit Options(StageType stage = StageType_Depot) : UiRig(stage) {
    engine::Module<engine::Desktop>().refreshRate = 144;
  }
  void Open() {
    UISubsystem::PushUIPlugin<OptionUILogic>();
    Step(0.5);
  }
  // The mark is judged by its opacity, since a Selection sprite can be present and yet fully
  // transparent.
  bool Chosen(const std::string& name) { return Find(name + "/Selection")->Get<engine::Sprite>()->color.a > 0; }
};

TEST(OptionScreen, EachTabShowsItsPage) {
  Options ui;
  ui.Open();
  const std::string kPages[] = {"Graphics", "Controls", "Sound", "Other"};
  for (const std::string& page : kPages) {
    ui.Click(page + "Tab");
    // Looks at all four pages after each click, so a page that stays open beneath the new one is
    // noticed too.
    for (const std::string& other : kPages) EXPECT_EQ(ui.Shown(other + "Page"), other == page) << page << " " << other;
  }
  EXPECT_EQ(ui.Problems(), "");
}

TEST(OptionScreen, OffersOnlyPagesThatTheServerHas) {
  LobbyRig rig;
  rig.Login("Ann");
  // An ASSERT in a lambda leaves only the lambda, so the test itself goes on after a failure here.
  const auto open = [&] {
    ShowOptions();
    ASSERT_TRUE(rig.Until([&] { return rig.Shown("OtherTab"); }));
    rig.Click("OtherTab");
  };
  open();
  EXPECT_TRUE(rig.Until([&] { return rig.Shown("UserProtoBtn") && rig.Shown("ThirdProtoBtn"); }));
  rig.Click("CloseButton");
  OptionUILogic::TermsServer.Set(ResolveHost::LauncherUrl("/elsewhere"));
  open();
  // Waits a fixed time, because an absence can't be waited for with Until(): it would be true at
  // once, before an answer could arrive.
  rig.Step(1);
  EXPECT_FALSE(rig.Shown("UserProtoBtn") || rig.Shown("ThirdProtoBtn"));
}

TEST(OptionScreen, ShowsWhatTheQualityAllows) {
  Options ui;
  ui.Open();
  EXPECT_TRUE(ui.Chosen("MQuality"));
  ui.Click("HQuality");
  EXPECT_EQ(GameSetting::Quality(), EQuality_High);
  EXPECT_FALSE(ui.Chosen("MQuality"));
  EXPECT_TRUE(ui.Chosen("Setting1"));  // shadows
  EXPECT_TRUE(ui.Chosen("Setting3"));  // glow
  EXPECT_TRUE(engine::Module<engine::RenderSettings>().shadows);

  ui.Click("LQuality");
  ui.Click("Setting1");
  ui.Click("Setting3");
  EXPECT_FALSE(ui.Chosen("Setting1"));
  EXPECT_FALSE(ui.Chosen("Setting3"));
  EXPECT_FALSE(engine::Module<engine::RenderSettings>().shadows);

  ui.Click("LResolution");
  EXPECT_FLOAT_EQ(engine::Module<engine::RenderSettings>().scale, 0.65f);
}

TEST(OptionScreen, FrameRatesBringTheirQuality) {
  Options ui;
  ui.Open();
  const std::string k60 = "Item#1", k90 = "Item#2", k144 = "Item#4", kPlain = "Setting8";
  EXPECT_EQ(ui.Find(k144)->Position().y, ui.Find(k60)->Position().y) << "there is room for one line only";
  // The order matters, as each step starts from the state that the one before it left. From High,
  // 30 frames change nothing, 60 bring Medium, and 144 bring Low with the low resolution. The next
  // press, on 90, restores the resolution and brings Medium. Turning 90 off keeps Medium, and
  // going from 144 to 30 raises Low to Medium again.
  const struct {
    std::string press;
    int rate;
    EQuality quality;
  } kSteps[] = {
      {kPlain, 30, EQuality_High},  // as before
      {k60, 60, EQuality_Medium},  {k144, 144, EQuality_Low},
      {k90, 90, EQuality_Medium},  {k90, 30, EQuality_Medium},  // a second press turns it off
      {k144, 144, EQuality_Low},   {kPlain, 30, EQuality_Medium},
  };
  ui.Click("HQuality");
  for (const auto& step : kSteps) {
    ui.Click(step.press);
    EXPECT_EQ(GameSetting::HighFps(), step.rate) << step.press;
    EXPECT_EQ(GameSetting::Quality(), step.quality) << step.press;
    const bool fast = step.rate == 144;  // the resolution is low as long as that lasts
    EXPECT_EQ(GameSetting::Resolution(), fast ? EResolution_Low : EResolution_High) << step.press;
    EXPECT_FLOAT_EQ(engine::Module<engine::RenderSettings>().scale, fast ? 0.65f : 1) << step.press;
    EXPECT_EQ(ui.Chosen(kPlain), step.rate == 30);
    EXPECT_EQ(ui.Chosen(k60), step.rate == 60);
  }
}

TEST(OptionScreen, TheScopesButtonGoesToTheChosenSide) {
  Options ui;
  const std::string own = BattleActions::Of(BattleAction::Scope).place;
  GamePrefs::SetStringValue(own, "0.5-0.5-1");  // where the player has put it
  ui.Open();
  ui.Click("ControlsTab");
  // Pressing the side that is already chosen must not throw away the place that the player picked.
  ui.Click("OptionSetting4");  // the side is the same
  EXPECT_TRUE(GamePrefs::HasPrefsType(own));
  // A real change of side removes the stored place, which would otherwise keep the button where it
  // was.
  ui.Click("OptionSetting3");
  EXPECT_FALSE(GamePrefs::HasPrefsType(own));
}

TEST(OptionScreen, SlidersActWhileTheyMove) {
  Options ui;
  const auto camera = engine::Node::New("Camera")->Add<engine::Camera>();
  // The camera with its audio source is set up before the screen opens, so that the music slider
  // has a source to act on.
  camera->Node().tag = "MainCamera";
  const auto music = camera->Node().Add<engine::AudioSource>();
  ui.Open();
  ui.Click("SoundTab");
  // The drag goes far past the end of the bar, so the value must stop at 1. For the source, a full
  // slider means a volume of only 0.2.
  ui.Drag("MusicProgressBar", {1000, 0});
  EXPECT_EQ(GameSetting::MusicVolume(), 1);
  EXPECT_FLOAT_EQ(music->volume, 0.2f);
  ui.Drag("SoundProgressBar", {-1000, 0});
  EXPECT_EQ(GameSetting::PlaySoundVolume(), 0);
  ui.Click("ControlsTab");
  ui.Drag("RotateKickoffProgressBar", {1000, 0});
  EXPECT_EQ(GameSetting::CamKickoffRotateSpeed(), 1);
  EXPECT_EQ(GameSetting::CamRotateSpeed(), 0.4f);
}

TEST(OptionScreen, ALanguageCountsFromTheNextStartOn) {
  Options ui;
  ui.Open();
  ui.Click("OtherTab");
  EXPECT_EQ(ui.Text("LanguageBtn"), "English");
  // The third click leaves the list open, which the choice below needs.
  for (const bool open : {true, false, true}) {
    ui.Click("LanguageBtn");
    EXPECT_EQ(ui.Shown("LanguageGrid"), open);
  }
  const std::string offered = L("ID_Languages");
  // The names are separated by spaces, so three languages have two spaces and the last one is item
  // 3.
  ui.Click(Format("LanguageItem#{0}", std::ranges::count(offered, ' ') + 1));  // the last language
  EXPECT_FALSE(ui.Shown("LanguageGrid"));
  EXPECT_EQ(ui.Text("LanguageBtn"), "繁體中文");
  // The choice is stored at once, but the texts already on the screen stay English until the next
  // start.
  EXPECT_EQ(ui.Text("TitleLabel"), "Settings");
  EXPECT_EQ(StringMessageLoc::GetPrefsSystemLanguage(), SystemLanguage::ChineseTraditional);
}

// Who uses both, on a computer with a touch screen, chooses the language in one of them.
TEST(OptionScreen, TheScreenForKeysAndTheOneForFingersNameTheSameLanguage) {
  Options ui;
  const auto open = [&ui](bool fingers) {
    if (fingers)
      UISubsystem::PushUIPlugin<OptionUILogic>();
    else
      UISubsystem::PushUIPlugin<OptionPCUILogic>();
    ui.Step(0.5);
    ui.Click("OtherTab");
  };
  const auto close = [&ui] {
    ui.Click("CloseButton");
    ui.Step(0.5);
  };
  // The screen for keys is opened once before the choice is made. When it opens again it has to
  // read the language anew instead of showing what it had the first time.
  open(false);
  close();
  open(true);
  ui.Click("LanguageBtn");
  ui.Click("LanguageItem#3");
  close();
  open(false);
  EXPECT_EQ(ui.Text("LanguageBtn"), "Spanish");
}

TEST(OptionScreen, HoldsTheCameraWhileItIsOpen) {
  Options ui;
  ui.Open();
  EXPECT_TRUE(CameraInput::Ins().BlockCameraAxis);
  ui.Click("CloseButton");
  ui.Step(0.5);
  EXPECT_FALSE(CameraInput::Ins().BlockCameraAxis);
  ui.Open();
  // This bypasses the CloseButton, and no step follows. The camera has to be released by the
  // removal itself, or it would stay blocked in the next scene.
  UISubsystem::ClearAllUI();  // as a scene switch does
  EXPECT_FALSE(CameraInput::Ins().BlockCameraAxis);
}

TEST(OptionScreen, FollowsTheKeyForTheFullScreen) {
  Options ui;
  UISubsystem::PushUIPlugin<OptionPCUILogic>();
  ui.Step(0.5);
  for (const bool full : {true, false}) {
    GameSetting::SetEnabledFullScreen(full);  // as F11 does
    ui.Step(0.1);
    EXPECT_EQ(ui.Chosen("Setting8"), full);
  }
}

TEST(OptionScreen, AccountAndArmourBelongToTheLobby) {
  for (const StageType stage : {StageType_Depot, StageType_Arena}) {
    // The stage is fixed when the fixture is built, so each round needs a new one.
    Options ui(stage);
    ui.Open();
    const bool lobby = stage == StageType_Depot;
    EXPECT_EQ(ui.Shown("Setting91"), lobby);
    EXPECT_EQ(ui.Shown("LeaveButton"), !lobby);
    ui.Click("OtherTab");
    for (const char* name : {"LanguageSetting", "SwitchAccount", "BackLoginButton"})
      EXPECT_EQ(ui.Shown(name), lobby) << name;
    EXPECT_FALSE(ui.Shown("BindAccount"));
  }
}

// A platform on which the player is a guest.
struct Guest : SDKConnectorBase {
  explicit Guest(std::string& calls) : calls(calls) {}
  bool CheckIsVisitorLogin() const override { return true; }
  void BindingAccount() override { calls += "bind "; }
  void SwitchAccount() override { calls += "switch "; }
  void Logout() override { calls += "logout "; }
  void CleanAccount(std::string_view type) override { calls += "delete" + std::string(type) + " "; }
  std::string& calls;
};

TEST(OptionScreen, GuestsMustWaitBeforeTheyLeaveTheirAccount) {
  Options ui;
  std::string calls;
  SDKChannelManager::Channel::Ins().mSdkConnector = std::make_unique<Guest>(calls);
  ui.Open();
  ui.Click("OtherTab");
  ui.Click("SwitchAccount");
  ui.Step(0.5);
  // Half a second after the question appears, OK still does nothing. Cancel works at once, and for
  // a guest it leads to binding the account.
  ui.Click("OKButton");
  EXPECT_EQ(calls, "");
  ui.Click("CancelButton");
  EXPECT_EQ(calls, "bind ");
  ui.Step(0.5);

  ui.Click("BackLoginButton");
  // After more than ten seconds OK is accepted, and the account is deleted. The earlier "bind " is
  // still in the string because it is never cleared.
  ui.Step(10.5);
  ui.Click("OKButton");
  EXPECT_EQ(calls, "bind delete3 ");
  EXPECT_EQ(ui.Problems(), "");
}

TEST(PrivacyTerms, LinkTheListOfOutsideServices) {
  Options ui;
  const std::string list = "《Morvathsoft第三方SDK清单》";
  UIHelper::ShowPrivateProto(LoginNoticeParam{"Privacy", list + list + list});  // long enough that its middle is a link
  ui.Step(0.5);
  EXPECT_EQ(ui.Text("TitleLabel"), "Privacy");
  // The click lands in the middle of the text, within the second of the three names. The toast is
  // the sign that the link has reacted.
  ui.Click("NoticeDes");
  ui.Step(0.2);
  EXPECT_TRUE(ui.Shown("ToastFrame"));
  EXPECT_EQ(ui.Problems(), "");
}

}  // namespace
