#pragma once

#include "ui/UISubsystem.h"

// Pushes a screen that is made meanwhile: what was clicked has time to show it.
void PushSoon(const ScreenType& type, Param param, UISubsystem::Arrived<UIBase> callback);
