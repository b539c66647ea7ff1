/*
 * Builds asset paths from names, mostly by putting a fixed folder in front, and gives an empty
 * path for an empty name or an absent row.
 */
#include "resources/GamePathHelper.h"

#include "base/Enum.h"
#include "core/setting/GamePrefs.h"
#include "core/setting/PrefsType.h"
#include "tables/rows_item.h"
#include "ui/language/StringMessageLoc.h"

#include <gtest/gtest.h>

namespace {

TEST(GamePathHelper, NamesThatFollowARule) {
  engine::Engine engine;
  EXPECT_EQ(GamePathHelper::GetVehiclePath("Bulwark"), "Vehicles/Vehicles/Bulwark/Bulwark");
  EXPECT_EQ(GamePathHelper::GetIconPath(""), "") << "a row without a picture shows none";
  EXPECT_EQ(GamePathHelper::GetSoundPath("fire"), "Sounds/fire");
  // A name that already contains its folder doesn't get another one.
  EXPECT_EQ(GamePathHelper::GetSoundPath("Battle/Sounds/fire"), "Battle/Sounds/fire");
  EXPECT_EQ(GamePathHelper::GetSoundPath(""), "");
  const auto bigVipIcon = [](SystemLanguage language, std::string_view level) {
    // The old state is dropped first, so that each call starts with the language that is set next.
    StringMessageLoc::Ins() = {};
    GamePrefs::SetIntValue(PrefsType_SYSTEMLANGUAGE_KEY, Num(language));
    StringMessageLoc::InitCdnLanguage();
    return GamePathHelper::GetBigVipIcon(level);
  };
  EXPECT_EQ(bigVipIcon(SystemLanguage::Russian, "10"), "GUI/Icons/BigVipIcon/IconVipX_10");
  // The ending _hw depends on both language and level: Russian has it at 12 but not at 10, and
  // traditional Chinese lacks it at 12.
  EXPECT_EQ(bigVipIcon(SystemLanguage::Russian, "12"), "GUI/Icons/BigVipIcon/IconVipX_12_hw");
  EXPECT_EQ(bigVipIcon(SystemLanguage::ChineseTraditional, "12"), "GUI/Icons/BigVipIcon/IconVipX_12");

  StdItem item;
  item.item_icon = "medal";
  EXPECT_EQ(GamePathHelper::GetStdItemIconPath(&item), "GUI/Icons/medal");
  item.item_type = 3;
  item.item_to_param1 = 9;
  EXPECT_EQ(GamePathHelper::GetStdItemIconPath(&item), "GUI/Icons/MemberIcon/medal");
  EXPECT_EQ(GamePathHelper::GetStdItemIconPath(nullptr), "");
}

}  // namespace
