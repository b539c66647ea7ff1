/*
 * Gathers the conversion screen and the screen of abilities in one static table and returns it as
 * a span.
 */
#include "garage/remould/VehicleRemouldUILogic.h"
#include "garage/remould/VehicleSkillLevelUpUILogic.h"
#include "ui/ScreenType.h"

namespace {
constexpr ScreenRow kRemoulding[] = {Add<VehicleRemouldUILogic>(), Add<VehicleSkillLevelUpUILogic>()};
}  // namespace

std::span<const ScreenRow> RemouldScreens() { return kRemoulding; }
