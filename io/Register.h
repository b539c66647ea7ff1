#pragma once

#include "ui/ScreenType.h"

#include <span>

void RegisterIo();  // answers what core/ asks of videos
std::span<const ScreenRow> IoScreens();
