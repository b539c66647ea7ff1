#pragma once

#include "engine/node.h"

// Saves a picture of what is seen into the player's folder, without these buttons, and tells him where it is.
void SavePictureWithout(const Ref<engine::Node>& buttons);
