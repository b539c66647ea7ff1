/*
 * Declares the list of economy screens, returned as a borrowed span.
 */
#pragma once

#include "ui/ScreenType.h"

#include <span>

std::span<const ScreenRow> EconomyScreens();
