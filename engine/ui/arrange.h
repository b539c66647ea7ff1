#pragma once

#include "engine/ui/widget.h"

namespace engine {

// Before the next picture, the rows and columns around the node make room for its new size.
void ArrangeSoon(Node& node);

}  // namespace engine
