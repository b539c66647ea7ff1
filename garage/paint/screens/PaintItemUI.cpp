#include "garage/paint/screens/PaintItemUI.h"

#include "base/Enum.h"
#include "base/Format.h"
#include "core/util/TimeText.h"
#include "resources/looks/Currency.h"
#include "resources/looks/Ink.h"
#include "resources/looks/Quality.h"
#include "rules/economy/GoodsPrice.h"
#include "rules/garage/PaintRules.h"
#include "state/garage/paint/PaintDataManager.h"
#include "state/garage/paint/PaintUIHelper.h"
#include "state/garage/vehicles/AVehicle.h"
#include "tables/rows_paint.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/tips/CommonTipShowLogic.h"

#include <algorithm>

// Patterns are cropped; flags, decals, mascots and models are shown completely.
static void Frame(const Ref<engine::Picture>& picture, const StdPaint& paint) {
  if (!picture) return;
  using enum EPaintType;
  const auto kind = EPaintType(paint.type);
  picture->fit =
      kind == Flag || kind == Applique || kind == Mascot || paint.ReplaceType == Num(EPaint_Replace_Type::EModel);
  picture->part = picture->fit ? engine::Rect{0, 0, 1, 1} : engine::Rect{0, 0.25f, 1, 0.5f};
}

// How the paint can be bought; null: it isn't sold. Entries without a currency are empty.
static const PROTO_PAINTING::TBuyMode* FirstOffer(const PaintDataManager::Paint* known) {
  if (!known) return nullptr;
  const auto offer = std::ranges::find_if(known->buyMode_list, [](const auto& one) { return one.currency_type != 0; });
  return offer == known->buyMode_list.end() ? nullptr : &*offer;
}

// Shows the price of paints that the player doesn't own, and the remaining time of lent ones.
void PaintItemUI::ShowPrice(const StdPaint& paint) {
  const PaintDataManager::Paint* own = PaintDataManager::Ins().GetOwnPaint(paint.id);
  const PROTO_PAINTING::TBuyMode* offer = own ? nullptr : FirstOffer(PaintDataManager::Ins().GetPaint(paint.id));
  const bool lent = own && own->exp_time;
  UpdateActive("PriceRow", lent || offer);
  const int cheaper = offer ? PercentOff(offer->discount) : 0;
  UpdateActive("DiscountPanel", cheaper > 0);
  UpdateActive("NewSprite", paint.newskin == 1 && cheaper == 0);  // both are in the same corner
  UpdateLabel("DiscountLabel", Format("-{0}%", cheaper));
  if (lent) {
    UpdateSprite("CurrencySprite", "tp_pi_shijian");
    UpdateLabel(Find<engine::Label>("RBLabel"),
                GameUtil::FormatTimeLeft(own->exp_time - GlobalDatas::Datas().CurServerTime()),
                UICommonUtil::Ink("accent"));
  } else if (offer) {
    UpdateSprite("CurrencySprite", UICommonUtil::GetCurrencySpriteName(int(offer->currency_type), false));
    UpdateLabel(Find<engine::Label>("RBLabel"), std::to_string(PaintPrice(*offer).count), UICommonUtil::Ink("text"));
  }
}

void PaintItemUI::ShowPaint(const StdPaint& paint) {
  mTData = &paint;
  RootObj->name = Format("Paint{0}", paint.id);  // scripts and the guide look for this name
  Frame(Find<engine::Picture>("PaintSprite"), paint);
  UpdateTexture("PaintSprite", PaintUIHelper::GetPaintPicture(paint));
  UpdateLabel("PaintName", L(paint.paint_name));
  UpdateSprite("QualitySprite", UICommonUtil::GetQuality2(paint.painting_quality));
}

// Whether the vehicle wears it, for which ones it is made, or where it can be won.
void PaintItemUI::ShowNote(const StdPaint& paint, const AVehicle& vehicle) {
  const bool worn = std::ranges::count(vehicle.PaintIds, std::uint32_t(paint.id)) > 0;
  std::string note = worn ? L("ID_Paint_Used") : PaintUIHelper::GetShortExtraName(paint);
  if (note.empty() && paint.get_resouce > 0 && !PaintDataManager::Ins().GetOwnPaint(paint.id))
    note = L(Format("ID_SourceName_{0}", paint.get_resouce));
  UpdateActive("Used", !note.empty());
  UpdateLabel(Find<engine::Label>("UsedLabel"), std::move(note), UICommonUtil::Ink(worn ? "accent" : "text"));
}

void PaintItemUI::Show(const StdPaint& paint, const AVehicle& vehicle) {
  ShowPaint(paint);
  ShowNote(paint, vehicle);
  const auto* known = PaintDataManager::Ins().GetPaint(paint.id);
  UpdateActive("BrokenSign", known && known->status == PROTO_PAINTING::EPS_Breaked);
  UpdateActive("RedPoint", PaintDataManager::Ins().PaintIsExistRedPoint(std::uint32_t(paint.id)));
  ShowPrice(paint);
  // What can only be won has no price, and would look like the player's own.
  const bool elsewhere = known && !FirstOffer(known) && !PaintDataManager::Ins().GetOwnPaint(paint.id);
  UpdateActive("MaskSprite", elsewhere || !PaintFits(paint, *vehicle.VehicleData()));
}

void PaintItemUI::ShowLook(const StdPaint& paint, bool used) {
  ShowPaint(paint);
  for (const char* object : {"PriceRow", "DiscountPanel", "NewSprite", "BrokenSign", "MaskSprite", "RedPoint"})
    UpdateActive(object, false);
  UpdateActive("Used", used);
}

void PaintItemUI::ShowPrize(const StdPaint& paint, std::uint32_t item) {
  ShowLook(paint, false);
  const std::string vehicle = PaintUIHelper::GetShortExtraName(paint);
  const bool own = PaintDataManager::Ins().CheckIsForeveryHave(paint.id);  // the item gives lent ones for good
  UpdateActive("Used", own || !vehicle.empty());
  UpdateLabel("UsedLabel", own ? L("ID_YetHave") : vehicle);
  CommonTipShowLogic::Init(RootObj, nullptr, item);
}
