#pragma once

#include "ui/ScreenType.h"

#include <span>

void RegisterUI();                       // answers what core/ and net/ ask of the screens
std::span<const ScreenRow> UiScreens();  // the common screens
