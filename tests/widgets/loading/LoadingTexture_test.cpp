/*
 * Draws loading pictures many times and compares which ones turn up. The weights in the picture
 * sheet, rules that look at the player and a name kept in the preferences decide what can appear.
 * The fixture clears that name and fixes the language, and Drawn turns the random draws into a
 * short, stable string of digits.
 */
#include "widgets/loading/LoadingTexture.h"

#include "base/Enum.h"
#include "core/setting/GamePrefs.h"
#include "core/setting/PrefsType.h"
#include "state/economy/vip/VipDatas.h"
#include "tables/rows_general.h"
#include "tests/rig/TestTables.h"
#include "tests/rig/UiRig.h"

#include <gtest/gtest.h>

#include <set>

namespace {

class LoadingPicture : public testing::Test {
protected:
  LoadingPicture() {
    GamePrefs::SetStringValue(PrefType_Start_Hidden_Texture_Name, {});
    // The sheets below fill just the column name_En, so the language is set before the texts are
    // initialised.
    GamePrefs::SetIntValue(PrefsType_SYSTEMLANGUAGE_KEY, Num(SystemLanguage::English));
    StringMessageLoc::InitCdnLanguage();
  }

  // The numbers of all pictures that are drawn, in order.
  std::string Drawn(int times = 200) {
    const auto picture = engine::Node::New("Picture", ui.canvas)->Add<engine::Picture>();
    // The set drops repeats and sorts, so the result doesn't depend on the order of the draws.
    std::set<std::string> names;
    for (int i = 0; i < times; ++i) {
      LoadingTextureManager::ShowPicture(picture);
      names.insert(picture->texture->name);
    }
    std::string numbers;
    // Takes the first digit, so loading3 gives 3. A name without a digit would make substr throw.
    for (const std::string& name : names) numbers += name.substr(name.find_first_of("0123456789"), 1);
    return numbers;
  }
  UiRig ui;
};

using Sheet = TestTables::Sheet;
constexpr const char* kAnyRule = "ID type parameter1 parameter2 classification weight\n1 3 0 0 7 1\n";

TEST_F(LoadingPicture, AppearsAsOftenAsItsWeightSays) {
  // With equal weights both pictures turn up. If the weights are all 0 the first row is taken, and
  // with 0 against 5 the first never appears.
  const std::pair<const char*, const char*> cases[] = {
      {"1 7 loading1 1\n2 7 loading3 1\n", "13"},
      {"1 7 loading1 0\n2 7 loading3 0\n", "1"},
      {"1 7 loading1 0\n2 7 loading3 5\n", "3"},
      {"1 8 loading1 1\n", "2"},  // none of this class: the default
  };
  for (const auto& [rows, numbers] : cases) {
    const TestTables tables({Sheet{&StdLoading::kClass, kAnyRule},
                             Sheet{&StdLoading2::kClass, std::string("ID classification name_En weight\n") + rows}});
    EXPECT_EQ(Drawn(), numbers) << rows;
  }
}

TEST_F(LoadingPicture, DependsOnThePlayerAfterTheLogin) {
  const TestTables tables({Sheet{&StdLoading::kClass,
                                 "ID type parameter1 parameter2 classification weight\n"
                                 "1 3 0 0 1 1\n2 1 0 0 3 1\n3 1 1 9 4 1\n4 2 4 6 5 1\n"},
                           Sheet{&StdLoading2::kClass,
                                 "ID classification name_En weight\n1 1 loading1 1\n3 3 loading3 1\n4 4 loading4 1\n"
                                 "5 5 loading5 1\n"}});
  // Before the login the type 3 rule applies. At level 3 the type 2 rule for 4 to 6 doesn't fit
  // yet; level 6 still lies inside, so picture 5 joins picture 3.
  EXPECT_EQ(Drawn(), "1");
  VipDatas::Ins().vipInfo.emplace().level = 3;
  EXPECT_EQ(Drawn(), "3");
  VipDatas::Ins().vipInfo->level = 6;
  EXPECT_EQ(Drawn(), "35");
}

TEST_F(LoadingPicture, StaysTheSameFromTheStartOfTheProgram) {
  const auto picture = engine::Node::New("Picture", ui.canvas)->Add<engine::Picture>();
  std::set<std::string> names;
  for (int i = 0; i < 20; ++i) {
    LoadingTextureSetter::ShowPicture(picture);
    names.insert(picture->texture->name);
  }
  EXPECT_EQ(names.size(), 1u) << "the picture stays if the screen is created again";
  const auto first = picture->texture;
  // The manager repeats the picture of the start once and then draws freely.
  LoadingTextureManager::ShowPicture(picture);
  EXPECT_EQ(picture->texture, first);
  EXPECT_GT(Drawn(400).size(), 1u) << "the picture of the start is only kept once";
}

TEST_F(LoadingPicture, IsReplacedIfAnUpdateHasRemovedIt) {
  const auto picture = engine::Node::New("Picture", ui.canvas)->Add<engine::Picture>();
  // No picture has this name, so another one has to take its place.
  GamePrefs::SetStringValue(PrefType_Start_Hidden_Texture_Name, "removed");
  LoadingTextureSetter::ShowPicture(picture);
  ASSERT_TRUE(picture->texture);
  EXPECT_NE(picture->texture->name.find("loading"), std::string::npos) << picture->texture->name;
}

}  // namespace
