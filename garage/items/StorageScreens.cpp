/*
 * Lists the storage's screens in one table. It is static because the returned span points into it
 * and would otherwise dangle after the call.
 */
#include "garage/items/screens/ChoiceBoxUILogic.h"
#include "garage/items/screens/CompoundUILogic.h"
#include "garage/items/screens/SellItemUILogic.h"
#include "garage/items/screens/StorageUILogic.h"
#include "garage/items/screens/UseItemUILogic.h"
#include "ui/ScreenType.h"

std::span<const ScreenRow> StorageScreens() {
  static constexpr ScreenRow kScreens[] = {Add<ChoiceBoxUILogic>(), Add<CompoundUILogic>(), Add<SellItemUILogic>(),
                                           Add<StorageUILogic>(), Add<UseItemUILogic>()};
  return kScreens;
}
