/*
 * Lists the tower's main screen; the returned span views a constant with static lifetime.
 */
#include "activities/tower/TofCSelectVehicleUILogic.h"
#include "activities/tower/TowerOfChallengeUILogic.h"
#include "ui/ScreenType.h"

namespace {
constexpr ScreenRow kScreens[] = {Add<TowerOfChallengeUILogic>()};
}  // namespace

std::span<const ScreenRow> TowerScreens() { return kScreens; }
