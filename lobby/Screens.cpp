/*
 * Supplies a screen table whose single entry is the login notice.
 */
#include "lobby/Screens.h"

#include "lobby/login/LoginNoticeUILogic.h"

namespace {
constexpr ScreenRow kScreens[] = {Add<LoginNoticeUILogic>()};
}  // namespace

std::span<const ScreenRow> LobbyScreens() { return kScreens; }
