/*
 * Lists the commander screens in one constant table and hands it out as a span, without copying.
 */
#include "crew/commanders/screens/CommanderMainUILogic.h"
#include "crew/commanders/screens/CommanderStrategyUILogic.h"
#include "ui/ScreenType.h"

namespace {
constexpr ScreenRow kCommanderScreens[] = {Add<CommanderMainUILogic>(), Add<CommanderStrategyUILogic>()};
}  // namespace

std::span<const ScreenRow> CommanderScreens() { return kCommanderScreens; }
