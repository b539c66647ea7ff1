/*
 * Runs the update at the game's start against a local update server and a launcher service that
 * names it. Run goes through a whole start, and Check asks, as the lobby does later, whether there
 * is something new. The tests publish files, damage or withdraw them, and compare both answers.
 * What matters throughout is that a player gets into the game, and isn't sent back for an update
 * that can't be had.
 */
#include "platform/updates/CDNManager.h"

#include "base/Archive.h"
#include "base/Clock.h"
#include "base/Files.h"
#include "core/Services.h"
#include "core/app/MetaDataSubsystem.h"
#include "core/event/TimerSubsystem.h"
#include "engine/ui/layout.h"
#include "platform/updates/CDNUpdateChecker.h"
#include "resources/ResourceSubsystem.h"
#include "resources/ResourcesPathHelper.h"
#include "resources/cdn/HotPatchManager.h"
#include "resources/cdn/InstalledResources.h"
#include "tests/core/TestGame.h"
#include "tests/resources/cdn/CdnServer.h"

#include <gtest/gtest.h>

namespace {

// A game with a launcher service that names the update server.
struct Launch : testing::Test {
  CdnServer cdn;
  // Needs the host of cdn, which therefore is declared first. The launcher reads this text at each
  // request, so a test can change its answer at any time.
  std::string answer = R"({"Code": ")" + cdn.Host() + R"(", "Resource": "game/check.txt"})";
  HttpServer launcher{[this](const std::string&) { return HttpServer::Ok(answer); }};
  TestGame game{{Subsystem<TimerSubsystem>("TimerSubsystem"), Subsystem<ResourceSubsystem>("ResourceSubsystem")}};
  int finished = 0;

  Launch() {
    Services::Ins().LauncherHost = [this] { return launcher.Host(); };
  }
  template <class F> bool Until(F done) {
    // Up to 10000 rounds of half a millisecond, so at least 5 seconds before it gives up.
    for (int i = 0; i < 10000 && !done(); ++i) {
      game.Step();
      usleep(500);
    }
    return done();
  }
  bool Run() {
    // Compared with the count from before, so a test can run several starts one after the other.
    const int before = finished;
    CDNManager::Ins().Init([this] { ++finished; }, {}, true);
    // The update finishes only after the scene is reported as loaded, and that report counts only
    // after Init.
    CDNManager::Ins().SceneLoadFinished();
    return Until([&] { return finished > before; });
  }
  CDNUpdateCheckerResult Check() {
    int answers = 0;
    CDNUpdateCheckerResult result{};
    // Two checks at once must both be answered. The wait ends with the first answer, so the second
    // has to arrive in the same step.
    for (int i = 0; i < 2; ++i)
      CDNUpdateChecker::StartCheck([&](CDNUpdateCheckerResult r, const std::string&) {
        result = r;
        ++answers;
      });
    Until([&] { return answers > 0; });
    EXPECT_EQ(answers, 2) << "the lobby's check may still run when the player logs in again";
    return result;
  }
};

TEST_F(Launch, WithoutAServiceStartsAtOnce) {
  Services::Ins().LauncherHost = [] { return std::string(); };
  CDNManager::Ins().SceneLoadFinished();  // reported by an earlier start that was abandoned
  CDNManager::Ins().Init([this] { ++finished; }, {}, true);
  EXPECT_TRUE(MetaDataSubsystem::Ins().InitInfished());
  // The report from before Init must not count for this start, or the game would already have
  // begun.
  EXPECT_EQ(finished, 0);
  CDNManager::Ins().SceneLoadFinished();
  EXPECT_TRUE(Until([&] { return finished == 1; }));
}

TEST_F(Launch, SoonReportsThatNoServerAnswers) {
  // The server is destroyed at the end of this statement, which leaves an address where nobody
  // answers.
  const std::string closed = HttpServer([](const std::string&) { return HttpServer::Ok("{}"); }).Host();
  Services::Ins().LauncherHost = [closed] { return closed; };
  bool failed = false;
  const double before = Clock::Now();
  CDNManager::Ins().Init({}, [&failed] { failed = true; }, true);
  EXPECT_TRUE(Until([&failed] { return failed; }));
  EXPECT_LT(Clock::Now() - before, 6) << "seconds";
}

TEST_F(Launch, UpdatesAndDetectsNewResourcesLater) {
  cdn.Publish({{"GUI/star.asset", "a star"}});
  EXPECT_EQ(Check(), CDNUpdateCheckerResult::NeedUpdate);
  ASSERT_TRUE(Run());
  EXPECT_TRUE(GameUtil::FileExsit(ResourcesPathHelper::GetCDNBundleCachePath() / "GUI/star.asset"));
  EXPECT_EQ(Check(), CDNUpdateCheckerResult::None);
  cdn.Publish({{"GUI/star.asset", "another star"}});
  EXPECT_EQ(Check(), CDNUpdateCheckerResult::NeedUpdate);
  // Valid JSON without the expected fields is told apart from text that isn't JSON at all.
  answer = "{}";
  EXPECT_EQ(Check(), CDNUpdateCheckerResult::NotFoundConfig);
  answer = "<html>";
  EXPECT_EQ(Check(), CDNUpdateCheckerResult::SerializeError);
}

// A corrected screen is as before once the correction is withdrawn, also without a new start of the program.
TEST_F(Launch, UndoesWithdrawnCorrectionsOfScreens) {
  const std::string patch(HotPatchManager::kPatches[0]);
  // This layout leaves ToastFrame without children, which the count after the first update shows.
  const std::string text = std::string(HotPatchManager::kLayout) + "ToastFrame\nToastFrame box\n";
  // The bundle names the patch in "main" and holds its text in an entry of that name.
  const std::vector<ZipEntry> files{{"main", Bytes(patch.begin(), patch.end())},
                                    {patch + ".txt", Bytes(text.begin(), text.end())}};
  const Bytes bundle = WriteZip(files);
  // Makes the frame anew each time, because a correction shows only in frames made after it.
  const auto parts = [] {
    const Ref<engine::Node> frame = engine::Module<engine::Layouts>().Make("ToastFrame", {});
    const std::size_t count = frame->Children().size();
    engine::DestroyNow(frame);
    return count;
  };
  const std::size_t all = parts();
  // If the frame had no children to begin with, the corrected and the restored screen would look
  // the same.
  ASSERT_GT(all, 0u);
  cdn.Publish({{patch + ".txt.asset", std::string(bundle.begin(), bundle.end())}});
  ASSERT_TRUE(Run());
  EXPECT_EQ(parts(), 0u);
  cdn.Publish({});
  ASSERT_TRUE(Run());
  EXPECT_EQ(parts(), all);
}

// Whoever plays without an update that can't be downloaded isn't sent back to it, but to the next one.
TEST_F(Launch, PlaysWithoutABrokenUpdate) {
  // Answers the dialog about the failed update at once, as a player who goes on without it.
  Services::Ins().LoadingShowDialog = [](const Services::Dialog& failed) { failed.onOk(); };
  cdn.Publish({{"GUI/star.asset", "a star"}});
  // The address depends on the file's name and contents, so exactly the published file is
  // replaced.
  cdn.Set(cdn.UrlOf("GUI/star.asset", "a star"), "damaged");
  ASSERT_TRUE(Run());
  // The star is still missing, but this publication has been tried and must not be offered again.
  EXPECT_EQ(Check(), CDNUpdateCheckerResult::None);
  cdn.Publish({{"GUI/star.asset", "another star"}});
  EXPECT_EQ(Check(), CDNUpdateCheckerResult::NeedUpdate);
}

// An error page in place of the check file would send them back each time.
TEST_F(Launch, PlaysWithoutACheckFile) {
  Services::Ins().LoadingShowDialog = [](const Services::Dialog& failed) { failed.onOk(); };
  cdn.Set(CdnServer::kCheckFile, "<html>");
  ASSERT_TRUE(Run());
  EXPECT_EQ(Check(), CDNUpdateCheckerResult::None);
}

// Published tables that can't be read are deleted, and the game uses its own ones. Other files stay.
TEST_F(Launch, RepairsTablesAndDeletesNothingElse) {
  // Lies in the game's data folder but outside the resource cache, which is deleted as a whole.
  const auto mine = ResourcesPathHelper::PersistentDataPath() / "mine.txt";
  GameUtil::SaveStringToFile(mine, "mine");
  cdn.Publish({{"Datas/metadata.bytes", "no tables"}});
  testing::internal::CaptureStderr();
  // Not an ASSERT, which would leave the test with the error output still captured.
  EXPECT_TRUE(Run());
  testing::internal::GetCapturedStderr();
  EXPECT_TRUE(MetaDataSubsystem::Ins().InitInfished());
  EXPECT_FALSE(GameUtil::DirectoryExsit(ResourcesPathHelper::GetResourceCacheRootPath()));
  EXPECT_EQ(GameUtil::GetStringFromFile(mine), "mine");
  EXPECT_EQ(Check(), CDNUpdateCheckerResult::None) << "players can log in";
  cdn.Publish({{"GUI/star.asset", "a star"}});
  EXPECT_EQ(Check(), CDNUpdateCheckerResult::NeedUpdate);
}

}  // namespace
