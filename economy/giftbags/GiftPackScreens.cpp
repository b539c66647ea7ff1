/*
 * Lists the gift pack screen in a static table, so the returned span stays valid.
 */
#include "economy/giftbags/GiftPackUILogic.h"
#include "ui/ScreenType.h"

std::span<const ScreenRow> GiftPackScreens() {
  static constexpr ScreenRow kScreens[] = {Add<GiftPackUILogic>()};
  return kScreens;
}
