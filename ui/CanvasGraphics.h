#pragma once

#include "engine/ui/label.h"

// The texts and pictures of the controls over a battle. They are the same widgets as everywhere, under names of their
// own; their texts have `markup=angle`, and `shadow` or `outline` where they stand on the scene.
using FText = engine::Label;
using FImage = engine::Sprite;
