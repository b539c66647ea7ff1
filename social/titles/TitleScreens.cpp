/*
 * Lists the title screen in a constexpr table, whose static storage keeps the returned span valid.
 */
#include "social/titles/TitleNameUILogic.h"
#include "ui/ScreenType.h"

namespace {
constexpr ScreenRow kScreens[] = {Add<TitleNameUILogic>()};
}  // namespace

std::span<const ScreenRow> TitleScreens() { return kScreens; }
