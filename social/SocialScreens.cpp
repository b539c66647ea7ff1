/*
 * Lists the social screens for the screen table; the rows are constants with static lifetime, so
 * the span that SocialScreens returns can be kept.
 */
#include "social/friends/FriendMainUILogic.h"
#include "social/people/ReportMainUIlogic.h"
#include "social/share/PlayerInfoShareUILogic.h"
#include "social/share/ShareMVPUILogic.h"
#include "social/share/ShareUILogic.h"
#include "ui/ScreenType.h"

namespace {
constexpr ScreenRow kScreens[] = {Add<FriendMainUILogic>(), Add<ReportMainUIlogic>(), Add<ShareMVPUILogic>(),
                                  Add<PlayerInfoShareUILogic>(), Add<ShareUILogic>()};
}  // namespace

std::span<const ScreenRow> SocialScreens() { return kScreens; }
