/*
 * Lists the screens for odds, previews, lucky draws, medals and treasure. The table is static
 * because the returned span only points to it.
 */
#include "economy/draws/DrawOddsUILogic.h"
#include "economy/draws/JackpotPreviewUIlogic.h"
#include "economy/draws/lucky/LuckyDrawUILogic.h"
#include "economy/draws/medals/MedalLotteryUILogic.h"
#include "economy/draws/treasure/TreasureUILogic.h"
#include "ui/ScreenType.h"

std::span<const ScreenRow> DrawScreens() {
  static constexpr ScreenRow kScreens[] = {Add<DrawOddsUILogic>(), Add<JackpotPreviewUIlogic>(),
                                           Add<LuckyDrawUILogic>(), Add<MedalLotteryUILogic>(), Add<TreasureUILogic>()};
  return kScreens;
}
