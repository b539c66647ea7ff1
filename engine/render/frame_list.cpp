/*
 * Empties the lists and shadow; Fill overwrites surroundings, globals, time and scale.
 */
#include "engine/render/frame_list.h"

namespace engine {

void FrameList::Clear() {
  views.clear();
  items.clear();
  instances.clear();
  vertices.clear();
  indices.clear();
  lights.clear();
  shadow = {};
}

}  // namespace engine
