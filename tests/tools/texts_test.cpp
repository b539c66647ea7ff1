/*
 * Runs the script for translations as a separate process on a small set of sheets in a temporary
 * folder. The constructor writes the list of languages and one sheet with English and Chinese
 * texts. The tests then edit sheets as a translator or a developer would, run a command, and
 * compare its exit status, its output and the sheets it has rewritten. Each run replaces the
 * output of the one before, so Out() has to be read before the next Run().
 */
#include "base/Files.h"
#include "tests/rig/TempFolder.h"

#include <gtest/gtest.h>

#include <cstdlib>

namespace fs = std::filesystem;

namespace {

struct Texts : testing::Test {
  const TempFolder folder{"texts"};
  // Absolute, because Run() changes into the temporary folder. It is resolved against the folder
  // in which the test was started.
  const std::string script = fs::absolute("tools/texts.py");

  Texts() {
    Write("languages.txt", "English\nChineseSimplified\n");
    Write("garage.tsv", Sheet("ID_Gun\tGun\t炮", "ID_Buy\tBuy {0}\t购买{0}"));
  }
  static std::string Sheet(const std::string& one, const std::string& other) {
    return "id\tEnglish\tSimplified Chinese\n" + one + "\n" + other + "\n";
  }
  void Write(const std::string& file, const std::string& text) {
    fs::create_directories((folder / ("data/texts/" + file)).parent_path());
    GameUtil::SaveStringToFile(folder / ("data/texts/" + file), text);
  }
  std::string Read(const std::string& file) { return GameUtil::GetStringFromFile(folder / ("data/texts/" + file)); }
  bool Run(const std::string& arguments) {
    const std::string path = static_cast<const fs::path&>(folder).string();
    // True only if both the change of folder and the script succeed. Only the standard output is
    // kept, so errors of Python itself appear in the test's log and not in Out().
    return std::system(Format("cd {0} && python3 {1} {2} >out", path, script, arguments).c_str()) == 0;
  }
  std::string Out() { return GameUtil::GetStringFromFile(folder / "out"); }
  // Replaces only the first match. Callers include the tabs, as in "\tGun\t", so that the id
  // ID_Gun isn't hit and the translation lands in the third column.
  void Translate(const std::string& language, const std::string& from, const std::string& to) {
    std::string sheet = Read(language);
    const std::size_t at = sheet.find(from);
    ASSERT_NE(at, sheet.npos) << from << " in " << sheet;
    Write(language, sheet.replace(at, from.size(), to));
  }
};

TEST_F(Texts, TranslationsOutliveChangesOfTheEnglish) {
  ASSERT_TRUE(Run("open Russian"));
  EXPECT_NE(Out().find("2 texts are missing"), std::string::npos);
  Translate("Russian/garage.tsv", "\tGun\t", "\tGun\tПушка");
  Translate("Russian/garage.tsv", "Buy {0}\t", "Buy {0}\tКупить: {0}");
  ASSERT_TRUE(Run("open Russian"));
  EXPECT_NE(Out().find("0 texts are missing"), std::string::npos);

  // One text is rewritten, one moves to another sheet, and a new one has the same English.
  Write("garage.tsv", Sheet("ID_Gun\tCannon\t炮", "ID_Weapon\tBuy {0}\t武器{0}"));
  Write("economy.tsv", Sheet("ID_Buy\tBuy {0}\t购买{0}", "ID_Sell\tSell\t出售"));
  ASSERT_TRUE(Run("open Russian"));
  // A question mark means that a translation needs another look: ID_Gun has a new English, and
  // ID_Weapon is a new id that borrows the translation of the same English.
  EXPECT_EQ(Read("Russian/garage.tsv"),
            "id\tEnglish\tRussian\nID_Gun\tCannon\t?Пушка\nID_Weapon\tBuy {0}\t?Купить: {0}\n");
  // ID_Buy keeps its translation unmarked, since its id and its English are the same as in the
  // other sheet.
  EXPECT_EQ(Read("Russian/economy.tsv"), "id\tEnglish\tRussian\nID_Buy\tBuy {0}\tКупить: {0}\nID_Sell\tSell\t\n");
  // In the list, a marked translation gives way to the English text.
  ASSERT_TRUE(Run("list Russian"));
  EXPECT_NE(Out().find("ID_Gun\tCannon\n"), std::string::npos) << "not reviewed yet";
  EXPECT_NE(Out().find("ID_Buy\tКупить: {0}\n"), std::string::npos);
}

TEST_F(Texts, ReleasesNeedTheTranslationsThatPlayersCanChoose) {
  ASSERT_TRUE(Run("open Spanish"));
  // Spanish isn't in languages.txt yet, so its gaps don't hold up a release.
  EXPECT_TRUE(Run("check languages --release"));
  Write("languages.txt", "English\nSpanish\n");
  EXPECT_TRUE(Run("check languages")) << "new texts don't wait for translators";
  EXPECT_NE(Out().find("Spanish: 2 texts are missing"), std::string::npos);
  EXPECT_FALSE(Run("check languages --release"));
  Translate("Spanish/garage.tsv", "\tGun\t", "\tGun\tCañón");
  Translate("Spanish/garage.tsv", "Buy {0}\t", "Buy {0}\tComprar");
  EXPECT_FALSE(Run("check languages")) << "the placeholder {0} is missing";
  Translate("Spanish/garage.tsv", "Comprar", "Comprar {0}");
  EXPECT_TRUE(Run("open all"));
  EXPECT_TRUE(Run("check languages --release")) << Out();
}

TEST_F(Texts, TranslationsThatSayWhatWasWrongBeforeAreNoticed) {
  Write("languages.txt", "English\nChineseSimplified\nSpanish\n");
  ASSERT_TRUE(Run("open all"));
  Translate("Spanish/garage.tsv", "\tGun\t", "\tGun\tCañón");
  Translate("Spanish/garage.tsv", "Buy {0}\t", "Buy {0}\tComprar {0}");
  ASSERT_TRUE(Run("open all"));
  ASSERT_TRUE(Run("check languages --release")) << Out();

  // The English is replaced everywhere at once, and only one of the translations is corrected, too.
  for (const std::string file : {"garage.tsv", "Spanish/garage.tsv"}) {
    // The English column of the Spanish sheet changes too, so the two sheets agree with each
    // other. The change can only be noticed by what earlier runs have recorded.
    Translate(file, "\tGun\t", "\tMine\t");
    Translate(file, "Buy {0}", "Lend {0}");
  }
  Translate("Spanish/garage.tsv", "Cañón", "Mina");
  EXPECT_FALSE(Run("check languages"));
  EXPECT_NE(Out().find("the English of ID_Buy has changed, but not its Spanish"), std::string::npos) << Out();
  EXPECT_EQ(Out().find("the English of ID_Gun has changed, but not its Spanish"), std::string::npos) << Out();

  ASSERT_TRUE(Run("open all"));
  // Opening marks the translations that stayed the same while their English changed, also the
  // Chinese ones in the main sheet. "Mina" was corrected along with its English and stays
  // unmarked.
  EXPECT_EQ(Read("garage.tsv"), Sheet("ID_Gun\tMine\t?炮", "ID_Buy\tLend {0}\t?购买{0}"));
  EXPECT_EQ(Read("Spanish/garage.tsv"), "id\tEnglish\tSpanish\nID_Gun\tMine\tMina\nID_Buy\tLend {0}\t?Comprar {0}\n");
  EXPECT_TRUE(Run("check languages"));
  EXPECT_FALSE(Run("check languages --release"));

  Translate("garage.tsv", "?炮", "地雷");
  // Confirms that the old translations of this id still fit, in all languages: the marks go, and
  // the release check below passes.
  ASSERT_TRUE(Run("keep ID_Buy"));
  EXPECT_EQ(Read("garage.tsv"), Sheet("ID_Gun\tMine\t地雷", "ID_Buy\tLend {0}\t购买{0}"));
  EXPECT_TRUE(Run("check languages --release")) << Out();
}

TEST_F(Texts, ThaiLinesEndBetweenWords) {
  ASSERT_TRUE(Run("open Thai"));
  // The doubled backslash puts the two characters \n into the sheet, not a line break.
  Translate("Thai/garage.tsv", "Buy {0}\t", "Buy {0}\tซื้อรถถัง{0}คัน\\nกดปุ่ม");
  ASSERT_TRUE(Run("list Thai"));
  // U+200B is a space without width, at which a line may end. None is put next to the placeholder
  // or the \n.
  EXPECT_NE(Out().find("ID_Buy\tซื้อ\u200bรถ\u200bถัง{0}คัน\\nกด\u200bปุ่ม\n"), std::string::npos) << Out();

  // Words of the glossary stay whole, and texts without an end of a word are marked, too.
  Write("glossary.tsv", "English\tThai\ntank\tรถถัง\n");
  Translate("Thai/garage.tsv", "\tGun\t", "\tGun\tปืน 152 มม.");
  ASSERT_TRUE(Run("list Thai"));
  EXPECT_NE(Out().find("ID_Buy\tซื้อ\u200bรถถัง{0}คัน\\nกด\u200bปุ่ม\n"), std::string::npos) << Out();
  EXPECT_NE(Out().find("ID_Gun\tปืน 152 มม.\u200b\n"), std::string::npos) << Out();

  // So do listed words, also if the dictionary takes their beginning for another word, and some stay with their
  // neighbour.
  Write("thai_words.txt", "# Comment\nกรอบ อวาตาร์\n");
  // The space in the listed entry shows where it may be divided.
  Translate("Thai/garage.tsv", "ปืน 152 มม.", "กรอบอวาตาร์ที่ได้จากพาสนี้");
  ASSERT_TRUE(Run("list Thai"));
  EXPECT_NE(Out().find("ID_Gun\tกรอบ\u200bอวาตาร์\u200bที่\u200bได้\u200bจาก\u200bพาสนี้\n"), std::string::npos) << Out();
}

}  // namespace
