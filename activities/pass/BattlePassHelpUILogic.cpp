/*
 * Turns the help pages of a pass in a ring: PageTurner reports a page to SetShow, which sets its
 * text and picture.
 */
#include "activities/pass/BattlePassHelpUILogic.h"

#include "base/Format.h"
#include "resources/GamePathHelper.h"
#include "ui/language/StringMessageLoc.h"

void BattlePassHelpUILogic::LoadResource() {
  ClosesWith("CloseButton");
  need("Window", mPages);
  mPages->isRing = true;
  mPages->OnPage = {this, &BattlePassHelpUILogic::SetShow};
}

void BattlePassHelpUILogic::ShowUI(const Param& param) {
  Screen::ShowUI(param);
  if (!IsCovered()) mPages->Show(Look().helpPages, 0);
}

void BattlePassHelpUILogic::SetShow(int page) {
  // Pages count from 0 but pictures from 1, so page 0 takes order_help_1.
  UpdateLabel("HelpLabel", L(Format(Look().help, page + 1)));
  UpdateTexture("HelpTexture", GamePathHelper::GetVehicleTexturePath(Format("order_help_{0}", page + 1)));
}
