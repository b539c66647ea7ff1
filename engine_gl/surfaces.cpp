#include "engine_gl/surfaces.h"

#include "engine/render/frame_list.h"
#include "engine_gl/gpu_assets.h"

#include <algorithm>
#include <cstdio>
#include <ranges>

namespace engine::gl {
namespace {

constexpr Look kLooks[] = {
    {"Scenery", "scenery", ""},
};

const Look& FindLook(std::string_view name) {
  const auto found = std::ranges::find(kLooks, name, &Look::name);
  if (found != std::end(kLooks)) return *found;
  std::fprintf(stderr, "no shader \"%.*s\": drawn as plain scenery\n", int(name.size()), name.data());
  return kLooks[0];
}

void Enable(GLenum what, bool on) { on ? glEnable(what) : glDisable(what); }

}  // namespace

void Surfaces::Begin(const ShaderGlobals& globals) {
  globals_ = &globals;
  current_ = nullptr;
  material_ = nullptr;
  extra_ = nullptr;
}

Surfaces::Surface& Surfaces::Find(const Material& material) {
  key_ = material.shader;
  for (const std::string& keyword : material.keywords) key_ += ' ' + keyword;
  if (const auto found = surfaces_.find(key_); found != surfaces_.end()) return found->second;

  const Look& look = FindLook(material.shader);
  std::vector<std::string> defines = material.keywords;
  for (auto define : std::views::split(look.defines, ' '))
    if (!define.empty()) defines.emplace_back(define.begin(), define.end());
  return surfaces_.emplace(key_, Surface{&look, std::make_unique<Program>(look.shader, defines)}).first->second;
}

void Surfaces::Apply(const Look& look) {
  Enable(GL_BLEND, look.blend != Blend::None);
  glBlendFunc(GL_SRC_ALPHA, look.blend == Blend::Add ? GL_ONE : GL_ONE_MINUS_SRC_ALPHA);
  Enable(GL_CULL_FACE, !look.twoSided);
  Enable(GL_DEPTH_TEST, look.depthTest);
  glDepthMask(look.depthWrite);
}

void Surfaces::Set(const Material* material, const Properties* extra) {
  static const Material kPlain;
  if (!material) material = &kPlain;
  if (current_ && material_ == material && extra_ == extra) return;
  const Surface& surface = Find(*material);
  if (current_ != &surface) {
    if (!current_ || current_->look != surface.look) Apply(*surface.look);
    surface.program->Use();
    current_ = &surface;
  }
  material_ = material;
  extra_ = extra;
  for (const Input& input : surface.program->Inputs()) SetInput(input, *material, extra);
}

void Surfaces::SetInput(const Input& input, const Material& material, const Properties* extra) {
  const PropertyValue* value = extra ? extra->Find(input.property) : nullptr;
  if (!value) value = material.properties.Find(input.property);
  if (!value) value = globals_->properties.Find(input.property);
  if (input.unit >= 0) {
    const auto* texture = value ? std::get_if<std::shared_ptr<const Texture>>(value) : nullptr;
    const GLuint name = texture ? assets_.Of(*texture) : assets_.White();
    glActiveTexture(GL_TEXTURE0 + GLenum(input.unit));
    glBindTexture(GL_TEXTURE_2D, name);
    return;
  }
  Vec4 v = input.otherwise;
  if (const auto* number = value ? std::get_if<float>(value) : nullptr) v = {*number, *number, *number, *number};
  if (const auto* vector = value ? std::get_if<Vec4>(value) : nullptr) v = *vector;
  if (input.type == GL_FLOAT)
    glUniform1f(input.place, v.x);
  else if (input.type == GL_FLOAT_VEC4)
    glUniform4f(input.place, v.x, v.y, v.z, v.w);
}

}  // namespace engine::gl
