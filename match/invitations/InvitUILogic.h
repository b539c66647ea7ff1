#pragma once

#include "match/invitations/InvitExpendUILogic.h"
#include "social/people/OtherRoles.h"
#include "ui/Screen.h"

#include <string>

// An invitation into a team, over whatever screen of the lobby is open. It is seen for 12 seconds, and nothing replaces
// it under the player's finger: what comes meanwhile waits behind it. Then a small flag stays until the last one ends,
// and brings them back. It waits while the player is in the guide, or on the way into a battle.
class InvitUILogic : public Screen {
public:
  bool IsHidePreUI() const override { return false; }
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void HideUI() override;
  void ReloadDatas() override;

protected:
  void OnUpdate(float) override;

private:
  void OnFlag();
  void ShowList();
  void Unfold(bool open);
  void UpdateUserInfo(const OtherRoleInfo& who);

  Ref<InvitExpendUILogic> mInvitExpendUI;
  std::string mShown;  // who invites
  double mNewest = 0;  // TsTeamInvitation::End of the last one that was unfolded
  double mFoldAt = 0;  // Clock::Now()
  bool mOpen = false, mWaits = false;
};
