#pragma once

#include "engine/ui/label.h"

// Names of texts and pictures for the controls over a battle. They are the normal widgets; their texts have
// `markup=angle`, and `shadow` or `outline` where they are drawn over the scene.
using FText = engine::Label;
using FImage = engine::Sprite;
