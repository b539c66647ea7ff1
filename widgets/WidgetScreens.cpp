/*
 * Lists the logic classes of the shared widget screens in one constant table and hands it out as a
 * span, so that other code can go through the rows without including the headers above. The table
 * holds no state of its own. A further screen needs its header and an `Add` entry.
 */
#include "ui/ScreenType.h"
#include "ui/waiting/WaitingUILogic.h"
#include "widgets/count/SelectControlConfirmUILogic.h"
#include "widgets/currency/TrailingUILogic.h"
#include "widgets/dialogs/BigDiaLogUILogic.h"
#include "widgets/dialogs/CanvasDialogUILogic.h"
#include "widgets/dialogs/CustomDialogUILogic.h"
#include "widgets/dialogs/DialogCheckUILogic.h"
#include "widgets/dialogs/DialogInputUILogic.h"
#include "widgets/dialogs/DialogUILogic.h"
#include "widgets/dialogs/RuleDescribeUILogic.h"
#include "widgets/dialogs/TimeDialogUILogic.h"
#include "widgets/obtain/ObtainItemUILogic.h"
#include "widgets/rewards/BoxPreviewUILogic.h"
#include "widgets/rewards/RewardDropUILogic.h"
#include "widgets/tips/OtherTipUILogic.h"
#include "widgets/tips/TipUILogic.h"
#include "widgets/toast/ToastUILogic.h"

namespace {
// The rows are built at compile time, so the table is complete before any static initializer can
// ask for it.
constexpr ScreenRow kScreens[] = {
    Add<RuleDescribeUILogic>(),   Add<SelectControlConfirmUILogic>(),
    Add<BoxPreviewUILogic>(),     Add<RewardDropUILogic>(),
    Add<DialogUILogic>(),         Add<CDNDialogUILogic>(),
    Add<DialogCheckUILogic>(),    Add<TimeDialogUILogic>(),
    Add<CustomDialogUILogic>(),   Add<BigDiaLogUILogic>(),
    Add<CanvasDialogUILogic>(),   Add<CanvasDialogExUILogic>(),
    Add<WaitingUILogic>(),        Add<WaitingExUILogic>(),
    Add<DialogInputUILogic>(),    Add<ToastUILogic>(),
    Add<TrailingUILogic>(),       Add<TipUILogic>(),
    Add<OtherTipUILogic>(),       Add<ObtainItemUILogic>(),
    Add<LiteObtainItemUILogic>(),
};
}  // namespace

// The span views static storage: it costs no copy and stays valid as long as the program runs.
std::span<const ScreenRow> WidgetScreens() { return kScreens; }
