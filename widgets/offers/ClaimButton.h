#pragma once

#include "net/wait/AnswerWait.h"
#include "ui/LooseCell.h"

#include <string>

enum class Claim { NotYet, Now, Taken };

// The button that takes something earned: a `ClaimButton` in the layout.
//
//   std::shared_ptr<ClaimButton> mClaim;               need("GetButton", mClaim);
//   mClaim->OnClaim = {this, &MineUILogic::Take};
//
//   mClaim->Show(Claim::Now);
//   mClaim->Show(Claim::NotYet, L("ID_Tomorrow"));      // otherwise "Not yet", "Claim" or "Claimed"
//
//   void MineUILogic::Take() { mClaim->Send(TCM_MINE{.id = 3}); }  // the answer's records; see AnswerWait
class ClaimButton : public LooseCell<> {
public:
  using LooseCell<>::LooseCell;
  void LoadUI() override;

  void Show(Claim state, std::string text = {});
  Claim State() const { return mState; }

  VoidFunctionCallback OnClaim;  // only while there is something to take
  std::string first{};           // what the player has to do first, for taps while it is "Not yet"

  template <class Request> bool Send(Request request) { return wait.Send(std::move(request)); }
  template <class Type, class Command> bool Send(Type type, Command command) { return wait.Send(type, command); }
  AnswerWait wait;  // holds the button

private:
  void Click();
  Claim mState = Claim::NotYet;
};
