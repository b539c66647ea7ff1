#include "localserver/battle/BattleMaps.h"

#include "localserver/lobby/ServerData.h"
#include "tables/helpers.h"

#include <algorithm>
#include <filesystem>
#include <stdexcept>

namespace localserver::BattleMaps {
namespace {

// A point that mapgen has written: its name says what is there.
void AddPoint(BattleMap& map, const std::string& name, const Place& place) {
  const auto begins = [&name](std::string_view with) { return name.starts_with(with); };
  if (begins("Flag")) return map.flags.push_back(place);
  if (begins("Road")) return map.road.push_back(place);
  if (begins("Item")) return map.items.push_back(place);
  if (begins("Target")) return map.targets.push_back(place);
  if (begins("DrillA") || begins("DrillB")) return map.drill[name[5] == 'B'].push_back(place);
  if (begins("CheckPoint_") || begins("Sub_")) return void(map.gates[name] = place);
  if (name == "Centre") return void(map.centre = place);
  if (name == "BuildingA" || name == "BuildingB") return void(map.buildings[name.back() == 'B'] = place);
  // Start positions: a letter and a number.
  if (name.size() < 2 || !std::isdigit(static_cast<unsigned char>(name[1]))) return;
  if (name[0] == 'M') map.scattered.push_back(place);
  if (name[0] == 'R') map.grid.push_back(place);
  if (name[0] == 'A' || name[0] == 'B') map.born[name[0] == 'B'].push_back(place);
}

std::vector<BattleMap> Read() {
  std::vector<BattleMap> maps;
  for (const DataRow& row : ReadRows("data/server/maps.tsv")) {
    const std::string points = "build/assets/Maps/" + row.Text("scene") + "/Points.tsv";
    if (!std::filesystem::exists(points)) {
      row.Report("scene", "has no " + points + ", so nobody can play there");
      continue;
    }
    if (row.Number("seconds") <= 0) {
      row.Report("seconds", "is no length of a battle, so nobody can play there");
      continue;
    }
    BattleMap& map = maps.emplace_back(BattleMap{.id = std::uint32_t(row.Number("id")),
                                                 .scene = row.Text("scene"),
                                                 .name = row.Text("name"),
                                                 .music = row.Text("music"),
                                                 .seconds = int(row.Number("seconds")),
                                                 .night = row.Number("night") != 0});
    for (const std::int32_t mode : row.Ids("modes")) map.modes.push_back(EBattleMode(mode));
    for (const DataRow& point : ReadRows(points))
      AddPoint(map, point.Text("name"),
               {point.Number<float>("x"), point.Number<float>("y"), point.Number<float>("z"),
                point.Number<float>("heading")});
  }
  if (maps.empty()) throw std::runtime_error("data/server/maps.tsv names no map");
  return maps;
}

}  // namespace

const std::vector<BattleMap>& All() {
  static const std::vector<BattleMap> maps = Read();
  return maps;
}

const BattleMap& Any(EBattleMode mode, std::uint32_t draw) {
  std::vector<const BattleMap*> played;
  for (const BattleMap& map : All())
    if (map.Plays(mode)) played.push_back(&map);
  return played.empty() ? All().front() : *played[draw % played.size()];
}

const BattleMap* Find(std::uint32_t id) {
  const auto found = std::ranges::find(All(), id, &BattleMap::id);
  return found == All().end() ? nullptr : &*found;
}

}  // namespace localserver::BattleMaps
