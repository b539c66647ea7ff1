/*
 * Reads a material's fixed fields and its free-form properties from JSON. A property has no
 * declared type, so ReadProperty picks one by the shape of the value: a number, an array, a text
 * with '#', or else the name of a texture.
 */
#include "engine/assets/json.h"
#include "engine/assets/store.h"

namespace engine {
namespace {

PropertyValue ReadProperty(const nlohmann::json& value, const FieldInput& in) {
  if (value.is_number()) return value.get<float>();
  if (value.is_array()) {
    Vec4 vector;
    in.Read(vector);
    return vector;
  }
  std::string text;
  in.Read(text);
  // The same value is read again as a colour: "#FF8000" goes this way, "Common/Textures/Bark" on
  // to the texture.
  if (text.starts_with('#')) {
    Color color;
    in.Read(color);
    return Vec4{color.r, color.g, color.b, color.a};
  }
  // The cast is unchecked and relies on the kind passed here.
  return std::static_pointer_cast<const Texture>(in.LoadAsset(Texture::kKind));
}

// {"shader": "Scenery", "queue": 3000, "keywords": ["FADE"],
//  "properties": {"_MainTex": "Common/Textures/Bark", "_Color": "#FF8000", "_Gloss": 0.5, "_MainTex_ST": [2, 2, 0, 0]}}
std::shared_ptr<Asset> LoadMaterial(const AssetFile& file) {
  auto material = std::make_shared<Material>();
  ReadData(file, [&](const FieldInput& in) {
    // "properties" is listed as known up front, because it is read separately below.
    ReadVisitor<Material> read{in, *material, {"properties"}};
    read("shader", &Material::shader);
    read("queue", &Material::queue);
    read("keywords", &Material::keywords);
    in.ReportUnknown(read.known);
    if (const nlohmann::json* properties = in.Member("properties"))
      for (const auto& [name, value] : properties->items())
        material->properties.Set(std::string_view(name), ReadProperty(value, in.Of(value)));
  });
  return material;
}

std::shared_ptr<Asset> Magenta() {
  auto material = std::make_shared<Material>();
  material->properties.Set("_Color", Color{1, 0, 1, 1});
  return material;
}

}  // namespace

constinit const AssetKind Material::kKind{"material", {".material.json"}, &LoadMaterial, &Magenta};

}  // namespace engine
