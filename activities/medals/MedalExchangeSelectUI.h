#pragma once

#include "net/wait/AnswerWait.h"
#include "state/activities/medals/MedalExchangeDataManager.h"
#include "ui/Screen.h"
#include "ui/lists/CellList.h"

#include <string>

struct SelectSubUIParam {
  std::string RoleId{};
  bool gives = false;  // otherwise the player accepts medals from the friend
};

// How many medals of each kind a friend gets, or the player accepts from them.
class MedalExchangeSelectUI : public Dialog<SelectSubUIParam> {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void ReloadDatas() override;

protected:
  void OnNewData() override { mChosen = {}; }

private:
  class MedalExchangeSelectItem;
  MedalExchangeDataManager::Medals MedalNumber() const;  // maximum number of each kind
  std::uint32_t SurplusCount() const;                    // how many more are possible today, all kinds together
  void OnCount(std::uint32_t kind, std::uint32_t count);
  void Bound();
  void OnClickSendButton();

  CellList<MedalExchangeSelectItem> mItems;
  MedalExchangeDataManager::Medals mChosen{};
  AnswerWait mAnswer;  // to the last gift, before which its medals still seem to be there
};
