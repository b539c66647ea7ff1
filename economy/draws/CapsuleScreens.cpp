/*
 * Lists the screen of the capsules in a static table.
 */
#include "economy/draws/capsules/CapsuleToyUILogic.h"
#include "ui/ScreenType.h"

std::span<const ScreenRow> CapsuleScreens() {
  static constexpr ScreenRow kScreens[] = {Add<CapsuleToyUILogic>()};
  return kScreens;
}
