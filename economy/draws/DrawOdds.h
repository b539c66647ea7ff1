#pragma once

#include "base/Callback.h"
#include "core/state/RunDatas.h"
#include "protocol/PROTO_SHOP.h"
#include "ui/LooseCell.h"

#include <string>

struct StdItem;

// "Odds": lists the results of a draw and their chances, as the server computes them. Any button can do it, such as the
// "ProbabilityPromptBtn" of a page:
//
//   std::shared_ptr<OddsButton> mOdds;                  need("ProbabilityPromptBtn", mOdds);
//   mOdds->Show("treasure");                            // name in data/server/draws.tsv, or ID of a shop's offer
//   mOdds->Show("31", L("ID_Help_Explain40"));          // with the rules above the list
//   mOdds->Show("");                                    // hidden
//   mOdds->ShowBox(GetMetaData<StdItem>(3101));         // what a random box can contain, and the item's own text about
//                                                       // its odds; hidden if it has neither
class OddsButton : public LooseCell<> {
public:
  using LooseCell<>::LooseCell;
  void LoadUI() override;
  void Show(std::string draw, std::string rules = {});
  void ShowBox(const StdItem* box);

private:
  std::string mDraw, mRules;
};

// Parameter of the screen that lists the odds.
struct DrawOddsParam {
  std::string draw, rules;
};

struct DrawOddsEvents : RunDatas<DrawOddsEvents> {
  Callback<void(const PROTO_SHOP::TSM_DRAW_ODDS&)> OnOdds;
};
