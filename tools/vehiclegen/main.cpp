// vehiclegen SOURCES OUTPUT: makes the vehicles and weapons of the game from their text sources.
#include "tools/modelling/light.h"
#include "tools/modelling/output.h"
#include "tools/vehiclegen/model.h"
#include "tools/vehiclegen/textures.h"

#include <algorithm>
#include <cstdio>
#include <set>

namespace {

using namespace vehiclegen;
using modelling::Json;
using modelling::Numbers;
using modelling::Output;

constexpr int kLevels = 3;

// Corners and undersides get darker, as they are on any vehicle that stands on the ground.
void ShadeModel(Model& model) {
  std::vector<std::pair<engine::Mesh*, engine::Mat4>> meshes;
  std::set<engine::Mesh*> known;
  for (const Part& part : model.parts)
    if (!part.material.empty() && part.material != "decal" && known.insert(part.mesh.get()).second)
      meshes.emplace_back(part.mesh.get(), part.ToRoot(model.parts));
  modelling::Shade(meshes, 0.75f);
}

// Far away all wheels are one mesh.
std::shared_ptr<engine::Mesh> MergedWheels(const Model& model) {
  modelling::Solid all;
  const auto body = std::ranges::find(model.parts, "vehicle_body", &Part::name);
  for (const Part& part : model.parts)
    if (part.name.starts_with("wheel")) {
      all.place = Inverse(body->ToRoot(model.parts)) * part.ToRoot(model.parts);
      all.Add(*part.mesh);
    }
  return all.Empty() ? nullptr : all.Take();
}

class Exporter {
public:
  Exporter(std::string name, std::string folder, const Output& out)
      : name_(std::move(name)), folder_(std::move(folder)), out_(out) {}

  void Write(Model levels[kLevels]) {
    for (int i = 0; i < kLevels; ++i) ShadeModel(levels[i]);
    const Model& model = levels[0];
    Json root{{"name", name_}, {"children", Children(model, "")}};
    for (int level = 1; level < kLevels; ++level) {
      const std::string ending = "_lod" + std::to_string(level);
      for (const Part& part : levels[level].parts)
        if (part.name == "vehicle_body" || part.name == "vehicle_head") AddHidden(root, part.name + ending, part.mesh);
      if (const auto wheels = MergedWheels(levels[level])) AddHidden(root, "wheel" + ending, wheels);
    }
    out_.Data(folder_ + "/" + name_ + ".node.json", root);
    WriteMaterials(model);
  }

private:
  Json Renderer(const std::string& mesh, const std::string& material) {
    Json renderer{{"mesh", folder_ + "/" + mesh}};
    if (!material.empty()) renderer["materials"] = {folder_ + "/" + name_ + "_" + material};
    return {{"MeshRenderer", renderer}};
  }

  Json Children(const Model& model, const std::string& parent) {
    Json children = Json::array();
    for (const Part& part : model.parts) {
      if (part.parent != parent) continue;
      Json node{{"name", part.name}};
      if (part.at != Vec3{}) node["pos"] = Numbers(part.at);
      if (part.turn != Vec3{}) node["rot"] = Numbers(part.turn);
      if (part.mesh) {
        if (written_.insert(part.meshName).second) out_.Mesh(folder_ + "/" + part.meshName, *part.mesh);
        node["components"] = Renderer(part.meshName, part.material);
      }
      if (Json below = Children(model, part.name); !below.empty()) node["children"] = below;
      children.push_back(std::move(node));
    }
    return children;
  }

  void AddHidden(Json& root, const std::string& name, const std::shared_ptr<engine::Mesh>& mesh) {
    if (!mesh) return;
    out_.Mesh(folder_ + "/" + name, *mesh);
    root["children"].push_back({{"name", name}, {"active", false}, {"components", Renderer(name, "paint")}});
  }

  // All values that battles change have to be there from the start.
  void WriteMaterials(const Model& model) {
    std::set<std::string> materials;
    for (const Part& part : model.parts)
      if (!part.material.empty()) materials.insert(part.material);
    for (const std::string& material : materials) {
      Json properties{{"_MainTex", "Vehicles/Common/" + std::string(material == "lvdai" ? "Track" : "Skin")}};
      if (material == "decal") properties["_Color"] = "#FFFFFF00";  // nothing until a picture is stuck on
      if (material != "decal") {
        for (const auto& [name, value] :
             std::initializer_list<std::pair<const char*, Json>>{{"_Color", "#FFFFFFE6"},
                                                                 {"_AimColor", "#000000"},
                                                                 {"_Darkness", 1},
                                                                 {"_Shadow", 0.3},
                                                                 {"_RimFactor", -0.55},
                                                                 {"_HLightFactor", 0.45},
                                                                 {"_DamageAlpha", 0},
                                                                 {"_DamageTex", "Vehicles/Common/DamageTex"},
                                                                 {"_Cube", "Vehicles/Common/CB_ComRef"},
                                                                 {"_Cubeness", 0.25},
                                                                 {"_CubeBrightness", 1},
                                                                 {"_EnvGlossy", 1},
                                                                 {"_EnvSmooth", 1},
                                                                 {"_EnvSmoothAdd", 0}})
          properties[name] = value;
      }
      const std::string shader = material == "lvdai" ? "VehicleTrack" : material == "decal" ? "Decal" : "VehicleDecal";
      out_.Data(
          folder_ + "/" + name_ + "_" + material + ".material.json",
          {{"shader", "TarskWar/" + shader}, {"queue", material == "decal" ? 3000 : 2000}, {"properties", properties}});
    }
  }

  std::string name_, folder_;
  const Output& out_;
  std::set<std::string> written_;
};

}  // namespace

int main(int count, char** arguments) try {
  if (count != 3) throw std::runtime_error("usage: vehiclegen SOURCES OUTPUT");
  const std::filesystem::path sources = arguments[1];
  const Output out(arguments[2]);
  out.Clear("Vehicles");
  for (const auto& [folder, kind] : {std::pair("", "Vehicles"), std::pair("weapons", "Weapons"), std::pair("bullets", "Bullets")})
    for (const auto& file : std::filesystem::directory_iterator(sources / folder)) {
      if (!file.is_regular_file()) continue;
      const auto lines = modelling::ReadSource(file.path());
      const std::string name = file.path().stem();
      Model levels[kLevels];
      for (int level = 0; level < kLevels; ++level) levels[level] = ReadModel(lines, level);
      Exporter(name, std::string("Vehicles/") + kind + "/" + name, out).Write(levels);
    }
  WriteVehicleTextures(out);
  return 0;
} catch (const std::exception& error) {
  std::fprintf(stderr, "vehiclegen: %s\n", error.what());
  return 1;
}
