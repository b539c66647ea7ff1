/*
 * Registers the two top-level guild screens, the guild's own and the one for players without a
 * guild.
 */
#include "social/guild/screens/LegionCreateUILogic.h"
#include "social/guild/screens/LegionMainUILogic.h"
#include "ui/ScreenType.h"

namespace {
// Static storage, so the span handed out below stays valid.
constexpr ScreenRow kGuildScreens[] = {Add<LegionMainUILogic>(), Add<LegionCreateUILogic>()};
}  // namespace

std::span<const ScreenRow> GuildScreens() { return kGuildScreens; }
