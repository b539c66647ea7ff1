#pragma once

#include "state/economy/shop/ShopLotteries.h"
#include "widgets/offers/Countdown.h"
#include "widgets/offers/PriceButton.h"

#include <cstdint>
#include <string>

// The current price of a draw.
struct DrawTerms {
  std::string caption{};  // "10 draws"
  Items price{};          // empty: the draw is free
  std::int64_t before = 0;
  std::int64_t nextFree = 0;  // Unix time
  std::string note{};         // "87 left today"
  std::string discounted{};   // "Cheaper draws for VIPs today: 3"
  std::string blocked{};      // the reason why the draw isn't available
};

// The button of a draw. It uses free draws first, then tickets, then money. A `DrawOffer` in the layout.
//
//   std::shared_ptr<DrawOffer> mOne;                      need("OneDraw", mOne);
//   mOne->ShowOffer(2001, 1);                             // an offer of a shop: the button sends the request itself
//
//   mOne->OnDraw = {this, &MineUILogic::Draw};            // an event's draw: the player has confirmed, and can pay
//   mOne->Show({.caption = L("ID_DrawOne"), .price = {{2001, 20}}});
//   mOne->Send(TCM_MINE{.count = 1});
class DrawOffer : public LooseCell<> {
public:
  using LooseCell<>::LooseCell;
  void LoadUI() override;

  void Show(DrawTerms terms);
  // Returns false and hides the button while the shop doesn't have the offer. The default caption is the number of
  // draws.
  bool ShowOffer(std::uint32_t shop, std::uint32_t id, std::string caption = {});
  static std::string TextOfGuarantee(const ShopLotteries::Offer& offer);  // "Within 42 draws: Oriole"
  static std::string Guaranteed(int draws, const std::string& prize);
  void DrawInShop();  // requests the shown offer; for callers that have asked the player first
  void SetQuiet() { mButton->SetQuiet(); }

  VoidFunctionCallback OnDraw;
  std::uint32_t Offer() const { return mOffer; }  // the row of StdShopLotteryDrop

  template <class Request> bool Send(Request request) { return mButton->Send(std::move(request)); }
  bool Waits() const { return mButton->wait.Waits(); }

private:
  void Pay();
  void OnFree();
  std::shared_ptr<PriceButton> mButton;
  std::shared_ptr<Countdown> mNextFree;
  std::uint32_t mShop = 0, mOffer = 0;
  std::string mCaption;
};
