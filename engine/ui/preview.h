#pragma once

#include "engine/node.h"

namespace engine {

// Makes a layout look as if code had filled it: names stand in empty texts and pictures, lists and grids get more of
// their first child. With `hidden` it also shows what waits to be shown.
void FillPreview(Node& root, bool hidden);

}  // namespace engine
