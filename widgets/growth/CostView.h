#pragma once

#include "net/wait/AnswerWait.h"
#include "rules/economy/Prices.h"
#include "ui/Screen.h"
#include "ui/lists/CellList.h"
#include "widgets/items/PublicItemUI.h"

#include <optional>
#include <string>
#include <utility>

// What something costs, with what the player has of it, and the button that pays: a `Cost` in the layout. It follows
// their bag and their money by itself.
//
//   need("NeedItemUpgrade", mCost);
//   mCost->OnPay = {this, &MineUILogic::Raise};  // they have tapped the button, and can pay
//   mCost->Show(PriceOf(PartRankUpCost(part, rank)), L("ID_RankUp"));
//   void MineUILogic::Raise() { mCost->Send(TCM_BASEPART_RANKUP{…}); }
class CostView : public Cell<> {
public:
  using Cell<>::Cell;
  void LoadUI() override;

  // Null: it isn't for sale. `blocked` is the reason why it can't be bought yet.
  void Show(std::optional<Items> price, std::string caption, std::string blocked = {});

  void SetQuiet() { mQuiet = true; }                  // it is an alternative to another one that is golden
  void SetDraw() { mDraw = true; }                    // its red dot only invites to free ones
  void SetShop(std::uint32_t shop) { mShop = shop; }  // StdShopCommon: sells what the player lacks

  // For an AnswerWait or a ReadingTime of its screen.
  Ref<engine::Node> PayButton() const { return Ref<engine::Node>(&mButton->Node()); }
  bool CanPay() const;
  bool Pay() const;  // whether they can pay; if not, shows what is missing and where to get it

  VoidFunctionCallback OnPay;  // again only after the next Show, the answer to Send, or 2 s
  // What OnPay asks for. Until its answer or refusal another tap does nothing, however slow the line is: it would pay
  // for the next step, too.
  template <class Request> void Send(Request request) { mAnswer.Send(std::move(request)); }
  void Around(const std::function<void()>& send) { mAnswer.Around(send); }  // where another function sends it

private:
  void Refresh();
  void Click();

  std::optional<Items> mPrice;
  std::string mBlocked;
  bool mQuiet = false, mDraw = false;
  std::uint32_t mShop = 0;
  double mAsked = 0;  // when OnPay was called; 0: the next tap counts
  CellList<PublicItemUI> mItems;
  Ref<engine::Button> mButton;
  Ref<engine::Label> mCaption, mMoney, mWhy;
  Ref<engine::Sprite> mMoneySign;
  Ref<engine::Node> mRed, mItemGrid;
  AnswerWait mAnswer;
};
