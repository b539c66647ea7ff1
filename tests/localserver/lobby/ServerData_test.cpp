/*
 * Writes small tables to a folder, reads them back and compares the rows that are left and the
 * exact words of the reports. The fixture collects these reports in one text that outlasts each
 * test, so it is emptied at the start and wherever a test begins a new case. The last test applies
 * the same checks to the project's own tables.
 */
#include "localserver/lobby/ServerData.h"

#include "base/Files.h"
#include "base/Format.h"
#include "localserver/lobby/ServerColumns.h"
#include "tests/rig/Tables.h"
#include "tests/rig/TempFolder.h"

#include <gmock/gmock.h>

#include <array>
#include <filesystem>
#include <set>

namespace {

using namespace localserver;

struct ServerData : testing::Test {
  ServerData() {
    UseTables();
    Faults().clear();
    // The report captures nothing, which is why the text it writes to is static.
    SetExceptionReport(
        [](std::string_view place, std::string_view fault) { Faults() += Format("{0}: {1}\n", place, fault); });
  }
  // Later tests must not report into this fixture's text.
  ~ServerData() override { SetExceptionReport(nullptr); }
  static std::string& Faults() {
    static std::string faults;
    return faults;
  }
  // What a file of this name contains, and what the log says about it.
  std::vector<DataRow> Rows(const std::string& name, const std::string& text, Faulty faulty = Faulty::LeftOut) {
    // The name matters: the declaration that belongs to it says which columns and cells are
    // allowed.
    GameUtil::SaveStringToFile(folder / name, text);
    return CheckedRows(folder / name, faulty);
  }
  const TempFolder folder{"server_data"};
};

// Editors that replace tabs by spaces would otherwise empty the file without a word.
TEST_F(ServerData, ColumnsWithoutTabsAreReported) {
  for (const auto& [name, text] :
       {std::pair("spaces", "# Items\nitem    count\n2001    1000\n"), std::pair("tabs", "item\tcount\n2001\t1000\n"),
        std::pair("single", "name\nAnn\n")}) {
    GameUtil::SaveStringToFile(folder / name, text);
    EXPECT_EQ(ReadRows(folder / name).size(), 1u);
  }
  EXPECT_EQ(Faults(), (folder / "spaces").string() + ":2: the columns must be separated by tabs, not by spaces\n");
}

TEST_F(ServerData, ASpreadsheetsQuotesAreNoPartOfTheCells) {
  // Doubled quotes stand for one, the quoted comment is still a comment, and the line of bare tabs
  // is skipped, so two rows remain. The comma within quotes still separates two items.
  const auto rows = Rows("codes.tsv",
                         "\"# Codes, such as \"\"FOX\"\"\"\t\t\t\r\n"
                         "code\tfrom\tuntil\tgives\r\n"
                         "FOX\t\t2027-01-06\t\"2002|5000,1001|10\"\r\n"
                         "\t\t\t\r\n"
                         "\"A \"\"B\"\"\"\t\t\t2002|5\r\n");
  ASSERT_EQ(rows.size(), 2u) << Faults();
  EXPECT_EQ(rows[0].ItemList("gives").size(), 2u);
  EXPECT_EQ(rows[1].Text("code"), "A \"B\"");
  EXPECT_EQ(Faults(), "");
}

TEST_F(ServerData, WrongLinesAreLeftOutAndLoggedOnce) {
  const std::string text =
      "code\tfrom\tuntil\tgives\nD\t\t25.12.2026\t2002|5\nA\t\t\t2002|5\nA\t\t\t2002|5\nB\t\t\t\nC\t\t\t2002|0\n";
  EXPECT_EQ(Rows("codes.tsv", text).size(), 1u);
  // Keeps all five rows. The same text is read a second time here, yet each fault is expected only
  // once below.
  EXPECT_EQ(Rows("codes.tsv", text, Faulty::Kept).size(), 5u);
  const std::string file = (folder / "codes.tsv").string();
  EXPECT_EQ(Faults(), file + ":2: until: \"25.12.2026\" is no day like 2027-01-31\n" + file +
                          ":4: code: \"A\" belongs to another line already\n" + file + ":5: gives: \"\" is needed\n" +
                          file + ":6: gives: \"2002|0\" is no list of existing items like 2002|5000,1003|1\n");
  Faults().clear();
  // A needed column that is missing costs all rows, but is reported once for the file and not for
  // each line.
  EXPECT_TRUE(Rows("codes.tsv", "code\tuntil\nA\t\nB\t\n").empty());
  EXPECT_EQ(Faults(), file + ": has no column \"gives\"\n");
}

TEST_F(ServerData, NumbersStayInTheirRange) {
  // For the latest draw, -1 and 999999999 are out of range and become 0, while 30 is fine. The
  // word for a number and the unknown item make their rows faulty as well.
  const auto rows = Rows("draws.tsv",
                         "draws\tpart\titems\tcount\tweight\tlatest\n"
                         "18\tall\t6027\t1\t3\t-1\n18\tall\t6027\t1\t3\t999999999\n18\tall\t6027\t1\t3\t30\n"
                         "18\tall\t6027\tten\t3\t30\n18\tall\t99999\t1\t3\t30\n",
                         Faulty::Kept);
  ASSERT_EQ(rows.size(), 5u);
  for (const std::size_t row : {0, 1}) EXPECT_EQ(rows[row].Number("latest"), 0);
  EXPECT_THAT(rows,
              testing::ElementsAre(testing::Field(&DataRow::faulty, true), testing::Field(&DataRow::faulty, true),
                                   testing::Field(&DataRow::faulty, false), testing::Field(&DataRow::faulty, true),
                                   testing::Field(&DataRow::faulty, true)));
}

// The server's help promises operators that it names such a cell.
TEST_F(ServerData, CellsThatNameSomethingMustNameWhatExists) {
  // Each wrong line differs from its good one in a single cell, so the refusal must come from that
  // cell. In a list, one wrong part is enough, as in "1,33".
  for (const auto& [file, heading, good, wrong] : std::initializer_list<std::array<std::string, 4>>{
           {"lucky.tsv", "id\tcurrency\tprice", "1\t2\t5", "1\t77\t5"},
           {"lucky.tsv", "id\tcurrency\tprice", "2\t1\t5", "99\t1\t5"},
           {"modes.tsv", "mode\tbattle\tseats", "1\t1\t5", "99\t1\t5"},
           {"calendar.tsv", "mode\tvehicles", "9\t1,3", "9\t1,33"},
           {"missions.tsv", "mode\tlevel", "7\t1", "17\t1"},
           {"activity_lines.tsv", "activity\tid\tgives\tjump", "x\t1\t2001|5\t1", "x\t1\t2001|5\t9999"},
           {"box_rounds.tsv", "pool\trounds", "1\t5", "999\t5"}}) {
    // Otherwise the search below could find the report of an earlier pair.
    Faults().clear();
    EXPECT_EQ(Rows(file, heading + "\n" + good + "\n").size(), 1u) << file << ": " << Faults();
    EXPECT_TRUE(Rows(file, heading + "\n" + wrong + "\n").empty()) << file << ": " << wrong;
    EXPECT_NE(Faults().find("is no "), std::string::npos) << file << ": " << Faults();
  }
}

// All columns of all files are declared, and what they contain is allowed.
TEST_F(ServerData, TheProjectsOwnFilesFitTheirDeclarations) {
  std::set<std::string> files;
  for (const auto& one : std::filesystem::recursive_directory_iterator("data/server"))
    if (one.path().extension() == ".tsv") files.insert(std::filesystem::relative(one.path(), "data/server").string());
  const std::vector<std::string> declared = DeclaredFiles();
  // Fails for a file that nobody declared as well as for a declaration without a file.
  EXPECT_EQ(files, std::set(declared.begin(), declared.end()));
  for (const std::string& name : declared) {
    // Only the reports matter here; they are compared at the end, for all files together.
    CheckedRows("data/server/" + name);
    for (const std::string& column : ColumnsOf("data/server/" + name))
      EXPECT_TRUE(std::ranges::count(DeclaredFile(name)->columns, column, &ServerColumn::name))
          << name << " " << column;
  }
  EXPECT_EQ(Faults(), "");
}

}  // namespace
