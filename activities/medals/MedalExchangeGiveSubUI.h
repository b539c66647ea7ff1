#pragma once

#include "state/activities/medals/MedalExchangeDataManager.h"
#include "widgets/offers/Countdown.h"
#include "widgets/people/FriendUILogic.h"

#include <memory>

// Friends who can take part, with their medals, to give medals to them or accept some.
class MedalExchangeGiveSubUI : public FriendUILogic {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;

protected:
  Roles GetFriendDataList() const override;
  void Give(const Roles& roles) override { AskHowMany(roles[0], true); }
  void Receive(const Roles& roles) override { AskHowMany(roles[0], false); }
  void FillRow(PersonCell& row, const std::string& role) override;
  void ShowRest(const Roles& roles) override;

private:
  static void AskHowMany(const std::string& role, bool gives);
  void OnPerson(const std::string&) { Follow(); }
  std::shared_ptr<Countdown> mLeft;  // until gifts end
};
