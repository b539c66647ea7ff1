/*
 * Lets the player give one paint the look of another and tries it on the vehicle in the hall
 * first. ShowUI settles mPaint, the paint to change, and mLook, the look it has now. Choose
 * replaces mLook and calls ReloadDatas, which redraws the list, button and price and dresses the
 * vehicle. Nothing is requested until OnClickInstallButton has asked the player; paint updates
 * come back through ReloadDatas. HideUI ends the trial on the vehicle.
 */
#include "garage/paint/screens/PaintRemouldUILogic.h"

#include "base/Enum.h"
#include "base/Format.h"
#include "lobby/showroom/DepotVehicleDatas.h"
#include "net/session/NetSubsystem.h"
#include "protocol/PROTO_ITEMPACK.h"
#include "resources/looks/Ink.h"
#include "rules/garage/PaintRules.h"
#include "state/garage/items/ItemManager.h"
#include "state/garage/paint/PaintDataManager.h"
#include "state/garage/paint/PaintUIHelper.h"
#include "state/garage/vehicles/AVehicle.h"
#include "state/garage/vehicles/SelectedVehicle.h"
#include "state/garage/vehicles/VehicleDatas.h"
#include "tables/rows_paint.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/lists/InSight.h"
#include "widgets/UIHelper.h"
#include "widgets/currency/TitleUILogic.h"
#include "widgets/offers/Paying.h"
#include "widgets/toast/Unseen.h"

#include <algorithm>
#include <utility>

using namespace PROTO_PAINTING;

void PaintRemouldUILogic::LoadResource() {
  OnCloseUI = {*this, [this](const Ref<engine::Node>&) { NamedUI::Close(this); }};
  mTitle = AddSubUI<TitleUILogic>("TweenUp");
  need("LookGrid", mPaintItems);
  mPaintItems.OnNew([this](PaintItemUI& cell) { cell.OnSelect = {this, &PaintRemouldUILogic::Choose}; });
  need("InstallButton").click(this, &PaintRemouldUILogic::OnClickInstallButton);
}

void PaintRemouldUILogic::ShowUI(const Param& param) {
  DepotVehicleDatas& hall = DepotVehicleDatas::Ins();
  // On a return mPaint and mLook are kept, so the player's choice survives; only the vehicle is
  // put back, as the hall may hold another by now. A mVehicle of 0 means that there was none.
  if (IsCovered()) {  // the player may have bought gold for the chosen look, or was in a team's room
    if (mVehicle) hall.CreateDepotVehicle(VehicleDatas::Ins().Of(mVehicle));
  } else {
    const auto painted = hall.GetCurDepotVehicle();
    mVehicle = painted ? std::uint32_t(painted->Vehicle->Id()) : 0;
    if (const auto id = param.Int()) mPaint = GetMetaData<StdPaint>(*id);
    mLook = mPaint ? GetMetaData<StdPaint>(PaintDataManager::Ins().GetShowPaintID(std::uint32_t(mPaint->id))) : nullptr;
  }
  mOpened = false;
  Screen::ShowUI(param);
  mTitle->ShowUI("ID_PaintCloneTitle");
  Listen(PaintEvents::Ins().OnReceivePaintUpdate, &PaintRemouldUILogic::ReloadDatas);
}

void PaintRemouldUILogic::HideUI() {
  // Undoes TryOn from ReloadDatas; the null paint then gives up the view of a decal's or mascot's
  // place.
  DepotVehicleDatas::Ins().WearOwn();
  if (const auto shown = DepotVehicleDatas::Ins().GetCurDepotVehicle()) shown->ShowPlaceOf(nullptr, EPaintType::Paint);
  Screen::HideUI();
}

// The paint itself, then the ones that the player owns permanently, then those that they have broken down. Otherwise in
// the order of the paint screen.
std::vector<const StdPaint*> PaintRemouldUILogic::Looks(const AVehicle& vehicle) const {
  const PaintDataManager& store = PaintDataManager::Ins();
  const auto all = PaintUIHelper::ListPaints(vehicle, EPaintType(mPaint->type));
  std::vector<const StdPaint*> looks{mPaint};
  // Two passes over the same list put the broken paints behind the owned ones and keep the
  // screen's order within each group. Paints that the store doesn't know are skipped in both.
  for (const bool broken : {false, true})
    for (const StdPaint* one : all) {
      const auto* known = store.GetPaint(one->id);
      if (known && CanLookLike(*mPaint, *one) &&
          (broken ? known->status == EPS_Breaked : store.CheckIsForeveryHave(one->id)))
        looks.push_back(one);
    }
  return looks;
}

void PaintRemouldUILogic::ReloadDatas() {
  const auto hall = DepotVehicleDatas::Ins().GetCurDepotVehicle();
  if (!mPaint || !hall) return;
  const auto shown = std::int32_t(PaintDataManager::Ins().GetShowPaintID(std::uint32_t(mPaint->id)));
  auto looks = Looks(*hall->Vehicle);
  const bool alone = looks.size() == 1;  // there is nothing to choose from yet
  // The first reload after opening brings mLook into sight; later ones keep the place, so the list
  // doesn't jump at each tap. This must be worked out before `looks` is moved into the list.
  const WrapReload place = std::exchange(mOpened, true) ? kKeepPlace : InSight(mPaintItems.List(), looks, mLook);
  mPaintItems.Show(
      std::move(looks),
      [this, shown](PaintItemUI& cell, const StdPaint* look) {
        cell.ShowLook(*look, look->id == shown);
        cell.OnSelected(look == mLook);
      },
      place);
  // Suppose paint 5 now looks like 9. Choosing 9 hides the button, choosing 5 offers to remove the
  // look for free, and choosing 12 offers to install it at the price.
  const bool chosen = mLook && mLook->id != shown, own = mLook == mPaint;
  const ItemCount price = PaintLookPrice();
  const bool payable = own || ItemManager::CanPay(Items{price});
  for (const char* part : {"InstallPlace", "InstallButton"}) UpdateActive(part, chosen);
  // An unaffordable look only changes the colours. The button still reacts, and
  // CanPayOrShowSources deals with the lack of funds.
  UpdateNormalSprite(Find<engine::Button>("InstallButton"), payable ? "button.main" : "button.quiet");
  UISetters::UpdateLabel(Find<engine::Label>("InstallLabel"), L(own ? "ID_PaintUnInstall" : "ID_PaintSure"),
                         UICommonUtil::Ink(payable ? "onmain" : "text"));
  UpdateActive("LookPrice", !own);
  UISetters::UpdateLabel(Find<engine::Label>("LookPriceLabel"), std::to_string(price.count),
                         UICommonUtil::Ink(payable ? "onmain" : "bad"));
  UpdateLabel("LookTip", Format(L(alone ? "ID_PaintCloneNone" : "ID_PaintCloneTip1"), L(mPaint->paint_name)));

  // Shows the look on the vehicle, instead of its current paint of this type, and without a theme that would cover it.
  const bool coat = mPaint->type == Num(EPaintType::Paint);
  std::vector<std::uint32_t> worn;
  for (const std::uint32_t id : hall->Vehicle->PaintIds)
    if (const auto* paint = GetMetaData<StdPaint>(id);
        paint && paint->type != mPaint->type && !(coat && paint->type == Num(EPaintType::Theme)))
      worn.push_back(id);
  worn = PaintDataManager::Ins().Shown(std::move(worn));
  // Added after Shown, because the chosen paint may itself have been given another look, and the
  // player should see the one they tapped.
  if (mLook) worn.push_back(std::uint32_t(mLook->id));
  DepotVehicleDatas::Ins().TryOn(worn);
  // Decals and mascots can't be seen from afar.
  if (const auto shown = DepotVehicleDatas::Ins().GetCurDepotVehicle())
    shown->ShowPlaceOf(mLook, EPaintType(mPaint->type));
}

void PaintRemouldUILogic::Choose(const StdPaint* look) {
  mLook = look;
  ReloadDatas();
}

void PaintRemouldUILogic::OnClickInstallButton() {
  if (!mPaint || !mLook) return;
  const bool own = mLook == mPaint;
  // Checked before the question is asked, so the dialog doesn't appear for a look that can't be
  // paid. Returning to the paint's own look skips this, as it costs nothing.
  if (!own && !CanPayOrShowSources({PaintLookPrice()})) return;
  TCM_CHANGE_SHOW_PAINTINGS request{.op = own ? EOP_UNINSTALL : EOP_INSTALL};
  const auto vehicle = SelectedVehicle::Ins().Get();
  const bool worn = vehicle && std::ranges::count(vehicle->PaintIds, std::uint32_t(mPaint->id));
  const auto id = std::uint32_t(mPaint->id);  // the request names the look that is put on or taken off
  const auto* now = GetMetaData<StdPaint>(PaintDataManager::Ins().GetShowPaintID(id));
  // To make paint 5 look like 12, painting_id is 5 and show_painting_id is 12. To remove that
  // look, show_painting_id is again 12, not 5. The vehicle is 0 unless the selected one wears the
  // paint; `worn` also guarantees that the pointer isn't null.
  request.painting.Make() = {
      .vehicle_id = worn ? std::uint32_t(vehicle->Id()) : 0,
      .painting_id = {id},
      .show_painting_id = {own ? PaintDataManager::Ins().GetShowPaintID(id) : std::uint32_t(mLook->id)}};
  const std::string question =
      own ? Format(L("ID_PaintUnInstallDialog"), L(mPaint->paint_name), L((now ? now : mPaint)->paint_name))
          : Format(L("ID_PaintInstallDialog"), L(mPaint->paint_name), L(mLook->paint_name), PaintLookPrice().count);
  // The request is copied into the callback, so what is sent matches the question even if mLook
  // changes meanwhile.
  AskToPay(mRoot, {.question = question,
                   .ok = L("ID_OK"),
                   .price = own ? Items() : Items{PaintLookPrice()},
                   .done = Unseen::Done(L("ID_PaintSure")),
                   .send = [request] { NetSubsystem::Send(request); }});
}
