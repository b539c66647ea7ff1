/*
 * Lists the three option screens of io/ in a static table, so the returned span stays valid.
 */
#include "io/options/OptionPrivateProtoUILogic.h"
#include "io/options/OptionUILogic.h"
#include "ui/ScreenType.h"

std::span<const ScreenRow> IoScreens() {
  static constexpr ScreenRow kScreens[] = {Add<OptionUILogic>(), Add<OptionPCUILogic>(),
                                           Add<OptionPrivateProtoUILogic>()};
  return kScreens;
}
