/*
 * Takes the login stage through an update, three kinds of refusal and its background film. Each
 * test starts a game in its own lobby rig and waits for the login button before it goes on. The
 * rig's message filter plays the refusing lobby.
 */
#include "lobby/login/LoginStageEvent.h"

#include "engine/scene.h"
#include "engine/ui/widget.h"
#include "engine/video/film_screen.h"
#include "platform/updates/CDNUpdateChecker.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_ROOM_MAIN.h"
#include "tests/rig/LobbyRig.h"

namespace {

// In the login stage there is no player to log out, so the game restarts from its first scene, which installs updates.
TEST(LoginStage, RestartsForAnUpdate) {
  LobbyRig rig;
  rig.StartGame();
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("LoginButton"); }));
  rig.Step(1);
  CDNResourceUpdater::Start();
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("DialogFrame"); }));
  rig.Click("DialogFrame/OKButton");
  ASSERT_TRUE(rig.Until([&] { return UIHelper::IsLoading(); })) << "nothing restarts";
  // The restart counts only if a player can still log in afterwards.
  rig.Login("Ann");
}

// Nothing else tells players why the lobby doesn't open.
TEST(LoginStage, SaysThatTheLobbyRefuses) {
  using namespace PROTO_ROOM_MAIN;
  constexpr auto kMain = PROTO_CMD_TYPE::CMD_TYPE_ROOM_MAIN;
  // Each refusal gets a fresh rig, so no dialog of the previous one can satisfy the waits.
  for (const MessageObject& refusal :
       {MessageObject::New(kMain, SM_LOGIN, TSM_LOGIN{.Error = EInsideLoginError_StatusError}),
        MessageObject::New(kMain, SM_ERROR, TSM_ERROR{.error = 1}),
        MessageObject::New(kMain, SM_REFUSED_LOGIN,
                           TSM_REFUSED_LOGIN{.RefuseLoginReason = ERefuseLoginReason_Locked})}) {
    LobbyRig rig;
    bool refuses = true;
    // While `refuses` is set, the login message is swapped for the refusal; other messages pass
    // unchanged. The flag is captured by reference, so clearing it below lets the second click
    // succeed in the same game.
    rig.filter = [&] {
      return [&](MessageObject message, bool sent) -> std::vector<MessageObject> {
        return {sent && refuses && message.Is(kMain, SM_LOGIN) ? refusal : message};
      };
    };
    rig.StartGame("Ann", "secret");
    ASSERT_TRUE(rig.Until([&] { return rig.Shown("LoginButton"); }));
    rig.Click("LoginButton");
    ASSERT_TRUE(rig.Until([&] { return rig.Shown("DialogFrame"); }));
    rig.Click("DialogFrame/OKButton");
    refuses = false;
    rig.Click("LoginButton");
    EXPECT_TRUE(rig.Until([&] { return !rig.Shown("LoginButton"); })) << "START doesn't try again";
  }
}

// The film fills the screen behind the buttons, at any aspect ratio.
TEST(LoginStage, AFilmRunsBehindTheLogIn) {
  LobbyRig rig;
  rig.StartGame();
  engine::Module<engine::FilmScreen>().watched = true;
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("LoginButton"); }));
  rig.Step(3);
  const auto picture = engine::Find("Film")->GetBelow<engine::Picture>();
  ASSERT_TRUE(picture && picture->texture);
  // The width may fall short of the canvas by 0.1, which leaves room for rounding.
  EXPECT_GE(picture->size.x, engine::Canvas::Of(picture->Node())->Size().x - 0.1f);
  rig.Picture("login");
}

}  // namespace
