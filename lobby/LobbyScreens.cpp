#include "lobby/login/LoginNoticeUILogic.h"
#include "ui/ScreenType.h"

namespace {
constexpr ScreenRow kScreens[] = {Add<LoginNoticeUILogic>()};
}  // namespace

std::span<const ScreenRow> LobbyScreens() { return kScreens; }
