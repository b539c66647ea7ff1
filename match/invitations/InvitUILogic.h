#pragma once

#include "social/people/OtherRoles.h"
#include "ui/Screen.h"

#include <string>

// An invitation into a team, over whatever screen of the lobby is open. It is seen for 12 seconds; then a small flag stays
// until it ends, and brings it back. After an answer the next one comes.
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
  void OnAgree();
  void OnRefuse();
  void Unfold(bool open);
  void UpdateUserInfo(const OtherRoleInfo& who);

  std::string mShown;    // who invites
  double mFoldAt = 0;    // Clock::Now()
  bool mOpen = false;
};
