/*
 * Collects the screens of the medal exchange in a constant table and hands out a view of it, which
 * stays valid.
 */
#include "activities/medals/MedalExchangeRecordUI.h"
#include "activities/medals/MedalExchangeSelectUI.h"
#include "activities/medals/MedalExchangeUILogic.h"
#include "ui/ScreenType.h"

namespace {
constexpr ScreenRow kScreens[] = {Add<MedalExchangeUILogic>(), Add<MedalExchangeSelectUI>(),
                                  Add<MedalExchangeRecordUI>()};
}  // namespace

std::span<const ScreenRow> MedalExchangeScreens() { return kScreens; }
