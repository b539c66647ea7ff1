#pragma once

#include "engine/node.h"

class UIBase;

// Closes the screen of an event that has ended while the player was there, and tells them why.
void CloseEnded(const Ref<UIBase>& screen);
