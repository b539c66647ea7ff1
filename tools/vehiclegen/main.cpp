// vehiclegen SOURCES OUTPUT: generates the game's vehicles and weapons from their text sources, with their icons.
// build/data/vehicles.png then shows all vehicles as they look from a distance.
#include "tools/modelling/light.h"
#include "tools/modelling/output.h"
#include "tools/vehiclegen/crew.h"
#include "tools/vehiclegen/defaults.h"
#include "tools/vehiclegen/portrait.h"
#include "tools/vehiclegen/textures.h"

#include <algorithm>
#include <cstdio>
#include <set>

namespace {

using namespace vehiclegen;
using modelling::Json;
using modelling::Numbers;
using modelling::Output;

// Level 0 is the finest. The others are written only in part, under names that end in _lod1 and
// _lod2.
constexpr int kLevels = 3;

// The ends of all faces in the vertex list: a face's vertices are consecutive, and not shared.
std::vector<std::size_t> FaceEnds(const engine::Mesh& mesh) {
  std::vector<std::size_t> ends;
  std::size_t end = 0;
  for (std::size_t i = 0; i + 2 < mesh.indices.size(); i += 3) {
    const auto [lowest, highest] = std::minmax({mesh.indices[i], mesh.indices[i + 1], mesh.indices[i + 2]});
    // A triangle that starts at or past the end so far opens a new face. The indices 0 1 2, 0 2 3,
    // 4 5 6 give the ends 4 and 7; the last one is added after the loop.
    if (end > 0 && lowest >= end) ends.push_back(end);
    end = std::max(end, std::size_t(highest) + 1);
  }
  ends.push_back(mesh.vertices.size());
  return ends;
}

// Limits the shading within each face, so that an object at one corner doesn't darken all of it.
void Soften(engine::Mesh& mesh, const engine::Mesh& before) {
  constexpr float kLeast = 0.62f;  // minimum brightness, relative to the face's brightest corner
  // Green serves as the brightness. The added 1 keeps black vertices from causing a division by
  // zero.
  const auto green = [](const engine::Vertex& vertex) { return float(vertex.color >> 8 & 255) + 1; };
  const auto light = [&](std::size_t i) { return green(mesh.vertices[i]) / green(before.vertices[i]); };
  std::size_t first = 0;
  for (const std::size_t end : FaceEnds(mesh)) {
    float best = 0;
    for (std::size_t i = first; i < end; ++i) best = std::max(best, light(i));
    for (std::size_t i = first; i < end; ++i) {
      const float least = kLeast * best;
      if (light(i) >= least) continue;
      // Starts again from the unshaded colour, which keeps hue and alpha: if the face's best ratio
      // is 1, a green of 200 that was shaded to 80 becomes 124.
      std::uint32_t color = before.vertices[i].color & 0xFF000000u;
      for (int shift = 0; shift < 24; shift += 8)
        color |= std::uint32_t(float(before.vertices[i].color >> shift & 255) * least) << shift;
      mesh.vertices[i].color = color;
    }
    first = end;
  }
}

// Darkens corners and undersides, as on a vehicle that stands on the ground.
void ShadeModel(Model& model) {
  std::vector<std::pair<engine::Mesh*, engine::Mat4>> meshes;
  // Copies of the meshes from before the shading, for Soften. They also ensure that a mesh which
  // several parts share is shaded once, at the place of the first.
  std::map<engine::Mesh*, engine::Mesh> before;
  // A part that passes these tests must have a mesh, since it is dereferenced for the copy.
  for (const Part& part : model.parts)
    if (!part.hidden && !part.material.empty() && part.material != "decal" && part.material != "sheer" &&
        before.try_emplace(part.mesh.get(), *part.mesh).second)
      meshes.emplace_back(part.mesh.get(), part.ToRoot(model.parts));
  modelling::Shade(meshes, 0.75f);
  for (const auto& [mesh, place] : meshes) Soften(*mesh, before.at(mesh));
}

// All wheels as one mesh, for use at a distance.
std::shared_ptr<engine::Mesh> MergedWheels(const Model& model) {
  modelling::Solid all;
  const auto body = std::ranges::find(model.parts, "vehicle_body", &Part::name);
  for (const Part& part : model.parts)
    if (part.name.starts_with("wheel")) {
      // Expresses each wheel in the coordinates of the body, so a model with wheels must have a
      // vehicle_body.
      all.place = Inverse(body->ToRoot(model.parts)) * part.ToRoot(model.parts);
      all.Add(*part.mesh);
    }
  return all.Empty() ? nullptr : all.Take();
}

// Shader and texture of each material, by its name.
struct Look {
  std::string_view material;
  const char *shader, *texture;
  int queue;  // 3000 and above: transparent
};
// The last row has to stay last: LookOf returns it for each material that isn't listed, such as
// paint or glass.
constexpr Look kLooks[] = {{"lvdai", "VehicleTrack", "Track", 2000},
                           {"decal", "Decal", "Skin", 3000},
                           {"luoxuanjiang", "Transparent/DoubleSideTransparent", "Rotor", 3000},
                           {"", "VehicleDecal", "Skin", 2000}};
const Look& LookOf(std::string_view material) {
  const auto found = std::ranges::find(kLooks, material, &Look::material);
  return found == std::end(kLooks) ? std::end(kLooks)[-1] : *found;
}

// Writes one model as a tree of nodes, with the meshes and materials that the nodes refer to by
// path. The names of written meshes are kept in written_, so parts that share one cause a single
// file. The Output is held by reference and must outlive the exporter.
class Exporter {
public:
  Exporter(std::string name, std::string folder, const Output& out)
      : name_(std::move(name)), folder_(std::move(folder)), out_(out) {}

  void Write(Model levels[kLevels]) {
    // Comes before any mesh is written. It changes the meshes that the caller's levels hold, so
    // the icons made from them later are shaded too.
    for (int i = 0; i < kLevels; ++i) ShadeModel(levels[i]);
    const Model& model = levels[0];
    Json root{{"name", name_}, {"children", Children(model, "")}};
    // Coarser levels add just their body, turret and merged wheels, as inactive nodes directly
    // below the root.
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
    // Has to match the path in WriteMaterials: paint on a model named tank is tank_paint here and
    // tank_paint.material.json there.
    if (!material.empty()) renderer["materials"] = {folder_ + "/" + name_ + "_" + material};
    return {{"MeshRenderer", renderer}};
  }

  Json Children(const Model& model, const std::string& parent) {
    Json children = Json::array();
    // Goes through all parts again for each node, which keeps siblings in the order of the source.
    // A part whose parent isn't in the model is never reached and so not written.
    for (const Part& part : model.parts) {
      if (part.parent != parent) continue;
      Json node{{"name", part.name}};
      if (part.at != Vec3{}) node["pos"] = Numbers(part.at);
      if (part.turn != Vec3{}) node["rot"] = Numbers(part.turn);
      if (part.hidden) node["active"] = false;
      if (part.mesh) {
        if (written_.insert(part.meshName).second) out_.Mesh(folder_ + "/" + part.meshName, *part.mesh);
        node["components"] = Renderer(part.meshName, part.material);
      }
      if (Json below = Children(model, part.name); !below.empty()) node["children"] = below;
      children.push_back(std::move(node));
    }
    return children;
  }

  // Meshes written here don't go through written_; the level's ending keeps their names apart. The
  // paint material they refer to is written only if a part of the finest level uses it.
  void AddHidden(Json& root, const std::string& name, const std::shared_ptr<engine::Mesh>& mesh) {
    if (!mesh) return;
    out_.Mesh(folder_ + "/" + name, *mesh);
    root["children"].push_back({{"name", name}, {"active", false}, {"components", Renderer(name, "paint")}});
  }

  // Materials must define all properties that battles change.
  void WriteMaterials(const Model& model) {
    std::set<std::string> materials;
    for (const Part& part : model.parts)
      if (!part.material.empty()) materials.insert(part.material);
    for (const std::string& material : materials) {
      const Look& look = LookOf(material);
      Json properties{{"_MainTex", std::string("Vehicles/Common/") + look.texture}};
      if (material == "decal") properties["_Color"] = "#FFFFFF00";  // invisible until a mark is applied
      // Opaque materials get the full list. The decal, with queue 3000, is left out, so its
      // invisible _Color isn't overwritten.
      if (look.queue < 3000) {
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
        // After the loop, which would otherwise set it back to 0.25.
        if (material == "glass") properties["_Cubeness"] = 0.8;
      }
      out_.Data(
          folder_ + "/" + name_ + "_" + material + ".material.json",
          {{"shader", std::string("TarskWar/") + look.shader}, {"queue", look.queue}, {"properties", properties}});
    }
  }

  std::string name_, folder_;
  const Output& out_;
  std::set<std::string> written_;
};

// Sorted, since a directory lists its files in no fixed order and the results should not depend on
// it. Subfolders are skipped, which lets main read the vehicles from the folder that also holds
// parts, weapons and the rest.
std::vector<std::filesystem::path> SourcesIn(const std::filesystem::path& folder) {
  std::vector<std::filesystem::path> files;
  for (const auto& file : std::filesystem::directory_iterator(folder))
    if (file.is_regular_file()) files.push_back(file.path());
  std::ranges::sort(files);
  return files;
}

}  // namespace

int main(int count, char** arguments) try {
  if (count != 3) throw std::runtime_error("usage: vehiclegen SOURCES OUTPUT");
  const std::filesystem::path sources = arguments[1];
  const Output out(arguments[2]);
  out.Clear("Vehicles");
  PartsLibrary library;
  // Later folders win: a vehicle with the same file name as a part or weapon replaces it in the
  // library.
  for (const auto& folder : {sources / "parts", sources / "weapons", sources})
    for (const auto& file : SourcesIn(folder)) library[file.stem()] = modelling::ReadSource(file);
  std::vector<std::string> guns;
  for (const auto& file : SourcesIn(sources / "weapons")) guns.push_back(file.stem());
  // Runs on the complete library, before the first model is read from it.
  AddVersions(library, guns);
  const auto writeModel = [&](const std::string& name, const std::vector<modelling::SourceLine>& lines,
                              const std::string& folder) {
    Model levels[kLevels];
    for (int level = 0; level < kLevels; ++level) levels[level] = ReadModel(lines, library, level);
    // Between reading and writing, so that the added nodes are exported and also belong to the
    // returned model.
    AddMissingNodes(levels);
    Exporter(name, "Vehicles/" + folder, out).Write(levels);
    return std::move(levels[0]);
  };
  const auto write = [&](const std::filesystem::path& file, const std::string& folder) {
    return writeModel(file.stem(), modelling::ReadSource(file), folder);
  };
  for (const auto& file : SourcesIn(sources / "extras")) write(file, "Common");
  for (const auto& file : SourcesIn(sources / "bullets")) write(file, "Bullets/" + file.stem().string());
  for (const auto& file : SourcesIn(sources / "mascots"))
    Portrait(write(file, "Mascot/" + file.stem().string()), {}).WriteIcon(file.stem().string(), out);
  // All weapons are built before the first vehicle, because each vehicle's portrait is given the
  // whole map.
  std::map<std::string, Model> weapons;
  for (const std::string& name : guns) weapons[name] = writeModel(name, library.at(name), "Weapons/" + name);
  for (const auto& [name, weapon] : weapons) Portrait(weapon, {}).WriteIcon(name, out);
  // Kept past the loop, as WriteSheet takes all of them at once.
  std::map<std::string, Portrait> portraits;
  for (const auto& file : SourcesIn(sources)) {
    const auto& [name, portrait] =
        *portraits.try_emplace(file.stem(), write(file, "Vehicles/" + file.stem().string()), weapons).first;
    portrait.WriteIcons(name, out);
  }
  WriteSheet(portraits, out);
  // People and crew yield pictures only: they are read at the finest level alone and go straight
  // to a portrait, without AddMissingNodes or an Exporter.
  for (const auto& file : SourcesIn(sources / "people"))  // characters that speak to the player
    Portrait(ReadModel(modelling::ReadSource(file), library, 0), {}).WriteFace("UI/guide_" + file.stem().string(), out);
  for (const auto& [name, person] : ReadCrew(sources / "crew", library))
    Portrait(person, {}).WriteFace("GUI/Icons/MemberIcon/" + name, out);
  WriteVehicleTextures(out);
  return 0;
} catch (const std::exception& error) {
  // An exception from any step ends the run with 1, but files written until then stay.
  std::fprintf(stderr, "vehiclegen: %s\n", error.what());
  return 1;
}
