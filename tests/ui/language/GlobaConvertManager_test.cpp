/*
 * Checks how GetCarrying shortens big numbers with English or Chinese units. The language is
 * stored in the preferences first, and InitCdnLanguage must run before the numbers are formatted
 * for it.
 */
#include "ui/language/GlobaConvertManager.h"

#include "base/Enum.h"
#include "core/setting/GamePrefs.h"
#include "tests/rig/UiRig.h"
#include "ui/language/StringMessageLoc.h"

#include <gtest/gtest.h>

// Above the largest unit, the whole part is not shortened.
TEST(BigNumbers, HaveFourDigitsAndAUnit) {
  constexpr struct {
    std::uint64_t number;
    const char *english, *chinese;
  } kCases[] = {
      {0, "0", "0"},
      {999, "999", "999"},
      {1000, "1K", "1000"},
      {12345, "12.34K", "1.234万"},  // cut, not rounded
      {10050, "10.05K", "1.005万"},
      {999999, "999.9K", "99.99万"},
      {1234567, "1.234M", "123.4万"},
      {1234567890123, "1.234T", "1.234万亿"},
      {18446744073709551615u, "18446744T", "18446744万亿"},
  };
  for (const bool chinese : {false, true}) {
    UiRig rig;
    // Thai has no units of its own
    const auto language = chinese ? SystemLanguage::ChineseSimplified : SystemLanguage::Thai;
    GamePrefs::SetIntValue(PrefsType_SYSTEMLANGUAGE_KEY, Num(language));
    StringMessageLoc::InitCdnLanguage();
    for (const auto& one : kCases)
      EXPECT_EQ(GlobaConvertManager::Ins().GetCarrying(one.number), chinese ? one.chinese : one.english);
    // The 2 asks for two digits, which cuts 91.88M to 91M. Whole digits are kept even beyond that,
    // hence 9188万.
    EXPECT_EQ(GlobaConvertManager::Ins().GetCarrying(91880000, 2), chinese ? "9188万" : "91M");
  }
}
