/*
 * Lists the factory screen in a constant table, which FactoryScreens returns.
 */
#include "garage/factory/VehicleFactoryUILogic.h"
#include "ui/ScreenType.h"

namespace {
constexpr ScreenRow kFactory[] = {Add<VehicleFactoryUILogic>()};
}  // namespace

std::span<const ScreenRow> FactoryScreens() { return kFactory; }
