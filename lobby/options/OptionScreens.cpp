/*
 * Hands out the rows of this folder's screens; the array is static, so the span stays valid.
 */
#include "lobby/options/OptionPrivateProtoUILogic.h"
#include "lobby/options/OptionUILogic.h"
#include "ui/ScreenType.h"

std::span<const ScreenRow> OptionScreens() {
  static constexpr ScreenRow kScreens[] = {Add<OptionUILogic>(), Add<OptionPCUILogic>(),
                                           Add<OptionPrivateProtoUILogic>()};
  return kScreens;
}
