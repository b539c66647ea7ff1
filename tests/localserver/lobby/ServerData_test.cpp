#include "localserver/lobby/ServerData.h"

#include "base/Files.h"
#include "base/Format.h"
#include "tests/rig/TempFolder.h"

#include <gtest/gtest.h>

using namespace localserver;

// Editors that replace tabs by spaces would otherwise empty the file without a word.
TEST(ServerData, ColumnsWithoutTabsAreReported) {
  const TempFolder folder("server_data");
  static std::string faults;
  faults.clear();
  SetExceptionReport([](std::string_view place, std::string_view) { faults += Format("{0} ", place); });
  for (const auto& [name, text] :
       {std::pair("spaces", "# Items\nitem    count\n2001    1000\n"), std::pair("tabs", "item\tcount\n2001\t1000\n"),
        std::pair("single", "name\nAnn\n")}) {
    GameUtil::SaveStringToFile(folder / name, text);
    EXPECT_EQ(ReadRows(folder / name).size(), 1u);
  }
  SetExceptionReport(nullptr);
  EXPECT_EQ(faults, (folder / "spaces").string() + ":2 ");
}
