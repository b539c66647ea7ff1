#pragma once

#include "ui/UISubsystem.h"

// Opens a screen after a short delay, in which the clicked button can show its animation.
void PushSoon(const ScreenType& type, Param param, UISubsystem::Arrived<UIBase> callback);
