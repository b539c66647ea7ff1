#pragma once

#include "engine/engine.h"
#include "engine/ui/markup.h"
#include "engine/ui/skin.h"

#include <string>
#include <string_view>

namespace UICommonUtil {

// A colour by what it means, as layout files have it: "text", "dim", "accent", "good", "bad", … (data/ui/skin.txt).
inline engine::Color Ink(std::string_view name) { return engine::Module<engine::Skin>().Tint(name); }

// The same for a part of a text: "[ffc850]25[-]".
inline std::string Inked(std::string_view text, std::string_view name) { return engine::InColor(text, Ink(name)); }

}  // namespace UICommonUtil
