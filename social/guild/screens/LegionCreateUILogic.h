#pragma once

#include "social/guild/screens/GuildScreen.h"
#include "ui/lists/CellList.h"
#include "widgets/currency/PlayerCurrencyUI.h"

#include <deque>
#include <memory>
#include <set>
#include <string>
#include <vector>

class LegionApplyItem;

// For players without a guild: the list of guilds, a search by number, and the button to found one. It opens the
// guild's screen once they are in one.
class LegionCreateUILogic final : public GuildScreen {
public:
  bool EnableGameCamera() const override { return false; }
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void HideUI() override;
  void ReloadDatas() override;
  void EverySecond() override;
  void AwaitFound();  // the answer to the last request is a search result, which is shown until the player cancels it

private:
  void AskForAll();
  void OnReceiveLegionId();
  void OnMail();
  void OnReceiveLegionList(const PROTO_ARMY_FRAME::TSM_ARMY_LIST& list);
  void OnReceiveLegionError(std::uint32_t error);
  void OnPerson(const std::string&) { mList.Refresh(); }
  void OnClickFindBut();
  void OnClickCancelBut();
  void OnClickOneKeyApplyLegion();
  void OnClickCreateLegion();
  void OnClickApply(const std::string& guild);

  std::vector<PROTO_ARMY_FRAME::TArmyInfo> mAll, mFound;
  enum Wanted { kAll, kFound };
  Wanted mComing = kAll;           // the last one
  std::deque<Wanted> mToCome;      // lists that are still to arrive; answers come in the order of the requests
  bool mCame = false;              // the list of all guilds
  bool bSearchState = false;       // shows what was found
  std::set<std::string> mApplied;  // guilds that have their application
  std::deque<std::string> mAsked;  // applications that the server hasn't answered
  CellList<LegionApplyItem> mList;
  std::unique_ptr<PlayerCurrencyUI> mPlayerCurrency;
};
