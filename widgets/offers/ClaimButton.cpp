/*
 * Draws a button in one of three states and turns a tap into either the owner's callback or a
 * toast. `Show` stores the state that `Click` reads later, so what a tap does matches what the
 * player sees.
 */
#include "widgets/offers/ClaimButton.h"

#include "resources/looks/Ink.h"
#include "rules/lobby/Errors.h"
#include "state/lobby/unlock/Refusals.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"

void ClaimButton::LoadUI() {
  AddWidgetClickCallback(RootObj, {*this, [this](const Ref<engine::Node>&) { Click(); }});
  wait.Holds(RootObj);
}

void ClaimButton::Show(Claim state, std::string text) {
  mState = state;
  const bool due = state == Claim::Now;
  const auto button = RootObj->Get<engine::Button>();
  UpdateNormalSprite(button, due ? "button.main" : "button.quiet");
  // A button that isn't due yet stays enabled, so that a tap can still tell what has to be done
  // first.
  UpdateEnabled(button, state != Claim::Taken);
  if (text.empty()) text = L(due ? "ID_Receive" : state == Claim::Taken ? "ID_AlreadyReceive" : "ID_OP_UnFinished");
  UpdateLabel("Caption", std::move(text), UICommonUtil::Ink(due ? "onmain" : "dim"));
  UpdateActive("RedPoint", due);
}

void ClaimButton::Click() {
  if (mState == Claim::Now) return OnClaim();
  if (mState == Claim::NotYet) UIHelper::ShowToast({first.empty() ? UICommon::TextOfRefusal(eSign_NotNow) : first});
}
