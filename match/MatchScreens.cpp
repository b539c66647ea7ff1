#include "match/invitations/InvitUILogic.h"
#include "match/queue/MatchTimeUILogic.h"
#include "match/team/MatchTeamUILogic.h"
#include "ui/ScreenType.h"

std::span<const ScreenRow> MatchScreens() {
  static constexpr ScreenRow kScreens[] = {Add<MatchTimeUILogic>(), Add<MatchTeamUILogic>(), Add<InvitUILogic>()};
  return kScreens;
}
