#include "base/Files.h"
#include "engine/engine.h"
#include "engine/ui/layout.h"
#include "engine/ui/problems.h"
#include "engine/ui/words.h"
#include "ui/Widgets.h"

#include <gtest/gtest.h>

using namespace engine;

namespace {

TEST(AllLayouts, CanBeMade) {
  Engine engine;
  RegisterWidgets();
  const Ref<Node> canvas = Node::New("Camera");
  canvas->Add<Canvas>();
  for (const std::string& name : Module<Layouts>().Names()) {
    const Ref<Node> root = Module<Layouts>().Make(name, canvas);
    ASSERT_TRUE(root) << name;
    EXPECT_EQ(root->name, name) << "the root of a layout file is named like the file";
    DestroyNow(root);
  }
  EXPECT_EQ(Module<UiProblems>().Text(), "");
}

TEST(AllLayouts, LieInTheFolderOfTheirScreensOwner) {
  Engine engine;
  const std::string text = GameUtil::GetStringFromFile("ui/screens.tsv");
  int missing = 0, all = 0;
  for (std::string_view line : SplitLines(text)) {
    const std::size_t first = line.find('\t'), second = line.find('\t', first + 1);
    ASSERT_NE(second, std::string_view::npos) << line;
    if (line.starts_with("class\t")) continue;
    const std::string_view path = line.substr(first + 1, second - first - 1), folder = line.substr(second + 1);
    const std::string name(path.substr(path.find('/') + 1));
    ++all;
    if (!Module<Layouts>().Exists(name))
      ++missing;
    else
      EXPECT_EQ(Module<Layouts>().PlaceOf(name), "data/ui/" + std::string(folder) + "/" + name + ".ui");
  }
  EXPECT_GE(all, 210);
  std::printf("%d of %d screens have no layout yet\n", missing, all);
}

}  // namespace
