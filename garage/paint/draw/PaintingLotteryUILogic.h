#pragma once

#include "net/wait/AnswerWait.h"
#include "state/economy/shop/ShopLotteries.h"
#include "state/garage/paint/draw/PaintingLotteryManager.h"
#include "ui/Screen.h"
#include "ui/lists/CellList.h"

#include <memory>
#include <optional>

class PaintItemUI;
class TurntableAnimation;
struct ObtainItemData;
struct StdPaint;
struct TurntablTargetParameter;

// The shop's draws of paint: a wheel whose pointer stops at each drawn prize.
class PaintingLotteryUILogic : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void HideUI() override;
  void ReloadDatas() override;  // updates the offers

private:
  class SectorIcon;
  class PaintingJackpotItem;
  class PaintLotteryBtn;
  struct Prize {
    std::size_t sector = 0;
    const StdItem* item = nullptr;
    std::uint32_t count = 0;
  };

  void BuildWheel();
  void FitWheel();                  // scales the wheel, so that narrow screens have room for prizes and prices
  void ChooseFirst();               // of the sectors with several paints
  void Select(std::size_t sector);  // shows the sector's possible paints
  void ShowPaints();
  void Light(std::optional<std::size_t> sector);
  std::optional<std::size_t> SectorOf(std::uint32_t group) const;

  void OnClickDraw(std::uint32_t offer);
  void OnReceiveShopLotteryResult(const PROTO_SHOP::TSM_LOTTERY_RESULT& result, bool& shown);
  void OnClickSkip();

  void OnStart();
  void OnRotate(float angle);
  void OnShoot(const TurntablTargetParameter& target);
  void OnStop();
  void ResetWheel();
  void HidePrize();  // the name and glow of the last one
  void ShowRewards();

  std::vector<std::shared_ptr<PaintingJackpotItem>> mSectors;
  std::size_t mSelected = 0;
  std::optional<std::size_t> mLit;
  Ref<TurntableAnimation> mPointer;
  CellList<PaintLotteryBtn> mOffers;
  CellList<PaintItemUI> mPaints;
  AnswerWait mDrawing;
  std::vector<Prize> mPrizes;                // prizes of the last draw, in the order in which the pointer stops at them
  std::shared_ptr<ObtainItemData> mRewards;  // null once they have been shown
};
