#include "engine/ui/arrange.h"

namespace engine {

void ArrangeSoon(Node&) {}

}  // namespace engine
