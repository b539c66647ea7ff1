#pragma once

#include "engine/engine.h"
#include "engine/render/frame_list.h"

#include <algorithm>
#include <string>

// Shader switches, by their keywords.
namespace GameShaderHelper {

inline void SwithShaderKeyword(bool Enable, const std::string& ShaderKeyword) {  // for all materials
  auto& keywords = engine::Module<engine::ShaderGlobals>().keywords;
  if (Enable)
    keywords.insert(ShaderKeyword);
  else
    keywords.erase(ShaderKeyword);
}

// ---- Nothing in the game calls what follows.
inline void SwithMaterialKeyword(bool Enable, engine::Material* Mat, const std::string& ShaderKeyword) {
  if (!Mat || Enable == (std::ranges::count(Mat->keywords, ShaderKeyword) > 0)) return;
  if (Enable)
    Mat->keywords.push_back(ShaderKeyword);
  else
    std::erase(Mat->keywords, ShaderKeyword);
}

}  // namespace GameShaderHelper
