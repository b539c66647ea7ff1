// tableshow TABLE [ID…]: installs the built tables as the game does, and prints rows as the game reads them.
#include "tables/install.h"

#include <cstdio>
#include <cstdlib>
#include <iostream>

namespace {

// Values equal to their type's default, such as 0 or an empty text, are left out, so a column that
// isn't printed holds its default.
void Print(const MetaDataBase& row) {
  std::cout << row.Class().name << ' ' << row.GetProtoID() << '\n';
  const auto print = [](std::string_view name, const ColumnValue& value) {
    const auto show = [&](const auto& v) {
      using T = std::decay_t<decltype(v)>;
      // std::monostate stands for no value and can't be printed, so it must be excluded at compile
      // time.
      if constexpr (!std::same_as<T, std::monostate>)
        if (v != T()) std::cout << "  " << name << " = " << v << '\n';
    };
    std::visit(show, value);
  };
  for (const Column& column : row.Class().columns) {
    print(column.name, row.GetProperty(column.name));
    const bool pairs = column.kind == ColumnKind::PairArray;
    // A column with several values is read by the names of its parts. A `count` of 8 means four
    // groups of id and parameter for pairs, such as fight_prop_id1 and param1; otherwise two
    // groups of an id and three parameters, such as propid2 and param21 to param23.
    for (int group = 1; column.count > 1 && group <= column.count / (pairs ? 2 : 4); ++group) {
      const std::string number = std::to_string(group);
      const std::string id = (pairs ? "fight_prop_id" : "propid") + number;
      // An id of 0 marks an unused group; later groups are still checked.
      if (row.GetIntProperty(id) == 0) continue;
      print(id, row.GetProperty(id));
      if (pairs) print("param" + number, row.GetProperty("param" + number));
      for (int i = 1; !pairs && i < 4; ++i) {
        const std::string name = "param" + number + std::to_string(i);
        print(name, row.GetProperty(name));
      }
    }
  }
}

}  // namespace

int main(int count, char** arguments) {
  const RowClass* table = count > 1 ? FindRowClass(arguments[1]) : nullptr;
  if (!table) {
    std::fputs("Usage: tableshow TABLE [ID…], for example: tableshow StdVehicle 110024\n", stderr);
    return 2;
  }
  const TablePlaces places{
      .installed = "build/data/installed", .downloaded = {}, .builtIn = BuiltPackage, .freeSpace = {}};
  const TableLoad load = LoadTables(places);
  if (!load.tables) return 1;
  if (count == 2)
    for (const RowPointer& row : load.tables->GetMetaDataMap(*table)) Print(*row);
  for (int i = 2; i < count; ++i) {
    // An argument that isn't a number is read as 0. A missing row is reported, but the other ids
    // are still printed and the exit code stays 0.
    const MetaDataBase* row = load.tables->GetMetaData(*table, std::atoll(arguments[i]));
    if (row)
      Print(*row);
    else
      std::cout << table->name << " has no row " << arguments[i] << '\n';
  }
  return 0;
}
