#include "localserver/battle/BattleMaps.h"

#include "tables/helpers.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <sstream>
#include <stdexcept>

namespace localserver::BattleMaps {
namespace {

// Reads a file whose cells are separated by tabs. The first line has their names.
std::vector<std::map<std::string, std::string>> ReadLines(const std::string& path) {
  std::ifstream file(path);
  if (!file && std::filesystem::exists(path)) throw std::runtime_error("can't read " + path);
  std::vector<std::string> names;
  std::vector<std::map<std::string, std::string>> lines;
  for (std::string line; std::getline(file, line);) {
    if (line.empty() || line.front() == '#') continue;
    std::vector<std::string> cells;
    std::istringstream rest(line);
    for (std::string cell; std::getline(rest, cell, '\t');) cells.push_back(cell);
    if (names.empty()) {
      names = cells;
      continue;
    }
    auto& row = lines.emplace_back();
    for (std::size_t i = 0; i < std::min(names.size(), cells.size()); ++i) row[names[i]] = cells[i];
  }
  return lines;
}

std::vector<BattleMap> Read() {
  std::vector<BattleMap> maps;
  for (auto& line : ReadLines("data/server/maps.tsv")) {
    BattleMap map{.id = std::uint32_t(std::stoul(line["id"])),
                  .scene = line["scene"],
                  .name = line["name"],
                  .music = line["music"],
                  .seconds = std::stoi(line["seconds"])};
    for (const std::int32_t mode : ReadIds(line["modes"])) map.modes.push_back(EBattleMode(mode));
    // Flags, start positions and the map's other points, which mapgen has written.
    for (auto& point : ReadLines("build/assets/Maps/" + map.scene + "/Points.tsv")) {
      const Place place{std::stof(point["x"]), std::stof(point["y"]), std::stof(point["z"]),
                        std::stof(point["heading"])};
      const std::string& name = point["name"];
      if (name.starts_with("Flag"))
        map.flags.push_back(place);
      else if (name.starts_with("Road"))
        map.road.push_back(place);
      else if (name == "Centre")
        map.centre = place;
      else if (name.starts_with("DrillA") || name.starts_with("DrillB"))
        map.drill[name[5] == 'B'].push_back(place);
      else if (name.starts_with("CheckPoint_") || name.starts_with("Sub_"))
        map.gates[name] = place;
      else if (name.starts_with("Item"))
        map.items.push_back(place);
      else if (name.starts_with("Target"))
        map.targets.push_back(place);
      else if (name.size() < 2 || !std::isdigit(static_cast<unsigned char>(name[1])))
        continue;
      else if (name[0] == 'M')
        map.scattered.push_back(place);
      else if (name[0] == 'R')
        map.grid.push_back(place);
      else if (name[0] == 'A' || name[0] == 'B')
        map.born[name[0] == 'B'].push_back(place);
    }
    maps.push_back(std::move(map));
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
