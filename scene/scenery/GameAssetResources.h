#pragma once

#include "base/Utf16.h"
#include "engine/assets/asset.h"
#include "engine/fields.h"
#include "engine/math/types.h"

#include <array>
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

// The files with the small scenery of a map and its places. They are generated with the map; the game only reads them,
// also on other threads.

enum class AssetType : std::int32_t { Asset_Grass, Asset_Tree, Asset_Object, Asset_MAX };
using enum AssetType;

// By which placements name an asset: a hash of its id.
inline std::int32_t AssetGUIDOf(std::string_view AssetID) {
  std::uint32_t hash[] = {5381, 5381};  // of the units at even and odd places
  std::size_t i = 0;
  for (const char16_t unit : Utf16(AssetID)) {
    if (unit == 0) break;
    std::uint32_t& part = hash[i++ % 2];
    part = part * 33 ^ unit;
  }
  return std::int32_t(hash[0] + hash[1] * 1566083941u);
}

// One plant or thing.
struct AssetInfo {
  std::string AssetID, AssetName;                           // the id is "{number}-{AssetGUID of its set}"
  std::shared_ptr<const engine::Mesh> AssetLOD, AssetLOD1;  // without the simpler one, nothing is drawn far away
  std::shared_ptr<engine::Material> AssetMaterial;
  bool OverrideGlobalLOD = false;             // has distances of its own
  float LOD0Distance = 5, LOD1Distance = 10;  // metres
  int Layer = 0;

  // Grass.
  engine::Vec2 ScaleRangle{1, 1};  // least and greatest size of blades
  int GrassStep = 0;               // places left out between two that are used
  float GrassResolution = 1;       // factor for the number of blades
  float GrassOffset = 0;           // how much further they scatter, metres
  engine::Color GrassTintColor{0.5f, 0.5f, 0.5f, 1};
  static void Describe(auto& v) {
    v("AssetID", &AssetInfo::AssetID);
    v("AssetName", &AssetInfo::AssetName);
    v("AssetLOD", &AssetInfo::AssetLOD);
    v("AssetLOD1", &AssetInfo::AssetLOD1);
    v("AssetMaterial", &AssetInfo::AssetMaterial);
    v("OverrideGlobalLOD", &AssetInfo::OverrideGlobalLOD);
    v("LOD0Distance", &AssetInfo::LOD0Distance);
    v("LOD1Distance", &AssetInfo::LOD1Distance);
    v("Layer", &AssetInfo::Layer);
    v("ScaleRangle", &AssetInfo::ScaleRangle);
    v("GrassStep", &AssetInfo::GrassStep);
    v("GrassResolution", &AssetInfo::GrassResolution);
    v("GrassOffset", &AssetInfo::GrassOffset);
    v("GrassTintColor", &AssetInfo::GrassTintColor);
  }

  std::int32_t AssetGUID() const { return AssetGUIDOf(AssetID); }
  float AssetMeshRadius() const;  // metres; 0 without a mesh
};

// A set of one kind.
struct GameAssets : engine::Asset {
  std::string GameAssetName, AssetGUID;
  AssetType Type = Asset_Grass;
  std::vector<AssetInfo> Assets;
  static void Describe(auto& v) {
    v("GameAssetName", &GameAssets::GameAssetName);
    v("AssetGUID", &GameAssets::AssetGUID);
    v("Type", &GameAssets::Type);
    v("Assets", &GameAssets::Assets);
  }
  const AssetInfo* GetAssetByGUID(std::int32_t guid) const;
};

// All that a map has, and how far it is seen: "InsAssetRes/GameAssetRes_{scene}".
struct GameAssetResources : engine::Asset {
  std::vector<std::shared_ptr<const GameAssets>> mGameAssets;
  float GlobalViewDistance = 150;                                                                       // metres
  engine::Vec4 LOD0DistanceParameters{100, 100, 100, 100}, LOD1DistanceParameters{150, 150, 150, 150};  // by AssetType
  static void Describe(auto& v) {
    v("mGameAssets", &GameAssetResources::mGameAssets);
    v("GlobalViewDistance", &GameAssetResources::GlobalViewDistance);
    v("LOD0DistanceParameters", &GameAssetResources::LOD0DistanceParameters);
    v("LOD1DistanceParameters", &GameAssetResources::LOD1DistanceParameters);
  }

  // Of the running map; null when it has none.
  static std::shared_ptr<GameAssetResources> Manager();
  static void ResetResource();  // the next map has others

  // An asset and its set; null when there is none.
  struct Found {
    const AssetInfo* asset = nullptr;
    const GameAssets* set = nullptr;
  };
  static Found GetGameAssetInfo(std::int32_t guid);
};

// ---- placements, grouped by the cells of the terrain

// Stored places and angles are multiplied by this: they reach 2000 m, in steps of 6 cm.
inline constexpr float P_FACTOR = 32766 / 2000.0f;

struct GameAssetLayerCell;

// Places of one asset within a quarter of a cell.
struct GameAssetLayerItems {
  std::int32_t AssetGUID = 0;
  std::vector<std::int16_t> Index;  // places of the cell, times 10, and half the number of blades
  static void Describe(auto& v) {
    v("AssetGUID", &GameAssetLayerItems::AssetGUID);
    v("Index", &GameAssetLayerItems::Index);
  }

  struct Placement {
    engine::Vec3 position;  // of grass against the terrain, of all else in the world
    float scaleXY = 1, scaleZ = 1;
    int angleX = 0, angleY = 0, angleZ = 0;  // whole degrees
    int res = 0;                             // blades
  };
  Placement WPosition(std::size_t i, const GameAssetLayerCell& cell) const;
};

// Places, in lists that run side by side.
struct GameAssetLayerCell {
  std::string ChunkID;  // of the terrain's cell
  std::vector<std::int16_t> Xs, Ys, Zs, SXY, SZ, RX, RY, RZ;
  std::vector<GameAssetLayerItems> ChunkAssetItems0, ChunkAssetItems1, ChunkAssetItems2, ChunkAssetItems3;
  static void Describe(auto& v) {
    using C = GameAssetLayerCell;
    v("ChunkID", &C::ChunkID);
    v("Xs", &C::Xs);
    v("Ys", &C::Ys);
    v("Zs", &C::Zs);
    v("SXY", &C::SXY);
    v("SZ", &C::SZ);
    v("RX", &C::RX);
    v("RY", &C::RY);
    v("RZ", &C::RZ);
    v("ChunkAssetItems0", &C::ChunkAssetItems0);
    v("ChunkAssetItems1", &C::ChunkAssetItems1);
    v("ChunkAssetItems2", &C::ChunkAssetItems2);
    v("ChunkAssetItems3", &C::ChunkAssetItems3);
  }
  std::array<const std::vector<GameAssetLayerItems>*, 4> ChunkAssetItems() const {
    return {&ChunkAssetItems0, &ChunkAssetItems1, &ChunkAssetItems2, &ChunkAssetItems3};
  }
};

// All places of one kind on a terrain.
struct GameAssetInstances : engine::Asset {
  std::int32_t GUID = 0;
  std::vector<GameAssetLayerCell> AssetChunks;
  float DelatilHToTerrainW = 0;  // how far blades scatter, metres
  static void Describe(auto& v) {
    v("GUID", &GameAssetInstances::GUID);
    v("AssetChunks", &GameAssetInstances::AssetChunks);
    v("DelatilHToTerrainW", &GameAssetInstances::DelatilHToTerrainW);
  }
};
