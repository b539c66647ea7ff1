/*
 * Turns a draw item into GL state: a shader program, blend and depth modes, and uniforms. Begin
 * starts a pass and forgets what was set. Prepare then finds the surface for the item's shader
 * name, reduces the wanted switches to those its shader knows, gets the program for them and sets
 * only what differs from the draw before. Surfaces and programs are made on first use and kept
 * across passes. The frame and its items are held by pointer, so they must stay in place until the
 * pass ends.
 */
#include "engine_gl/surfaces.h"

#include "engine/render/frame_list.h"
#include "engine_gl/gpu_assets.h"

#include <algorithm>
#include <ranges>
#include <utility>

namespace engine::gl {
namespace {

// Switches that select a variant of a shader: keywords of the material and of the whole frame, and what the item needs
// in its pass.
constexpr std::string_view kSwitches[] = {
    "SHADOWS",
    "LIGHTMAP",
    "GRASS_VERTEX_WAVING",
    "WATER_FADE_ENABLED",
    "VEHICLE_DECAL_ENABLED",
    "VEHICLE_DECAL_ANIM_ENABLED",
    "VEHICLE_DECAL_GLASS",
    "VEHICLE_SPEC_ENABLED",
    "VEHICLE_HIGH_QUALITY_ENABLED",
    "VEHICLE_RELIEF_ENABLED",
};
// Bits follow the places in kSwitches: 7, 8 and 9 are VEHICLE_SPEC_ENABLED,
// VEHICLE_HIGH_QUALITY_ENABLED and VEHICLE_RELIEF_ENABLED. Reordering that table means changing
// these.
constexpr std::uint32_t kShadows = 1, kLightmap = 2, kCostly = 1 << 7 | 1 << 8 | 1 << 9;
// What a fight needs soon after the first picture with a shader: distant vehicles, and shots. Each is made together
// with that shader's first program, behind the loading screen: later the picture would halt for it.
constexpr std::pair<std::string_view, const char*> kNeededSoon[] = {{"vehicle", "TarskWar/VehicleDecal"},
                                                                    {"particle", "Particles/Additive"}};
constexpr int kBehindUnit = 12, kShadowUnit = 14, kLightmapUnit = 15;  // textures of materials count from 0
constexpr int kPlainDetail = 250;  // shaders with this detail or less are used without the costly switches

std::uint32_t SwitchesIn(const auto& keywords) {
  std::uint32_t switches = 0;
  for (const std::string& keyword : keywords)
    for (std::size_t i = 0; i < std::size(kSwitches); ++i)
      if (kSwitches[i] == keyword) switches |= 1u << i;
  return switches;
}

// Searches the shader's text for each switch's name. A call of Lit( or Sunlit( counts as knowing
// shadows and lightmaps even when the text names neither.
std::uint32_t SwitchesKnownTo(std::string_view shader) {
  const std::string_view text = kShaders.at(shader);
  const auto uses = [text](std::string_view word) { return text.find(word) != std::string_view::npos; };
  std::uint32_t known = uses("Lit(") || uses("Sunlit(") ? kShadows | kLightmap : 0;
  for (std::size_t i = 0; i < std::size(kSwitches); ++i)
    if (uses(kSwitches[i])) known |= 1u << i;
  return known;
}

void Enable(GLenum what, bool on) { on ? glEnable(what) : glDisable(what); }

}  // namespace

void Surfaces::Begin(const FrameList& frame, Pass pass, GLuint shadowMap) {
  frame_ = &frame;
  pass_ = pass;
  globalSwitches_ = SwitchesIn(frame.globals.keywords) | (shadowMap ? kShadows : 0);
  // A null look makes the next Prepare apply its state even for the look used last, as the depth
  // offset also depends on the pass.
  look_ = nullptr;
  program_ = nullptr;
  item_ = nullptr;
  bound_.fill(0);
  glActiveTexture(GL_TEXTURE0 + kShadowUnit);
  glBindTexture(GL_TEXTURE_2D, shadowMap);
}

const Look& Surfaces::LookOf(const DrawItem& item) { return *Find(item.material->shader).look; }

void Surfaces::SetBehind(GLuint picture) {
  glActiveTexture(GL_TEXTURE0 + kBehindUnit);
  glBindTexture(GL_TEXTURE_2D, picture);
}

Surfaces::Surface& Surfaces::Find(const std::string& shader) {
  const auto [place, fresh] = surfaces_.try_emplace(shader);
  Surface& surface = place->second;  // stays valid when others are added
  // The entry is already in the map here, so a look that casts as itself finds it instead of
  // recursing forever.
  if (fresh) {
    surface.look = &FindLook(shader);
    surface.supported = SwitchesKnownTo(surface.look->shader);
    surface.casts = &Find(surface.look->defines.starts_with("CUTOUT") ? "Depth/Cutout" : "Depth");
    if (!surface.look->then.empty()) surface.then = &Find(std::string(surface.look->then));
  }
  return surface;
}

Program& Surfaces::ProgramOf(Surface& surface, std::uint32_t switches) {
  Program*& program = surface.programs[switches];
  if (program) return *program;
  std::vector<std::string> defines;
  for (auto define : std::views::split(surface.look->defines, ' '))
    if (!define.empty()) defines.emplace_back(define.begin(), define.end());
  for (std::size_t i = 0; i < std::size(kSwitches); ++i)
    if (switches >> i & 1) defines.emplace_back(kSwitches[i]);
  // Looks with the same file and defines get the same key and share a program: the define CUTOUT
  // with switches 3 gives the shader's name followed by CUTOUT SHADOWS LIGHTMAP.
  std::string key(surface.look->shader);
  for (const std::string& define : defines) key += ' ' + define;

  auto& made = programs_[key];
  if (!made) {
    made = std::make_unique<Program>(surface.look->shader, defines);
    glUniform1i(made->Place("uShadowMap"), kShadowUnit);
    glUniform1i(made->Place("uLightmap"), kLightmapUnit);
    glUniform1i(made->Place("uBehind"), kBehindUnit);
  }
  // Stored before the loop, whose call may come back with the same surface and switches and then
  // ends at the check above.
  program = made.get();
  for (const auto& [shader, look] : kNeededSoon)
    if (shader == surface.look->shader) {
      Surface& plain = Find(look);
      ProgramOf(plain, switches & (kShadows | kLightmap) & plain.supported);
    }
  return *program;
}

// The item can refuse shadows, and the frame's detail for its shader can drop the costly switches;
// a shader without a detail entry keeps them. With globals 1 and a material's 256, an item that
// receives no shadow gets 256, or 0 if the detail is 250.
std::uint32_t Surfaces::SwitchesFor(const DrawItem& item) const {
  std::uint32_t switches = globalSwitches_ | SwitchesIn(item.material->keywords);
  if (!item.receivesShadow) switches &= ~kShadows;
  if (LightmapOf(item)) switches |= kLightmap;
  const auto detail = frame_->globals.maxDetail.find(item.material->shader);
  if (detail != frame_->globals.maxDetail.end() && detail->second <= kPlainDetail) switches &= ~kCostly;
  return switches;
}

// Null for a negative index or one past the end, such as 3 among three lightmaps.
const std::shared_ptr<const Texture>* Surfaces::LightmapOf(const DrawItem& item) const {
  const auto& all = frame_->surroundings.lightmaps;
  return item.lightmap >= 0 && std::size_t(item.lightmap) < all.size() ? &all[std::size_t(item.lightmap)] : nullptr;
}

bool Surfaces::Prepare(const DrawItem& item, int round) {
  Surface* surface = &Find(item.material->shader);
  // The sun needs one round only, with the depth look that stands in for the item's own.
  if (pass_ == Pass::Depth) {
    if (round) return false;
    surface = surface->casts;
  }
  // Round 2 follows `then` twice; a chain that ends early gives null, which tells the caller to
  // stop.
  for (; round && surface; --round) surface = surface->then;
  if (!surface) return false;

  Program& program = ProgramOf(*surface, SwitchesFor(item) & surface->supported);
  if (look_ != surface->look) Apply(*(look_ = surface->look));
  const bool same = program_ == &program && item_ && item_->material == item.material && item_->extra == item.extra &&
                    item_->lightmap == item.lightmap && item_->lightmapArea == item.lightmapArea;
  if (!same) {
    // SetInputs reads program_ and writes uniforms into the program in use, so both are set first.
    if (program_ != &program) program.Use();
    program_ = &program;
    item_ = &item;
    SetInputs(item);
  }
  return true;
}

void Surfaces::Apply(const Look& look) {
  const GLboolean seen = look.blend != Blend::Unseen;
  glColorMask(seen, seen, seen, seen);
  Enable(GL_BLEND, look.blend == Blend::Alpha || look.blend == Blend::Add);
  // Also adds up the alpha of the picture itself, since previews are drawn over other widgets.
  if (look.blend == Blend::Add)
    glBlendFuncSeparate(GL_SRC_ALPHA, GL_ONE, GL_ZERO, GL_ONE);
  else
    glBlendFuncSeparate(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA, GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
  Enable(GL_CULL_FACE, !(look.flags & kBothSides));
  glCullFace(look.flags & kBackSides ? GL_FRONT : GL_BACK);
  Enable(GL_DEPTH_TEST, !(look.flags & kOverAll));
  glDepthMask(!(look.flags & (kHidesNothing | kOverAll)));
  // The depth pass pushes surfaces away from the sun, so that they don't shadow themselves; looks
  // on the ground are pulled towards the camera, to win over the ground beneath.
  Enable(GL_POLYGON_OFFSET_FILL, look.flags & kOnGround || pass_ == Pass::Depth);
  if (pass_ == Pass::Depth)
    glPolygonOffset(1.5f, 4);
  else
    glPolygonOffset(-1, -2);
}

void Surfaces::SetInputs(const DrawItem& item) {
  for (const Input& input : program_->Inputs()) {
    // The item's own value wins over the material's, and that over the frame's.
    const PropertyValue* value = item.extra ? item.extra->Find(input.property) : nullptr;
    if (!value) value = item.material->properties.Find(input.property);
    if (!value) value = frame_->globals.properties.Find(input.property);
    SetInput(input, value, assets_, &bound_);
  }
  if (const auto* lightmap = LightmapOf(item)) {
    const GLuint name = assets_.Of(*lightmap);
    glActiveTexture(GL_TEXTURE0 + kLightmapUnit);
    glBindTexture(GL_TEXTURE_2D, name);
    const Vec4 area = item.lightmapArea;
    glUniform4f(program_->Place("uLightmapArea"), area.x, area.y, area.z, area.w);
  }
}

}  // namespace engine::gl
