/*
 * Opens one whole and one truncated bundle over a folder of plain files. The whole one must serve
 * its own assets first and fall back to the store for the rest, while the store itself keeps
 * returning its own files.
 */
#include "engine/assets/bundle.h"

#include "base/Archive.h"
#include "tests/engine/assets/files.h"

namespace engine {
namespace {

Bytes Content(std::string_view text) { return {text.begin(), text.end()}; }

TEST_F(AssetTest, BundlesOverrideTheGamesOwnFiles) {
  Write("Common/Name.txt", "own");
  Write("Common/Far.txt", "far");
  Open();
  // The "main" entry holds the path of the main asset, which decides what "star" means although
  // Another/Star has the same last name.
  const std::vector<ZipEntry> entries{{"main", Content("GUI/Icons/Star")},
                                      {"GUI/Icons/Star.material.json", Content(R"({"queue": 3000})")},
                                      {"Another/Star.txt", Content("another")},
                                      {"Common/Name.txt", Content("bundled")}};
  Bytes zip = WriteZip(entries);
  Write("star.mat.asset", zip);
  // A zip has its directory at the end, so half of the file can't be opened.
  zip.resize(zip.size() / 2);
  Write("cut.asset", zip);

  std::shared_ptr<Bundle> bundle;
  int arrived = 0;
  testing::internal::CaptureStderr();
  Bundle::OpenAsync(folder / "star.mat.asset", [&](std::shared_ptr<Bundle> open) {
    bundle = open;
    ++arrived;
  });
  // A failed bundle arrives as null and counts 1; if it opened, the sum would jump past the 2
  // awaited below.
  Bundle::OpenAsync(folder / "cut.asset", [&](std::shared_ptr<Bundle> open) { arrived += open ? 100 : 1; });
  ASSERT_TRUE(StepUntil([&] { return arrived == 2; }));
  const std::string log = testing::internal::GetCapturedStderr();
  EXPECT_NE(log.find("cut.asset"), std::string::npos) << log;

  EXPECT_EQ(bundle->PathOf("star"), "GUI/Icons/Star");
  // Other names come back in lower case, whereas the main path keeps its spelling.
  EXPECT_EQ(bundle->PathOf("Name"), "common/name");
  EXPECT_EQ(bundle->Load<Material>(bundle->PathOf("star"))->queue, 3000);
  EXPECT_EQ(bundle->Load<TextAsset>("Common/Name")->text, "bundled");
  EXPECT_EQ(bundle->Load<TextAsset>("Common/Far")->text, "far");
  EXPECT_EQ(assets::Load<TextAsset>("Common/Name")->text, "own");
}

}  // namespace
}  // namespace engine
