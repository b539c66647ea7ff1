/*
 * Hands out the table of comrade screens, which holds SolderFriendUILogic alone.
 */
#include "social/comrades/SolderFriendUILogic.h"
#include "ui/ScreenType.h"

namespace {
constexpr ScreenRow kComradeScreens[] = {Add<SolderFriendUILogic>()};
}  // namespace

std::span<const ScreenRow> ComradeScreens() { return kComradeScreens; }
