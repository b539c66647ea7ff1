/*
 * Picks recommended paints that are new or discounted and shows them in two lists. Two preferences
 * carry its state: a string of marks for the paints already seen, and a flag that silences the
 * announcement for today. The static checks read both to decide whether there is something to
 * announce. ReloadDatas adds the marks as it fills the lists, so displaying a paint is enough to
 * make it old news; the OK button stores the flag and then closes.
 */
#include "garage/paint/screens/PaintNewGoodsUI.h"

#include "base/Format.h"
#include "core/setting/GamePrefs.h"
#include "core/setting/TodayKey.h"
#include "engine/ui/controls/toggle.h"
#include "state/garage/paint/PaintDataManager.h"
#include "state/garage/vehicles/SelectedVehicle.h"
#include "tables/rows_paint.h"
#include "tables/store.h"

#include <algorithm>

namespace {

constexpr std::string_view kSilenced = "NewPaintsSilenced";

// The paints that the player has seen here: " 17 23% ", with % for a discount.
std::string SeenKey() { return Format("{0}NewPaintsSeen", GlobalDatas::Datas().Uid); }
// The spaces on both sides keep paint 7 from being found inside " 17 ". A paint seen as new leaves
// " 23 ", which doesn't match " 23% ", so it is announced again once it is merely discounted.
std::string MarkOf(const StdPaint& paint) { return Format(paint.newskin == 1 ? " {0} " : " {0}% ", paint.id); }

// The first real discount counts. The columns end at the first empty one; 10000 is the full price.
bool IsCheaper(const StdPaint& paint) {
  // For example, 10000, 8000, 0 is cheaper because of the second column, while 0, 8000, 0 is not,
  // since the search ends at the first.
  for (const int discount : {paint.discount1, paint.discount2, paint.discount3}) {
    if (discount == 0) return false;
    if (discount < 10000) return true;
  }
  return false;
}

}  // namespace

bool PaintNewGoodsUI::IsToDayShow() { return GamePrefs::GetIntValue(TodayKey(kSilenced)) != 1; }

bool PaintNewGoodsUI::IsHavenewGoods() {
  std::vector<const StdPaint*> newGoods, discountGoods;
  GetGoods(newGoods, discountGoods);
  const auto isNews = [seen = GamePrefs::GetStringValue(SeenKey())](const StdPaint* paint) {
    return seen.find(MarkOf(*paint)) == seen.npos && !PaintDataManager::Ins().CheckIsForeveryHave(paint->id);
  };
  return std::ranges::any_of(newGoods, isNews) || std::ranges::any_of(discountGoods, isNews);
}

// Appends to both lists, so callers pass empty ones. A paint that is both new and discounted goes
// into the new ones.
void PaintNewGoodsUI::GetGoods(std::vector<const StdPaint*>& newGoods, std::vector<const StdPaint*>& discountGoods) {
  constexpr std::size_t kMost = 4;
  std::vector<const StdPaint*> recommended;
  for (const StdPaint& paint : GetMetaDataMap<StdPaint>())
    if (paint.audit_id < 1 && paint.recommend == 1 && paint.painting_display >= 1) recommended.push_back(&paint);
  std::ranges::sort(recommended, {}, &StdPaint::id);  // else those that the player wears would come first
  for (const StdPaint* paint : recommended) {
    if (newGoods.size() >= kMost) return;
    if (paint->newskin == 1)
      newGoods.push_back(paint);
    else if (IsCheaper(*paint))
      discountGoods.push_back(paint);
  }
}

void PaintNewGoodsUI::LoadResource() {
  need("NewGoodsGrid", mNewGoods);
  need("DiscountGrid", mDiscountGoods);
  need("OKButton").click(this, &PaintNewGoodsUI::OnClickOKButton);
  ClosesWith("CloseButton");
}

void PaintNewGoodsUI::ShowUI(const Param& param) {
  Screen::ShowUI(param);
  if (const auto toggle = Find<engine::UIToggle>("DisableToggle")) toggle->SetValue(!IsToDayShow());
}

void PaintNewGoodsUI::ReloadDatas() {
  // Leaves before the marks are written, so paints that couldn't be shown don't count as seen.
  const auto vehicle = SelectedVehicle::Ins().Get();
  if (!vehicle) return;
  std::vector<const StdPaint*> newGoods, discountGoods;
  GetGoods(newGoods, discountGoods);
  UpdateActive("NewGoods", !newGoods.empty());
  UpdateActive("Discounts", !discountGoods.empty());
  std::string seen = GamePrefs::GetStringValue(SeenKey());
  for (const auto* list : {&newGoods, &discountGoods})
    for (const StdPaint* paint : *list)
      if (const std::string mark = MarkOf(*paint); seen.find(mark) == seen.npos) seen += mark;
  GamePrefs::SetStringValue(SeenKey(), seen);
  const auto show = [&vehicle](PaintItemUI& cell, const StdPaint* paint) { cell.Show(*paint, *vehicle); };
  mNewGoods.Show(std::move(newGoods), show);
  mDiscountGoods.Show(std::move(discountGoods), show);
}

void PaintNewGoodsUI::OnClickOKButton() {
  const auto toggle = Find<engine::UIToggle>("DisableToggle");
  // Stores 1 or 0, and 0 if there is no toggle; IsToDayShow takes 1 alone as silenced.
  GamePrefs::SetIntValue(TodayKey(kSilenced), toggle && toggle->Value());
  OnCloseUI(nullptr);
}
