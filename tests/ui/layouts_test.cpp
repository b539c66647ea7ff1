/*
 * Holds the game's layout files, its screen table and its skin tables to rules that no compiler
 * checks. The tests run on the real data: they walk the names in the Layouts module, and either
 * make the nodes of a layout or read its text line by line. Each test creates an Engine first,
 * because the modules are reached through it. What goes wrong while layouts are made or sprites
 * drawn gathers in UiProblems, whose text has to be empty at the end. Lower bounds on the counts
 * keep a test from passing because it found nothing to look at.
 */
#include "base/Files.h"
#include "base/Number.h"
#include "base/Split.h"
#include "engine/assets/files.h"
#include "engine/assets/store.h"
#include "engine/components.h"
#include "engine/engine.h"
#include "engine/ui/layout.h"
#include "engine/ui/painter.h"
#include "engine/ui/problems.h"
#include "engine/ui/skin.h"
#include "engine/ui/widget.h"
#include "engine/ui/words.h"
#include "tables/row_class.h"
#include "tests/rig/IgnoreUnknownComponents.h"
#include "tests/rig/Tables.h"
#include "widgets/Widgets.h"

#include <gtest/gtest.h>

#include <set>
#include <string>
#include <vector>

using namespace engine;

namespace {

TEST(AllLayouts, CanBeMade) {
  const IgnoreUnknownComponents quiet;
  Engine engine;
  // Layouts name components and widgets by their type, so both registrations come before the first
  // Make.
  RegisterEngineComponents();
  RegisterWidgets();
  const Ref<Node> canvas = Node::New("Camera");
  canvas->Add<Canvas>();
  for (const std::string& name : Module<Layouts>().Names()) {
    const Ref<Node> root = Module<Layouts>().Make(name, canvas);
    // ASSERT rather than EXPECT, since the next line reads the root's name and would crash on a
    // null one.
    ASSERT_TRUE(root) << name;
    EXPECT_EQ(root->name, name) << "the root of a layout file is named like the file";
    DestroyNow(root);
  }
  // Compared once after the loop, so that one run lists the problems of many layouts and doesn't
  // stop at the first.
  EXPECT_EQ(Module<UiProblems>().Text(), "");
}

TEST(AllLayouts, AreInTheFolderOfTheirScreen) {
  Engine engine;
  const std::string text = GameUtil::GetStringFromFile("ui/screens.tsv");
  int missing = 0, all = 0;
  for (std::string_view line : SplitLines(text)) {
    // A line without a tab gives npos for first, and npos + 1 wraps round to 0; the second search
    // then finds nothing either, so the assertion below catches lines with no tab as well as those
    // with one. The heading line must have its two tabs too, as it is skipped only afterwards.
    const std::size_t first = line.find('\t'), second = line.find('\t', first + 1);
    ASSERT_NE(second, std::string_view::npos) << line;
    if (line.starts_with("class\t")) continue;
    // The columns are class, path and header. A row with the path "GuiPrefab/Bag" and the header
    // "bag/Bag.h" gives the folder "bag" and the name "Bag", so its layout belongs at
    // data/ui/bag/Bag.ui.
    const std::string_view path = line.substr(first + 1, second - first - 1);
    const std::string_view header = line.substr(second + 1), folder = header.substr(0, header.find('/'));
    const std::string name(path.substr(path.find('/') + 1));
    ++all;
    // A screen without a layout is only counted and printed; the test fails for a layout that lies
    // in the wrong folder.
    if (!Module<Layouts>().Exists(name))
      ++missing;
    else
      EXPECT_EQ(Module<Layouts>().PlaceOf(name), "data/ui/" + std::string(folder) + "/" + name + ".ui");
  }
  EXPECT_GE(all, 210);
  std::printf("%d of %d screens have no layout yet\n", missing, all);
}

// Panels inside other screens are only drawn when players open them, so their windows are checked here.
TEST(AllLayouts, HaveWindowsThatFitTheNarrowestScreen) {
  Engine engine;
  constexpr int kNarrowest = 1000;
  int windows = 0;
  for (const std::string& name : Module<Layouts>().Names()) {
    const std::string place = Module<Layouts>().PlaceOf(name);
    ForEachPart(GameUtil::GetStringFromFile(place), "\n", [&](std::string_view line) {
      constexpr std::string_view kWindow = " Popup ";
      // The spaces are part of the search, so "Popup" counts only as a word of its own and not as
      // a piece of a longer name. The return below leaves the lambda, that is this one line, and
      // not the test.
      const std::size_t at = line.find(kWindow);
      if (at == std::string_view::npos || line.starts_with('#')) return;
      // "Bag Popup 900x600 dim" leaves "900x600 dim", of which the part before the x is read: 900,
      // which fits into 1000.
      const std::string_view size = Trimmed(line.substr(at + kWindow.size()));
      EXPECT_LE(ReadNumber<int>(size.substr(0, size.find('x'))).value_or(0), kNarrowest) << place << ": " << line;
      ++windows;
    });
  }
  // If the word for windows changed in the layouts, the loop would check nothing; this bound makes
  // that visible.
  EXPECT_GT(windows, 50);
}

// All screens share one look: texts have few sizes, and colours use the names of skin.txt. Screens above a battle and
// boards in the hall have their own.
TEST(AllLayouts, UseTheCommonSizesAndColours) {
  Engine engine;
  for (const std::string& name : Module<Layouts>().Names()) {
    const std::string place = Module<Layouts>().PlaceOf(name);
    if (place.starts_with("data/ui/battle/") || name.starts_with("Scene")) continue;
    const std::string text = GameUtil::GetStringFromFile(place);
    ForEachPart(text, "\n", [&](std::string_view line) {
      ForEachPart(line, " ", [&](std::string_view word) {
        // An ink that begins with # is a colour written out instead of one named in skin.txt.
        EXPECT_FALSE(word.starts_with("ink=#")) << place << ": " << line;
        if (!word.starts_with("size=")) return;
        // The 5 skips "size=". So "size=24" passes as one of the set, "size=28" fails, and
        // "size=40" passes because from 38 on any size is allowed. A size that can't be read
        // becomes 0 and fails.
        const int size = ReadNumber<int>(word.substr(5)).value_or(0);
        const std::set<int> sizes{16, 18, 20, 22, 24, 26, 30, 34};
        EXPECT_TRUE(size >= 38 || sizes.contains(size)) << place << ": " << line;
      });
    });
  }
}

// All lines, those of the folders before the common ones, which is the order in which they count.
std::vector<std::vector<std::string>> SkinLines() {
  // Many layouts share a folder, and the set keeps the table of each folder once.
  // "data/ui/bag/Bag.ui" leads to "data/ui/bag/skin.txt".
  std::set<std::string> tables;
  for (const std::string& name : Module<Layouts>().Names()) {
    const std::string place = Module<Layouts>().PlaceOf(name);
    tables.insert(place.substr(0, place.rfind('/')) + "/skin.txt");
  }
  std::string text;
  // The added line break keeps the last line of one table from running into the first line of the
  // next.
  for (const std::string& table : tables) text += GameUtil::GetStringFromFile(table) + "\n";
  text += GameUtil::GetStringFromFile("data/ui/skin.txt");
  std::vector<std::vector<std::string>> lines;
  ForEachPart(text, "\n", [&](std::string_view line) {
    const auto words = SplitWords(line);
    // The size is tested first, so an empty line never reaches words[0]. Callers rely on this too:
    // they read words[1] without a check.
    if (words.size() < 2 || words[0].starts_with('#') || words[0] == "shape" || words[0] == "colour") return;
    lines.emplace_back(words.begin(), words.end());
  });
  // EXPECT works here, but ASSERT wouldn't compile: it returns without a value, and this function
  // has to return the lines.
  EXPECT_GT(lines.size(), 500u);
  return lines;
}

// The first line that fits a sprite counts.
TEST(SkinTables, HaveNoLineThatAnEarlierOneHides) {
  Engine engine;
  std::vector<std::string> before;
  for (const auto& words : SkinLines()) {
    std::string name, colour;
    // Turns the later pattern into a sample name by putting "~~~" where a star may stand for
    // anything. If "btn_*" came before "btn_big*", it would be tried on "btn_big~~~", fit, and so
    // be reported as hiding it.
    for (char letter : words[0]) name += letter == '*' ? "~~~" : std::string(1, letter);
    for (const std::string& pattern : before)
      EXPECT_FALSE(Module<Skin>().Fits(pattern, name, colour)) << pattern << " hides " << words[0];
    // Added after the check, so that a line isn't compared with itself and only earlier lines can
    // hide later ones.
    before.push_back(words[0]);
  }
}

// Every sprite of a layout, and every icon that a table names, has a picture or a line. Names that code puts together
// are reported when their screen draws them.
TEST(SkinTables, SayHowEachSpriteLooks) {
  const IgnoreUnknownComponents quiet;
  Engine engine;
  RegisterEngineComponents();
  RegisterWidgets();
  std::set<std::string> sprites, icons;
  const Ref<Node> canvas = Node::New("Camera");
  canvas->Add<Canvas>();
  for (const std::string& name : Module<Layouts>().Names()) {
    std::vector<Ref<Sprite>> drawn;
    const Ref<Node> root = Module<Layouts>().Make(name, canvas);
    root->Collect(drawn, Include::All);
    // The set owns copies of the names, which matters because the widgets that hold them are
    // destroyed right after.
    for (const auto& sprite : drawn) sprites.insert(sprite->sprite);
    DestroyNow(root);
  }
  UseTables();
  // An icon column is a text column with "icon" somewhere in its name, whatever the case:
  // "BigIcon" counts as well as "icon_id".
  for (const RowClass* table : kRowClasses)
    for (const Column& column : table->columns)
      if (column.kind == ColumnKind::Text && LowerCase(column.name).find("icon") != std::string::npos)
        for (const RowPointer& row : TableSet::Game()->GetMetaDataMap(*table))
          icons.insert(row->Member<std::string>(column));
  EXPECT_GT(sprites.size(), 300u);
  EXPECT_GT(icons.size(), 300u);
  // The size itself is of no interest. The call makes the skin look the sprite up, and what it
  // can't find appears in UiProblems, which is compared below.
  for (const std::string& name : sprites) Module<Skin>().NaturalSize(name);
  // An icon is fine if a texture exists under GUI/Icons/ or under its bare name. Only when both
  // are missing is the skin asked, and then for the full path.
  for (const std::string& name : icons)
    if (const std::string path = "GUI/Icons/" + name; !assets::Exists<Texture>(path) && !assets::Exists<Texture>(name))
      Module<Skin>().NaturalSize(path);
  EXPECT_EQ(Module<UiProblems>().Text(), "");
}

TEST(SkinTables, NameSignsThatExist) {
  Engine engine;
  DrawList list;
  Painter painter(list);
  painter.SetWidget({}, 1);
  for (const auto& words : SkinLines()) {
    // words[1] exists because SkinLines drops lines of fewer than two words.
    if (words[1] == "like={name}") continue;
    std::string sprite = words[0];
    // The 8 is the length of "{colour}". With the loop below, "btn_{colour}_?*" becomes
    // "btn_lan_11", a plain name that can be drawn. The loop ends because a '1' is no wildcard.
    if (const std::size_t at = sprite.find("{colour}"); at != sprite.npos) sprite.replace(at, 8, "lan");
    for (std::size_t at; (at = sprite.find_first_of("*?")) != sprite.npos;) sprite[at] = '1';
    Module<Skin>().Draw(painter, sprite, {0, 0, 48, 48}, {});
  }
  EXPECT_EQ(Module<UiProblems>().Text(), "");
}

}  // namespace
