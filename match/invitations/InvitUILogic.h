#pragma once

#include "match/invitations/InvitExpendUILogic.h"
#include "state/social/people/OtherRoles.h"
#include "ui/Screen.h"

#include <string>

// An invitation into a team. Over the hall it is visible for 12 seconds, and nothing replaces it under the player's
// finger: further ones wait behind it. Then, and as soon as another screen covers the hall, a small flag stays until
// the last one expires, and shows them. It waits while the guide is active, while the player is entering a battle, and
// where it would cover buttons (ui/screens.tsv).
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
  void Fold();
  void PlaceFlag(bool inHall);
  void UpdateUserInfo(const OtherRoleInfo& who);

  Ref<InvitExpendUILogic> mInvitExpendUI;
  std::string mShown;  // the player who invites
  std::size_t mListed = 0;
  double mNewest = 0;  // TsTeamInvitation::End of the last one that was unfolded
  double mFoldAt = 0;  // Clock::Now()
  bool mOpen = false, mWaits = false;
  bool mInHall = false;  // the player was there in the last frame
};
