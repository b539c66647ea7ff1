/*
 * Checks which devices get a still picture instead of the login film, and that the film keeps
 * running in a node tree built by hand. MayPlay is asked directly; the film needs the game files
 * opened first, with an empty device list so that it may play.
 */
#include "io/video/MediaPlayerController.h"

#include "resources/ResourceSubsystem.h"
#include "tests/resources/GameFiles.h"
#include "tests/scene/SceneTest.h"

namespace {

TEST(MediaPlayerController, ListedDevicesShowAPictureInstead) {
  const auto may = [](const char* filter) { return MediaPlayerController::MayPlay(filter, "Penguin 3"); };
  // An entry must match the whole name, case included: "Penguin" and "penguin 3" don't match
  // "Penguin 3".
  for (const char* filter : {"", "Other\r\n\r\nPenguin", "penguin 3\n"}) EXPECT_TRUE(may(filter)) << filter;
  for (const char* filter : {"All", "Other\nAll\n", "Penguin 3\r\nOther"}) EXPECT_FALSE(may(filter)) << filter;
}

struct LoginFilm : SceneTest {
  LoginFilm() : SceneTest({Subsystem<ResourceSubsystem>("ResourceSubsystem")}) {}
};

TEST_F(LoginFilm, PlaysAgainAndAgain) {
  GameFiles files;
  files.Write("Datas/media_filter_device.txt", "");
  files.Open();
  const auto player = engine::Node::New("Film")->Add<MediaPlayerController>();
  player->LoginBG = engine::Node::New("Background")->Add<engine::Sprite>();
  const auto picture = engine::Node::New("Picture", &player->Node())->Add<engine::Picture>();
  // Stays empty until Init's callback runs, so a missing call differs from false.
  std::optional<bool> plays;
  player->Init([&](bool received) { plays = received; });
  for (int i = 0; i < 50 && !picture->texture; ++i) game.Step(0.1);
  EXPECT_EQ(plays, true);
  ASSERT_TRUE(picture->texture);
  EXPECT_EQ(player->LoginBG->color.a, 0);
  const auto first = picture->texture->pixels;
  for (int i = 0; i < 20; ++i) game.Step(0.1);
  EXPECT_NE(picture->texture->pixels, first);
  for (int i = 0; i < 110; ++i) game.Step(0.1);
  EXPECT_TRUE(picture->texture);
}

}  // namespace
