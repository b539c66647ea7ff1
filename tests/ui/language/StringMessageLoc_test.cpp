/*
 * Checks how ids become texts. ReadCdnDatas takes lines of id|text, ReadLanguageDatas takes a
 * binary file with a count and length-prefixed strings, and L returns the text, or the id if there
 * is none. The later tests go through InitCdnLanguage and InitLoc, which follow the language in
 * the preferences and finish some time after the call, so these tests wait with Until. All texts
 * live in one shared instance, which the fixture empties before each test.
 */
#include "ui/language/StringMessageLoc.h"

#include "base/Enum.h"
#include "base/Format.h"
#include "core/setting/GamePrefs.h"
#include "engine/platform.h"
#include "tests/resources/GameFiles.h"
#include "tests/rig/UiRig.h"
#include "ui/language/HasText.h"

#include <gtest/gtest.h>

#include <chrono>
#include <thread>

using namespace engine;
using enum SystemLanguage;

namespace {

// A language file as the build makes it; lengths below 128 take one byte.
std::string File(std::initializer_list<std::pair<std::string, std::string>> texts) {
  std::string file(4, '\0');
  // Only the lowest byte of the four-byte count is set, so the count is right for up to 255 texts.
  file[0] = char(texts.size());
  for (const auto& [id, text] : texts)
    for (const std::string& part : {id, text}) {
      // The low seven bits come first, and the top bit says that another byte follows: 300 becomes
      // 0xAC 0x02. Two bytes are enough below 16384.
      if (part.size() >= 128) file += char(part.size() | 0x80);
      file += char(part.size() >= 128 ? part.size() >> 7 : part.size());
      file += part;
    }
  return file;
}

struct TextsTest : testing::Test {
  UiRig rig;
  TextsTest() { StringMessageLoc::Ins() = {}; }
  // Waits in real time, since other threads read the files.
  template <class F> bool Until(F&& happened) {
    // Gives up after 5000 rounds, which take at least five seconds.
    for (int i = 0; i < 5000 && !happened(); ++i) {
      rig.Step();
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    return happened();
  }
};

TEST_F(TextsTest, IdsGiveTheTextsOfTheLanguageFile) {
  const std::string longText(300, 'x');
  // Lines without a bar are skipped, a second bar ends the text, spaces are kept, and a written \n
  // becomes a line break. ID_D has an empty text and so adds nothing, while the unknown ID_E
  // returns itself.
  StringMessageLoc::ReadCdnDatas("ID_A|early\r\n\r\nno line\nID_B| b |more\nID_C|1\\n2\nID_D|");
  EXPECT_EQ(L("ID_A") + L("ID_B") + L("ID_C") + L("ID_D") + L("ID_E") + L(""), "early b 1\n2ID_E");
  // The file replaces the earlier text of ID_A, and the first of its two entries wins. ID_B is not
  // in the file and keeps its text.
  EXPECT_TRUE(StringMessageLoc::ReadLanguageDatas(
      AsBytes(File({{"ID_A", "late\\nr"}, {"ID_A", "again"}, {"ID_L", longText}, {"", "nothing"}}))));
  EXPECT_EQ(L("ID_A") + L("ID_B") + L(""), "late\nr b ");
  EXPECT_EQ(L("ID_L"), longText);
}

TEST_F(TextsTest, ADamagedFileKeepsItsFirstTexts) {
  const std::string whole = File({{"ID_A", "a"}, {"ID_B", std::string(200, 'b')}});
  for (std::size_t length = 0; length < whole.size(); length += length < 20 ? 1 : 50) {
    StringMessageLoc::Ins() = {};
    EXPECT_FALSE(StringMessageLoc::ReadLanguageDatas(AsBytes(whole.substr(0, length)))) << length;
    // The count takes 4 bytes, "ID_A" with its length 5 and "a" with its length 2, so the first
    // text is complete from 11 bytes on.
    EXPECT_EQ(L("ID_A"), length < 11 ? "ID_A" : "a") << length;
    EXPECT_EQ(L("ID_B"), "ID_B");
  }
  // A count of 0x7FFFFFFF, followed by length bytes that all announce another one, must be
  // refused.
  EXPECT_FALSE(StringMessageLoc::ReadLanguageDatas(AsBytes("\xFF\xFF\xFF\x7F\xFF\xFF\xFF\xFF\xFF\xFF")));
}

TEST_F(TextsTest, ArgumentsAreFilledIn) {
  // Parts after the id fill the numbered places, and surplus ones are ignored. If an argument is
  // lacking or the text has a broken place, the composite comes back as it was. An empty part
  // still counts as an argument.
  StringMessageLoc::ReadCdnDatas("ID_Won|{0} won {1}\nID_Plain|plain\nID_Bad|{0\n");
  static constexpr std::pair<const char*, const char*> kCases[] = {
      {" ID_Won|Kestrel|3 ", "Kestrel won 3"},
      {"ID_Won|Kestrel", "ID_Won|Kestrel"},
      {"ID_Won||", " won "},
      {"ID_Plain|1", "plain"},
      {"ID_Plain", "plain"},
      {"ID_Bad|1", "ID_Bad|1"},
      {"no id", "no id"},
      {"  ", ""},
  };
  for (const auto& [composite, text] : kCases) EXPECT_EQ(LParsed(composite), text) << composite;
  EXPECT_EQ(L("ID_Won|Kestrel|3") + L("ID_None|3"), "Kestrel won 3ID_None|3");
  EXPECT_TRUE(HasText("ID_Plain") && !HasText("ID_None"));
}

TEST_F(TextsTest, TheLanguageIsThePlayersOrTheSystems) {
  // A stored choice wins over the locale: 20 gives Indonesian even with th_TH. With -1 the locale
  // decides, and ja_JP or a bare zh ends in English.
  constexpr struct {
    int chosen;
    const char* locale;
    SystemLanguage language;
  } kCases[] = {{-1, "es_ES.UTF-8", Spanish},
                {20, "th_TH", Indonesian},
                {-1, "ja_JP", English},
                {-1, "zh", English},
                {-1, "zh_TW", ChineseTraditional},
                {-1, "", English},
                {-1, "zh_CN.UTF-8", ChineseSimplified}};
  for (const auto& one : kCases) {
    GamePrefs::SetIntValue(PrefsType_SYSTEMLANGUAGE_KEY, one.chosen);
    Module<Desktop>().locale = one.locale;
    EXPECT_EQ(StringMessageLoc::GetPrefsSystemLanguage(), one.language) << one.locale;
  }
}

TEST_F(TextsTest, TheGamesOwnFilesAreRead) {
  for (const auto& [language, ok, cancel] :
       {std::tuple(Russian, "ОК", "Отмена"), std::tuple(ChineseSimplified, "确定", "取消")}) {
    // Without this, texts of the previous language could satisfy the checks of the next one.
    StringMessageLoc::Ins() = {};
    GamePrefs::SetIntValue(PrefsType_SYSTEMLANGUAGE_KEY, Num(language));
    StringMessageLoc::InitCdnLanguage();
    // ID_OK must have its text after InitCdnLanguage alone, before InitLoc is called.
    EXPECT_TRUE(Until([ok = ok] { return L("ID_OK") == ok; }));
    bool done = false;
    StringMessageLoc::InitLoc([&done] { done = true; });
    EXPECT_TRUE(Until([&] { return done; }) && StringMessageLoc::Ins().mIsInitFinished);
    EXPECT_EQ(L("ID_Cancel"), cancel);
    EXPECT_NE(L("ID_TimeHour"), "ID_TimeHour");
  }
}

// Publishers may only know the texts of their own editions.
TEST_F(TextsTest, TheGamesOwnTextsStayBehindADownloadedFile) {
  GamePrefs::SetIntValue(PrefsType_SYSTEMLANGUAGE_KEY, Num(Spanish));
  GameFiles::WriteBundle("Datas/Languages/Language_Spanish", TextAsset::kKind, "Language_Spanish.bytes",
                         File({{"ID_OK", "Listo"}, {"ID_Talk", "dice"}, {"ID_AdPartAttributeUnLock", "Con {0}"}}));
  StringMessageLoc::ReadCdnDatas("ID_Back|Atrás del todo");
  bool done = false;
  StringMessageLoc::InitLoc([&done] { done = true; });
  EXPECT_TRUE(Until([&] { return done; }));
  // Three sources meet here: the downloaded file gives ID_OK, the lines read above give ID_Back,
  // and the game's own texts fill in ID_Cancel.
  EXPECT_EQ(L("ID_OK") + " " + L("ID_Back") + " " + L("ID_Cancel"), "Listo Atrás del todo Cancelar");
  // Exists does not count the game's own texts, although L returns them.
  EXPECT_FALSE(StringMessageLoc::Exists("ID_Cancel"));
  // The downloaded "dice" has no place for an argument, so the game's own text is used instead.
  // "Con {0}" has its place and is kept.
  EXPECT_NE(Format(L("ID_Talk"), "Marta").find("Marta"), std::string::npos) << "the other text would lose the name";
  EXPECT_EQ(Format(L("ID_AdPartAttributeUnLock"), 3), "Con 3");
}

TEST_F(TextsTest, AnUnknownLanguageCountsAsNoneChosen) {
  GamePrefs::SetIntValue(PrefsType_SYSTEMLANGUAGE_KEY, 77);
  bool done = false;
  StringMessageLoc::InitCdnLanguage();
  StringMessageLoc::InitLoc([&done] { done = true; });
  // No language has the number 77, but loading must still finish and call back.
  EXPECT_TRUE(Until([&] { return done; }));
  EXPECT_TRUE(StringMessageLoc::Ins().mIsInitFinished);
  EXPECT_NE(L("ID_OK"), "ID_OK");
}

}  // namespace
