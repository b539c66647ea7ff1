#pragma once

#include "net/wait/AnswerWait.h"
#include "ui/Screen.h"
#include "widgets/attributes/AttributeItem.h"
#include "widgets/growth/CostView.h"

// Ten results at once, of which the player keeps one. The current attributes stay until then. Its layout is an
// `AttributeResults`; a feature derives its screen, passes the server's results, and defines the requests:
//
//   class AdPartRefineSelectUILogic : public AttributeResults {
//     std::vector<AttributeData> Current() const override { … }
//     void Roll() override { mRolling.Send(TCM_ADVENCEPART_REFINE_LIST{…}); }
//     void Keep(std::uint32_t index) override {
//       mKeeping.Send(TCM_ADVENCEPART_REFINE_CHOOSE{…});
//     }
//     …
//   };
class AttributeResults : public Screen {
public:
  struct Result {
    std::uint32_t index = 0;  // index of the result on the server
    std::vector<AttributeData> attributes;
  };

  void LoadResource() override;
  void ReloadDatas() override;
  bool IsHidePreUI() const override { return false; }

  // For the button that rolls once, on the item's own screen. Before the answers it would void the ten results that are
  // on their way, or roll away the one that the player has just kept.
  void Holds(const Ref<engine::Node>& button) {
    mRolling.Holds(button);
    mKeeping.Holds(button);
  }

protected:
  virtual std::string Owner() const = 0;  // ID of the item with the attributes. Results of other items are dropped
  virtual std::vector<AttributeData> Current() const = 0;
  virtual std::optional<Items> Price() const = 0;  // for ten rolls; missing materials are replaced with gold
  virtual std::string Replaces() const = 0;  // name of another item whose unused results a new roll replaces, or empty
  virtual void Roll() = 0;
  virtual void Keep(std::uint32_t index) = 0;
  virtual void SwitchLock(int /*place*/) {}  // of an attribute that would stay as it is

  // The server's last results for this owner, and the attributes before the roll: once the attributes have changed, the
  // results are void. Call it in ShowUI as well, since the results may have arrived before.
  void ShowResults(std::vector<Result> results, std::vector<AttributeData> from);
  void Forget();
  AnswerWait mRolling;  // for Roll: a second tap before a slow answer would pay for ten others
  AnswerWait mKeeping;  // for Keep

private:
  class ResultItem;
  void Choose(int result);  // -1: no result
  void OnRoll();
  void OnKeep();

  std::vector<Result> mResults;
  std::string mOf;
  std::vector<AttributeData> mFrom;
  int mChosen = -1;
  AttributeList mCurrent;
  CellList<ResultItem> mAttributeProfileList;
  std::shared_ptr<CostView> mCost;
};
