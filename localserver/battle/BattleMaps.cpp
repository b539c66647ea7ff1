/*
 * Loads the list of battle maps: each table row is combined with the places and ways from its
 * scene's folder, then checked against the modes it claims. Places have to be read before that
 * check, because it looks at what has been collected. A mode whose places are missing is reported
 * and dropped, while the map itself stays in the list. Lists are kept per data folder, and the
 * lookups by mode or id return references and pointers into them.
 */
#include "localserver/battle/BattleMaps.h"

#include "base/Files.h"
#include "base/Format.h"
#include "localserver/lobby/ServerData.h"
#include "rules/battle/WayGrid.h"
#include "tables/helpers.h"

#include <algorithm>
#include <filesystem>
#include <map>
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
  // The sixth character picks the side: "DrillB3" has 'B' there, so it goes to drill[1].
  if (begins("DrillA") || begins("DrillB")) return map.drill[name[5] == 'B'].push_back(place);
  // Keyed by the full name, so a repeated name replaces the earlier place, whereas the lists above
  // keep both. The cast to void drops the assignment's result, which a void function can't return.
  if (begins("CheckPoint_") || begins("Sub_")) return void(map.gates[name] = place);
  if (name == "Centre") return void(map.centre = place);
  if (name == "BuildingA" || name == "BuildingB") return void(map.buildings[name.back() == 'B'] = place);
  // Start positions: a letter and a number.
  if (name.size() < 2 || !std::isdigit(static_cast<unsigned char>(name[1]))) return;
  // The number isn't used for sorting. Places keep the order of their rows, so A1 has to be listed
  // before A2 to be the first seat's place.
  if (name[0] == 'M') map.scattered.push_back(place);
  if (name[0] == 'R') map.grid.push_back(place);
  if (name[0] == 'A' || name[0] == 'B') map.born[name[0] == 'B'].push_back(place);
}

// Null is a valid result: the map stays playable, just without ways.
std::shared_ptr<const WayGrid> WaysOn(const DataRow& row, const std::string& folder) {
  if (auto ways = WayGrid::Read(GameUtil::GetStringFromFile(folder + "Ways.txt")))
    return std::make_shared<const WayGrid>(*std::move(ways));
  row.Report("scene", "has no " + folder + "Ways.txt, so computer players drive through houses there in other games");
  return nullptr;
}

// What the map lacks for these rules; empty: nothing. Without it, battles would use a place outside of the border.
std::string_view LackFor(EBattleMode rules, const BattleMap& map) {
  using enum EBattleMode;
  // Races start on the grid, so they return before the check for places of both sides.
  if (rules == EBattleModeRacingRazi) return map.gates.empty() ? "gates" : map.grid.empty() ? "R1, R2, …" : "";
  if (map.born[0].empty() || map.born[1].empty()) return "side A and side B";
  constexpr std::size_t kSeveral = 3;
  switch (rules) {
    case EBattleModeCenterFlag: return map.flags.empty() && !map.centre ? "Centre or Flag1" : "";
    case EBattleModeMultiFlag: return map.flags.size() < kSeveral ? "Flag1 to Flag3" : "";
    case EBattleModePVEEscort:
    case EBattleModePVEDefendAthena: return map.road.size() < kSeveral ? "a convoy" : "";
    case EBattleModePVPDefendAthena: return map.buildings[0] && map.buildings[1] ? "" : "BuildingA and BuildingB";
    case EBattleModeNormalScuffle:
    case EBattleModeClimbingTower:
    case EBattleModeInfinite: return map.scattered.empty() ? "M1 to M12" : "";
    default: return "";
  }
}

}  // namespace

std::vector<BattleMap> Read(const std::filesystem::path& file) {
  std::vector<BattleMap> maps;
  for (const DataRow& row : CheckedRows(file)) {
    const std::string folder = "build/assets/Maps/" + row.Text("scene") + "/", points = folder + "Points.tsv";
    if (!std::filesystem::exists(points)) {
      row.Report("scene", "has no " + points + ", so nobody can play there");
      continue;
    }
    // This reference holds only until the next emplace_back, which may move the maps, so it must
    // not outlive this pass of the loop.
    BattleMap& map = maps.emplace_back(BattleMap{.id = std::uint32_t(row.Number("id")),
                                                 .scene = row.Text("scene"),
                                                 .name = row.Text("name"),
                                                 .music = row.Text("music"),
                                                 .seconds = int(row.Number("seconds")),
                                                 .night = row.Number("night") != 0});
    map.ways = WaysOn(row, folder);
    for (const DataRow& point : ReadRows(points))
      AddPoint(map, point.Text("name"),
               {point.Number<float>("x"), point.Number<float>("y"), point.Number<float>("z"),
                point.Number<float>("heading")});
    for (const std::int32_t mode : row.Ids("modes"))
      if (const std::string_view lack = LackFor(EBattleMode(mode), map); lack.empty())
        map.modes.push_back(EBattleMode(mode));
      else
        row.Report("modes", Format("has {0}, which needs {1} in data/maps/{2}.txt", mode, lack, map.scene));
  }
  if (maps.empty()) ReportException(file.string(), "names no map, so nobody can fight");
  return maps;
}

// Adding another folder to a std::map moves no existing entry, so returned references stay valid.
// If Read throws, nothing is stored and the next call tries again.
const std::vector<BattleMap>& All(const std::filesystem::path& folder) {
  static std::map<std::filesystem::path, const std::vector<BattleMap>> read;
  const auto known = read.find(folder);
  return known != read.end() ? known->second : read.emplace(folder, Read(folder / "maps.tsv")).first->second;
}

// The same draw gives the same map: with three candidates, draw 7 picks index 1. If no map has the
// mode, the first of all is returned, so callers can't rely on Plays(mode).
const BattleMap& Any(EBattleMode mode, std::uint32_t draw, const std::filesystem::path& folder) {
  const std::vector<BattleMap>& all = All(folder);
  std::vector<const BattleMap*> played;
  for (const BattleMap& map : all)
    if (map.Plays(mode)) played.push_back(&map);
  // Has to come before front(), which is undefined for an empty vector.
  if (all.empty()) throw std::runtime_error("there is no map");
  return played.empty() ? all.front() : *played[draw % played.size()];
}

const BattleMap* Find(std::uint32_t id, const std::filesystem::path& folder) {
  const std::vector<BattleMap>& all = All(folder);
  // If ids repeat, the first row wins.
  const auto found = std::ranges::find(all, id, &BattleMap::id);
  return found == all.end() ? nullptr : &*found;
}

}  // namespace localserver::BattleMaps
