#pragma once

#include "engine/node.h"

// The parent of what a battle puts into the scene, which is destroyed with it.
Ref<engine::Node> BattleRoot();
