// Two devices of one player: the second shows a QR code, and is logged in when the first scans it.
#include "app/InnerServer.h"
#include "app/ScriptFinger.h"
#include "core/state/GlobalDatas.h"
#include "engine/ui/label.h"
#include "engine/ui/widget.h"
#include "engine/webcam.h"
#include "lobby/login/LoginQRCodeUILogin.h"
#include "state/lobby/login/LoginData.h"
#include "tests/rig/SeveralGames.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"

#include <gtest/gtest.h>

class ScanQRCodeUILogic;

namespace {

// The code as a camera sees it: smaller than the picture, with white around it.
std::shared_ptr<const engine::Texture> OnWhite(const engine::Texture& code) {
  auto seen = std::make_shared<engine::Texture>();
  // The code is copied in from column 200 and row 100 on, so it may be at most 440 by 380 pixels.
  seen->width = 640;
  seen->height = 480;
  seen->pixels.assign(640 * 480 * 4, 255);
  for (int y = 0; y < code.height; ++y)
    std::copy_n(&code.pixels[std::size_t(y * code.width) * 4], code.width * 4,
                &seen->pixels[std::size_t((y + 100) * 640 + 200) * 4]);
  return seen;
}

struct ScanCode : testing::Test {
  ScanCode() {
    for (OneGame* game : {&phone, &second})
      game->Start(server.world.loop, [this] { Services::Ins().LauncherHost = [this] { return server.Address(); }; });
  }
  template <class F> bool Until(F good) {
    // The limit is in seconds of the stepped clock: 200 / 0.05 makes about 4000 rounds, however
    // long they really take.
    for (const double end = Clock::Now() + 200; Clock::Now() < end;) {
      if (good()) return true;
      clock.Advance(0.05);
      phone.Step();
      second.Step();
      server.Turn();
    }
    return false;
  }
  void Press(OneGame& game, const std::string& button) {
    ScriptFinger finger;
    finger.Take("press " + button);
    ASSERT_TRUE(Until([&] { return !game.In([&] { return finger.Busy(Clock::Now()); }); })) << button;
  }

  // Declared first, so it exists before the server and the games and outlives them.
  Clock::Stepped clock;
  InnerServer server;
  OneGame phone, second;
};

TEST_F(ScanCode, LetsTheOtherDeviceIn) {
  for (const char* button : {"LoginButton", "Mask", "Mask", "CreatNameButton"}) Press(phone, button);
  ASSERT_TRUE(
      Until([&] { return phone.In([] { return !GlobalDatas::Datas().Name.empty() && !UIHelper::IsLoading(); }); }));
  const std::string uid = phone.In([] { return GlobalDatas::Datas().Uid; });

  Press(second, "AccountButton");
  Press(second, "QRCodeButton");
  std::shared_ptr<const engine::Texture> code;
  // A missing login screen, panel, picture or texture just means another round. The shared pointer
  // keeps the texture after its panel has gone.
  ASSERT_TRUE(Until([&] {
    return second.In([&] {
      const Ref<UIBase> login = UISubsystem::GetTopUI();
      const auto panel = login ? login->GetSubUI<LoginQRCodeUILogin>() : nullptr;
      const auto picture = panel ? panel->GetGameObject()->GetBelow<engine::Picture>() : nullptr;
      return picture && (code = picture->texture) != nullptr;
    });
  }));

  phone.In([&] {
    engine::Module<engine::Webcam>().standIn = [code] { return OnWhite(*code); };
    UISubsystem::PushUIPlugin<ScanQRCodeUILogic>();
  });
  Press(second, "LoginButton");
  ASSERT_TRUE(
      Until([&] { return second.In([] { return !GlobalDatas::Datas().Name.empty() && !UIHelper::IsLoading(); }); }));
  EXPECT_EQ(second.In([] { return GlobalDatas::Datas().Uid; }), uid);
  EXPECT_FALSE(second.In([] { return LoginData::Ins().CanLetOthersIn(); })) << "a third device gets another account";

  phone.In([] { UISubsystem::PushUIPlugin<ScanQRCodeUILogic>(); });
  EXPECT_TRUE(Until([&] {
    return phone.In([] {
      const Ref<engine::Node> toast = engine::Find("ToastFrame");
      const auto label = toast && toast->Active() ? toast->GetBelow<engine::Label>() : nullptr;
      return label && label->Text() == L("ID_SQCode_RefreshDes");
    });
  })) << "each code works once";
}

}  // namespace
