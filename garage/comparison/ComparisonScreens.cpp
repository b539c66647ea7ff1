/*
 * Provides the row of the comparison screen, which adds its list of vehicles itself.
 */
#include "garage/comparison/VehiclePropertyCompareUILogic.h"
#include "ui/ScreenType.h"

namespace {
constexpr ScreenRow kComparison[] = {Add<VehiclePropertyCompareUILogic>()};
}  // namespace

std::span<const ScreenRow> ComparisonScreens() { return kComparison; }
