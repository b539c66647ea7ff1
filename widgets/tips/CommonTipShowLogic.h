#pragma once

#include "engine/node.h"

#include <cstdint>
#include <memory>

namespace engine {
struct Texture;
}

namespace CommonTipShowLogic {

// While the object is held, it shows the tip of an item (StdItem). It must catch touches.
void Init(const Ref<engine::Node>& obj, std::shared_ptr<const engine::Texture> icon, std::uint32_t item);

}  // namespace CommonTipShowLogic
