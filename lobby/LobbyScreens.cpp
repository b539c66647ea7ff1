/*
 * Collects the lobby's screen classes, from login to the rolling notices, in one constant table
 * and hands it out as a span.
 */
#include "lobby/login/CreatRoleUILogic.h"
#include "lobby/login/LoginNoticeUILogic.h"
#include "lobby/login/LoginUILogic.h"
#include "lobby/login/ScanQRCodeUILogic.h"
#include "lobby/main/DepotMainUILogic.h"
#include "lobby/notice/LoginAdUILogic.h"
#include "lobby/notice/NewNoticeUILogic.h"
#include "lobby/notice/RollingNotice.h"
#include "lobby/unlock/FunctionUnlockUILogic.h"
#include "ui/ScreenType.h"

namespace {
// Add takes the class itself, so a new screen needs its header above as well as an entry here.
constexpr ScreenRow kScreens[] = {Add<LoginUILogic>(),     Add<LoginNoticeUILogic>(), Add<ScanQRCodeUILogic>(),
                                  Add<CreatRoleUILogic>(), Add<DepotMainUILogic>(),   Add<FunctionUnlockUILogic>(),
                                  Add<NewNoticeUILogic>(), Add<NoticeUILogic>(),      Add<LoginAdUILogic>(),
                                  Add<RollingNotice>(),    Add<RollingSystemNotice>()};
}  // namespace

// The span stays valid, since the table lives as long as the program.
std::span<const ScreenRow> LobbyScreens() { return kScreens; }
