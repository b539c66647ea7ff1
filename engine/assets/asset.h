#pragma once

#include "base/Shared.h"
#include "engine/math/types.h"
#include "engine/object.h"

#include <array>
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <variant>
#include <vector>

namespace engine {

// A number that no other asset had or will have; a copy gets its own.
class AssetSerial {
public:
  AssetSerial();
  AssetSerial(const AssetSerial&) : AssetSerial() {}
  AssetSerial& operator=(const AssetSerial&) { return *this; }
  operator std::uint32_t() const { return value_; }

private:
  std::uint32_t value_;
};

struct Asset;
struct AssetFile;
struct NodeFile;

// How one class of assets is loaded: the class names its own as `static const AssetKind kKind`.
struct AssetKind {
  std::string_view name;                                  // in log lines
  std::array<std::string_view, 3> endings;                // of its files; the first that exists counts
  std::shared_ptr<Asset> (*load)(const AssetFile& file);  // runs on any thread; throws when the file is damaged
  std::shared_ptr<Asset> (*placeholder)();                // replaces a damaged or missing file
};

struct AssetReference {
  const AssetKind* kind;
  std::string path;
};

// Base of all that is loaded by path. Assets are shared: unloading drops the store's hold, users keep theirs.
struct Asset : Shared {
  std::string name;
  AssetSerial serial;          // better to remember an asset by than its address, which may be used again
  std::uint32_t revision = 1;  // raise it after a change, so that the display takes the new content

  // For assets that need the main thread: what to load before that on other threads, and a function to call when all of
  // it is loaded.
  virtual void FindAssets(std::vector<AssetReference>&) const {}
  virtual void Complete() {}
};

extern const AssetKind kAnyAsset;  // whatever file of a name exists

enum class TextureFilter : std::uint8_t { Smooth, Nearest };
enum class TextureWrap : std::uint8_t { Repeat, Clamp };

// Rows run from the bottom up, as texture coordinates do.
struct Texture : Asset {
  static const AssetKind kKind;
  int width = 0, height = 0;
  int channels = 4;                  // 4: red, green, blue, alpha; 1: coverage (glyph pages, masks)
  std::vector<std::uint8_t> pixels;  // empty in a render texture
  TextureFilter filter = TextureFilter::Smooth;
  TextureWrap wrap = TextureWrap::Repeat;
  bool mipmaps = true;
  Vec4 border;  // left, bottom, right, top in pixels, for nine-part pictures
};

// What a camera draws into instead of the screen, with depth.
struct RenderTexture : Texture {};

struct Vertex {
  Vec3 position, normal{0, 1, 0};
  Vec2 uv, uv2;                      // uv2: lightmap
  std::uint32_t color = 0xFFFFFFFF;  // red in the lowest byte
};

struct SubMesh {
  std::uint32_t first = 0, count = 0;  // range of `Mesh::indices`
  std::string name;
};

struct Mesh : Asset {
  static const AssetKind kKind;
  std::vector<Vertex> vertices;
  std::vector<std::uint32_t> indices;  // triangles, clockwise seen from the front
  std::vector<SubMesh> parts;          // one material each
  Bounds bounds;
  void Finish();  // computes the bounds, and one part over everything when there is none
};

// Interned name of a material property: comparing is comparing numbers.
class PropertyId {
public:
  PropertyId(std::string_view name);
  PropertyId(const char* name) : PropertyId(std::string_view(name)) {}
  std::string_view Name() const;
  friend auto operator<=>(PropertyId, PropertyId) = default;

private:
  std::uint32_t id_;
};

using PropertyValue = std::variant<float, Vec4, std::shared_ptr<const Texture>>;

// Values by name, sorted by id. Materials have one, and so may a single draw and the whole frame.
class Properties {
public:
  void Set(PropertyId id, PropertyValue value);
  void Set(PropertyId id, Color c) { Set(id, Vec4{c.r, c.g, c.b, c.a}); }
  const PropertyValue* Find(PropertyId id) const;
  float Float(PropertyId id, float fallback = 0) const;
  Vec4 Vector(PropertyId id, Vec4 fallback = {}) const;
  std::shared_ptr<const Texture> Picture(PropertyId id) const;
  auto begin() const { return values_.begin(); }
  auto end() const { return values_.end(); }

private:
  std::vector<std::pair<PropertyId, PropertyValue>> values_;
};

struct Material : Asset {
  static const AssetKind kKind;
  std::string shader = "Scenery";
  Properties properties;                   // "_MainTex", "_Color", "_MainTex_ST" (scale x, y, offset x, y), …
  std::vector<std::string> keywords;       // switch variants of the shader
  int queue = 2000;                        // draw order; from 3000 on: transparent, drawn back to front
  std::shared_ptr<Material> Copy() const;  // its name ends in " (Instance)"
};

struct TextAsset : Asset {
  static const AssetKind kKind;
  std::string text;  // bytes as they are
};

struct SoundClip : Asset {
  static const AssetKind kKind;
  int channels = 1, rate = 48000;
  std::vector<float> samples;  // interleaved
  float Length() const { return rate ? float(samples.size()) / float(channels * rate) : 0; }
};

// A tree of nodes outside any scene, made to be cloned. Clones share its meshes and materials.
class NodeTemplate : public Asset {
public:
  static const AssetKind kKind;
  explicit NodeTemplate(std::unique_ptr<NodeFile> file);
  explicit NodeTemplate(Ref<Node> root);
  ~NodeTemplate() override;
  Ref<Node> Root();  // built at the first call; main thread

  void FindAssets(std::vector<AssetReference>& references) const override;
  void Complete() override { Root(); }

private:
  std::unique_ptr<NodeFile> file_;  // until the root is built; null then, and when it was damaged
  Ref<Node> root_;
  bool building_ = false;
};

}  // namespace engine
