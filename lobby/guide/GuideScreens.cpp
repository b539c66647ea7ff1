/*
 * Lists the guide's screens by type, for whoever registers them; the rows are static, so the
 * returned span stays valid.
 */
#include "lobby/guide/GuideConversation.h"
#include "lobby/guide/GuideSkipUILogic.h"
#include "lobby/guide/MaskUILogic.h"
#include "ui/ScreenType.h"

namespace {
constexpr ScreenRow kScreens[] = {Add<GuideMainUILogic>(), Add<CanvasGuideMainUILogic>(), Add<MaskUILogic>(),
                                  Add<GuideSkipUILogic>(), Add<GuideSkipExtUILogic>()};
}  // namespace

std::span<const ScreenRow> GuideScreens() { return kScreens; }
