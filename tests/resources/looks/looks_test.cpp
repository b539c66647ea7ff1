/*
 * Checks the functions that turn numbers from tables and settings into what the screens show:
 * sprite names, texts, colours and picture paths. Check compares pairs of a result and its
 * expected text. UiRig and TestTables are created first where texts or rows are needed, because
 * the functions read them from shared state, not from arguments. A number just past a table either
 * falls back to a default or gives an empty result, depending on the function.
 */
#include "resources/looks/Currency.h"
#include "resources/looks/Items.h"
#include "resources/looks/Languages.h"
#include "resources/looks/Players.h"
#include "resources/looks/Quality.h"
#include "resources/looks/Vehicles.h"

#include "base/Enum.h"
#include "core/setting/GamePrefs.h"
#include "core/state/GlobalDatas.h"
#include "tables/rows_general.h"
#include "tables/rows_guide.h"
#include "tables/rows_guild.h"
#include "tables/rows_item.h"
#include "tables/rows_ranking.h"
#include "tests/rig/TestTables.h"
#include "tests/rig/UiRig.h"

#include <gtest/gtest.h>

using namespace UICommonUtil;

namespace {

struct Case {
  std::string shown;
  const char* expected;
};
void Check(const std::vector<Case>& cases) {
  for (const Case& one : cases) EXPECT_EQ(one.shown, one.expected);
}

TEST(Looks, QualitiesThatNoTableHasFallBack) {
  // Shop quality 6 gets a default picture. Ranks are stricter: 8 for members and 10 for commanders
  // still have a card, 9 and 11 give an empty text.
  Check({
      {GetQuality(2), "tp_wupin1_lui"},
      {GetQuality(6), "tp_wupin1_bai"},
      {GetShopQuality(5), "tp_pinjie5_cheng"},
      {GetShopQuality(6), "tp_pinjie5_kong"},
      {GetQuality2(-1), "tp_pinjie2_kong1"},
      {GetFrameQuality(0), "tp_pinjiekuang_bai"},
      {GetFrameQuality1(0), "tp_pinjiekuang_kong1"},
      {GetMemberQuitilyBigByRank(8, 2), "member_card2_hongbai"},
      {GetMemberQuitilyBigByRank(9, 2), ""},
      {GetCommanderQuitilyBigByRank(2, 1), "member_card1_bai"},
      {GetCommanderQuitilyBigByRank(10, 1), "member_card1_cheng"},
      {GetCommanderQuitilyBigByRank(11, 1), ""},
      {std::string(Quality16Color(6)), "ffffff"},
      {std::string(Quality16ColorByLegionLog(4)), "A046C8"},
  });
  EXPECT_EQ(QualityColor(6), ColorDefault);
  EXPECT_EQ(GetColorByInt(5), Rgb(0xFF5050));
}

TEST(Looks, ColoursAreReadPairByPair) {
  EXPECT_EQ(GetColorByHex("F57800"), Rgb(0xF57800));
  // Each pair of digits is a channel of its own: an unreadable or missing pair counts as 00 and
  // the others are kept.
  EXPECT_EQ(GetColorByHex("zz7800"), Rgb(0x007800));
  EXPECT_EQ(GetColorByHex("f5"), Rgb(0xF50000));
  EXPECT_EQ(ParseColor("[f57800]", 1), Rgb(0xF57800));
  EXPECT_FALSE(ParseColor("", 1));
}

TEST(Looks, CurrenciesVehiclesAndEquipmentHaveTheirOddOnes) {
  const UiRig ui;
  // A number can be known to one function and not to the next: currency 9 has a name but no
  // sprite, vehicle type 8 a name but no big sprite. Vehicle type 0 ignores the suffix "3", while
  // type 3 gets it appended.
  Check({
      {GetCurrencySpriteName(1, true), "UI_Public_jintiao2"},
      {GetCurrencySpriteName(13, true), "UI_Public_zhanlinbi1"},
      {GetCurrencySpriteName(4, true), "UI_Public_jungong"},
      {GetCurrencySpriteName(9998, false), "UI_Public_juntuanjifen"},
      {GetCurrencySpriteName(9, false), ""},
      {GetCurrencySpriteName(9999, false), ""},
      {GetCurrencyName(9), "VIP points"},
      {GetCurrencyName(10), ""},
      {NameOfMoney(2), "Silver"},
      {NameOfMoney(21), "Paint tins"},
      {GetMoneyName(2), "Silver"},
      {GetMoneyName(99), ""},
      {GetVehicleTypeName(8), "Artillery"},
      {GetVehicleTypeName(4), ""},
      {GetVehicleType(0, "3"), "tp_zaiju_quanbu"},
      {GetVehicleType(3, "3"), "tp_zaiju_zhaungjia3"},
      {GetVehicleType(4, "3"), ""},
      {GetVehicleBigSpriteName(3), "tp_zhuangjia_da"},
      {GetVehicleBigSpriteName(8), ""},
      {GetWeaponSlotIcon(100), ""},
      {GetWeaponSlotIcon(900), "weaponslot_daodan"},
      {GetEquipTypeDesc(13), "Howitzer"},
      {GetEquipTypeDesc(900), "Fire control"},
      {GetEquipTypeDesc(0), "All"},
      {GetEquipTypeDesc(10), "Rear armour"},
      {GetMemberType(8, 6), "icon_officer_r_bujiyuan"},
      {GetMemberType(4, 1), ""},
      {GetMemberType(0, 1), ""},
      {GetMemberType(1, 7), ""},
      {GetScienceIcon(8, "x"), "GUI/Icons/Skill/rocket/x"},
      {GetScienceIcon(-1, "x"), "GUI/Icons/Skill/currency/x"},
      {MedalIcon(3007), "gx_cl7"},
      {MedalIcon(3008), ""},
  });
}

TEST(Looks, ItemsAreNamedInTheirColour) {
  const UiRig ui;
  // One item of quality 2, which is 00ff00 in the usual colours and 5AC84B in those of the legion
  // log. Item 2 has no row, and must give an empty text instead of bare colour tags.
  const TestTables tables({{&StdItem::kClass, "id item_name item_icon item_quality\n1 ID_Item_1001 steel 2\n"}});
  Check({
      {GetItemName(1), "Steel"},
      {GetItemName(1, 12), "Steel × 12"},
      {GetItemName(2), ""},
      {GetItemNameIncludeColor(1, 3), "[00ff00]Steel × 3[-]"},
      {GetItemNameIncludeColorByLegionLog(1), "[5AC84B]Steel[-]"},
      {GetItemNameIncludeColor(2, 3), ""},
      {GetItemIcon(1), "GUI/Icons/steel"},
      {GetItemIcon(2), ""},
      {GetIconMark("GUI/Icons/steel"), "S"},
      {GetIconMark("GUI/Icons/other"), ""},
  });
}

TEST(Looks, RanksAndGradesEndWhereTheirTablesEnd) {
  const UiRig ui;
  // The ranges of sports rows 1 and 2 share the 999, 2000 to 2999 belongs to no row, and there is
  // no row 3. In the flags, rank_max is the better rank and thus the smaller number: row 2 covers
  // 2 to 10.
  const TestTables tables({
      {&StdRoleInfo::kClass, "rank rankname\n1 ID_Rank_1\n2 ID_Rank_2\n"},
      {&StdSports::kClass, "id min max\n1 0 999\n2 999 1999\n4 3000 3999\n"},
      {&StdFunctionOpen::kClass, "ID level\n7 2\n"},
      {&StdLegionFlag::kClass, "id rank_max rank_min flag_big flag_small\n1 1 1 first first_s\n2 2 10 ten ten_s\n"},
  });
  EXPECT_EQ(GetMilitaryRankName(-5), "Recruit");
  EXPECT_FALSE(IsMaxMilitaryRank(1));
  // 2 is the last row, and a rank beyond it such as 9 counts as the highest too, though it has no
  // picture.
  EXPECT_TRUE(IsMaxMilitaryRank(2));
  EXPECT_TRUE(IsMaxMilitaryRank(9));
  EXPECT_EQ(MilitaryRankPicture(9), "");

  EXPECT_TRUE(GetMetaData<StdSports>(2));  // a row that was requested before comes first in the iteration
  // 999 fits both rows; the one with the lower id has to win in whatever order the rows come.
  EXPECT_EQ(GetRank(999), GetMetaData<StdSports>(1));
  EXPECT_FALSE(GetRank(2500));
  // Too large for a signed 32-bit number, so it must not be taken for a small or negative one.
  EXPECT_FALSE(GetRank(4000000000u));
  EXPECT_EQ(GetNextRank(1), GetMetaData<StdSports>(2));
  EXPECT_FALSE(GetNextRank(3));  // row 3 itself is missing, though 4 exists
  EXPECT_FALSE(GetLastRank(1));

  // Function 7 opens at level 2, so reaching exactly that is enough; 8 has no row and stays
  // closed.
  GlobalDatas::Datas().SetMilitaryrank(2);
  EXPECT_TRUE(GetFuntionOpenData(7));
  EXPECT_FALSE(GetFuntionOpenData(8));
  EXPECT_EQ(GetLegionRankFlagTexture(1, true), "first");
  EXPECT_EQ(GetLegionRankFlagTexture(10, false), "ten_s");
  EXPECT_EQ(GetLegionRankFlagTexture(11, true), "");
  EXPECT_EQ(LegionRankFlagPicture(1, true), "GUI/Textures/first");
  EXPECT_EQ(LegionRankFlagPicture(11, true), "");
}

TEST(Looks, LanguagesHaveTheirOwnPicturesAndSounds) {
  const TestTables tables(
      {{&StdParticle::kClass, "index id Chinese English Other Ft\n1 win win_cn win_en win_other win_ft\n"}});
  StdVoices voice;
  voice.soundfile = "cn";
  voice.tr_soundfile = "tr";
  voice.en_soundfile = "en";
  static constexpr struct {
    SystemLanguage language;
    const char *picture, *effect, *voice, *vip, *newVip;
  } kCases[] = {
      {SystemLanguage::English, "en/logo", "win_en", "en", "Icon_Vip_3_hw", "Icon_Vip_3_hw"},
      {SystemLanguage::Thai, "th/logo", "win_other", "", "Icon_Vip_3_hw", "Icon_Vip_3_hw"},
      {SystemLanguage::ChineseTraditional, "logo", "win_ft", "tr", "Icon_Vip_3_hw", "Icon_Vip_3_hw"},
      {SystemLanguage::ChineseSimplified, "logo", "win_cn", "cn", "Icon_Vip_3", "Icon_Vip_03"},
  };
  for (const auto& one : kCases) {
    const UiRig ui;
    // InitCdnLanguage takes no argument and depends on this setting, so the setting has to be
    // stored first.
    GamePrefs::SetIntValue(PrefsType_SYSTEMLANGUAGE_KEY, Num(one.language));
    StringMessageLoc::InitCdnLanguage();
    // lose has no row and keeps its name, and logo_s gives the same effect in each language. The
    // voice has no file for Thai, hence its empty text.
    Check({{GetLocalizePictureName("logo"), one.picture},
           {GetUIParticleByLanguage("win"), one.effect},
           {GetUIParticleByLanguage("lose"), "lose"},
           {GetUIParticleByLanguage("logo_s"), "logo_ironmereduel"},
           {GetVoiceFileName(voice), one.voice},
           {GetVipSprite(3), one.vip},
           {GetNewVipSprite(3), one.newVip}});
  }
  EXPECT_EQ(GetBlueDiamondIconByLevel(3, true, true, true), "bd_s_luxury_year_level_3");
  // Level 0 gives no icon, even with the three flags set.
  EXPECT_EQ(GetBlueDiamondIconByLevel(0, true, true, true), "");
}

}  // namespace
