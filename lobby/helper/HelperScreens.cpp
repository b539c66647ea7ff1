/*
 * Offers the list of pages from a static table, so the span outlives the call.
 */
#include "lobby/helper/HelperPagesUILogic.h"
#include "ui/ScreenType.h"

std::span<const ScreenRow> HelperScreens() {
  static constexpr ScreenRow kScreens[] = {Add<HelperPagesUILogic>()};
  return kScreens;
}
