/*
 * Lists PageantMainUI as the one screen of this group.
 */
#include "activities/pageant/PageantMainUI.h"
#include "ui/ScreenType.h"

namespace {
constexpr ScreenRow kScreens[] = {Add<PageantMainUI>()};
}  // namespace

std::span<const ScreenRow> PageantScreens() { return kScreens; }
