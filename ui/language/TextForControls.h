#pragma once

#include "engine/engine.h"
#include "engine/input.h"
#include "ui/language/HasText.h"

// The text with this id. For players with touch controls, the one whose id ends with "_Fingers", if there is one.
inline std::string TextForControls(const std::string& id) {
  const bool fingers = engine::Module<engine::Input>().LastByFinger();
  return fingers ? TextOr(id + "_Fingers", L(id)) : L(id);
}
