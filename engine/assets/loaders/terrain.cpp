/*
 * Loads a terrain from a JSON description and a file of raw heights beside it. The side of the
 * square isn't stored but derived from the number of heights, then checked by CheckSide.
 */
#include "engine/terrain.h"
#include "engine/assets/store.h"

#include <bit>

namespace engine {
namespace {

void CheckSide(std::size_t heights, std::size_t side) {
  // 513 passes, as 512 is a power of two; 512 doesn't. Squaring the side again exposes counts that
  // aren't square, since the root was cut to an integer.
  if (side >= 2 && side * side == heights && std::has_single_bit(side - 1)) return;
  throw std::runtime_error("heights must fill a square whose side is a power of two, plus one");
}

// {"size": [512, 60, 512], "layers": [{"picture": "Ground/Grass", "tile": 8}], "splat": "Scenes/Level01/Splat"}
// The heights are in "….heights" beside it: 16 bits each, little-endian, in the order of TerrainData::heights.
std::shared_ptr<Asset> LoadTerrain(const AssetFile& file) {
  auto data = std::make_shared<TerrainData>();
  ReadData(file, [&](const FieldInput& in) {
    ReadVisitor<TerrainData> read{in, *data};
    read("size", &TerrainData::size);
    read("layers", &TerrainData::layers);
    read("splat", &TerrainData::splat);
    in.ReportUnknown(read.known);
  });
  // Written as a negation so that NaN fails as well.
  if (!(data->size.x > 0 && data->size.y > 0 && data->size.z > 0)) throw std::runtime_error("the size must be above 0");
  // "Level01.terrain.json" becomes "Level01.heights".
  const std::string name = file.name.substr(0, file.name.size() - TerrainData::kKind.endings[0].size()) + ".heights";
  const AssetFiles::File* beside = file.files.Find(name);
  if (!beside) throw std::runtime_error("there is no file " + name);
  const Bytes bytes = beside->Read();
  // 526338 bytes are 263169 heights, a side of 513.
  data->side = int(std::sqrt(double(bytes.size() / 2)));
  CheckSide(bytes.size() / 2, std::size_t(data->side));
  data->heights.reserve(bytes.size() / 2);
  // The low byte comes first: 0x34 0x12 is 0x1234.
  for (std::size_t i = 0; i + 1 < bytes.size(); i += 2)
    data->heights.push_back(std::uint16_t(bytes[i] | bytes[i + 1] << 8));
  return data;
}

std::shared_ptr<Asset> Plain() {
  auto data = std::make_shared<TerrainData>();
  // The smallest side that CheckSide would accept.
  data->side = 2;
  data->size = {500, 1, 500};
  data->heights.assign(4, 0);
  return data;
}

}  // namespace

constinit const AssetKind TerrainData::kKind{"terrain", {".terrain.json"}, &LoadTerrain, &Plain};

}  // namespace engine
