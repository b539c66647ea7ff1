/*
 * Provides the table of commander screens, whose one row is for CommanderMainUILogic.
 */
#include "garage/commanders/screens/CommanderMainUILogic.h"
#include "ui/ScreenType.h"

namespace {
constexpr ScreenRow kCommanderScreens[] = {Add<CommanderMainUILogic>()};
}  // namespace

std::span<const ScreenRow> CommanderScreens() { return kCommanderScreens; }
