/*
 * Lists the screen classes of this folder in one constant table and hands it out as a span.
 */
#include "ui/ScreenType.h"
#include "ui/count/SelectControlConfirmUILogic.h"
#include "ui/currency/TrailingUILogic.h"
#include "ui/dialogs/BigDiaLogUILogic.h"
#include "ui/dialogs/CanvasDialogUILogic.h"
#include "ui/dialogs/CustomDialogUILogic.h"
#include "ui/dialogs/DialogCheckUILogic.h"
#include "ui/dialogs/DialogInputUILogic.h"
#include "ui/dialogs/DialogUILogic.h"
#include "ui/dialogs/RuleDescribeUILogic.h"
#include "ui/dialogs/TimeDialogUILogic.h"
#include "ui/obtain/ObtainItemUILogic.h"
#include "ui/rewards/BoxPreviewUILogic.h"
#include "ui/rewards/RewardDropUILogic.h"
#include "ui/tips/OtherTipUILogic.h"
#include "ui/tips/TipUILogic.h"
#include "ui/toast/ToastUILogic.h"
#include "ui/waiting/WaitingUILogic.h"

namespace {
// Each row is made from the class itself, so a new screen needs its header above as well as its
// Add here. Some classes share a header with a related one, which is why there are more rows than
// screen headers.
constexpr ScreenRow kScreens[] = {
    Add<RuleDescribeUILogic>(), Add<SelectControlConfirmUILogic>(), Add<BoxPreviewUILogic>(), Add<RewardDropUILogic>(),
    Add<DialogUILogic>(),       Add<CDNDialogUILogic>(), Add<DialogCheckUILogic>(),  Add<TimeDialogUILogic>(),
    Add<CustomDialogUILogic>(), Add<BigDiaLogUILogic>(), Add<CanvasDialogUILogic>(), Add<CanvasDialogExUILogic>(),
    Add<WaitingUILogic>(),      Add<WaitingExUILogic>(), Add<DialogInputUILogic>(),  Add<ToastUILogic>(),
    Add<TrailingUILogic>(),     Add<TipUILogic>(),       Add<OtherTipUILogic>(),     Add<ObtainItemUILogic>(),
    Add<LiteObtainItemUILogic>(),
};
}  // namespace

// The span refers to static storage, so it stays valid for the whole run and callers needn't copy
// it.
std::span<const ScreenRow> UiScreens() { return kScreens; }
