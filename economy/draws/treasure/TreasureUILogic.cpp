/*
 * Shows a treasure hunt with its board, two draw offers, progress boxes and a preview of the
 * chosen prize. A press on an offer sends the request; OnResult keeps the answer in mResult and
 * starts the board's animation, after which TreasureAniPlayEnd reloads and shows what was
 * obtained. If the screen is hidden earlier, HideUI passes the result on instead. ReloadDatas
 * redraws from Store, but leaves the board of the same hunt alone while an animated draw is under
 * way.
 */
#include "economy/draws/treasure/TreasureUILogic.h"

#include "base/Format.h"
#include "core/setting/GamePrefs.h"
#include "core/setting/PrefsType.h"
#include "core/state/GlobalDatas.h"
#include "core/util/TimeText.h"
#include "economy/draws/treasure/TreasureSubExchangeUI.h"
#include "protocol/PROTO_ITEMPACK.h"
#include "resources/GamePathHelper.h"
#include "resources/looks/Items.h"
#include "rules/garage/PaintRules.h"
#include "scene/camera/DepotCameraFollow.h"
#include "state/garage/items/AboutItem.h"
#include "state/garage/items/ObtainItemData.h"
#include "state/garage/paint/PaintUIHelper.h"
#include "tables/rows_item.h"
#include "tables/rows_paint.h"
#include "tables/store.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"
#include "widgets/items/BuyConfirmParam.h"
#include "widgets/offers/VehicleIn.h"
#include "widgets/toast/CloseEnded.h"

#include <algorithm>

using namespace PROTO_SNATCH_TREASURE;

namespace {

// Each player of this machine chooses for themselves.
std::string SkipKey() { return GlobalDatas::Datas().Uid + std::string(PrefsType_TreasureShowAni); }
bool SkipsAnimation() { return GamePrefs::GetBoolValue(SkipKey()); }

// The row's distribution becomes the number of cells that the prize covers.
std::vector<JackpotPrize> PrizesOnBoard(const TreasureDataNewManager::Hunt& hunt) {
  std::vector<JackpotPrize> prizes;
  for (const auto* row : TreasureDataNewManager::PrizesOf(hunt))
    prizes.push_back({std::uint32_t(row->item), std::uint32_t(row->number), row->distribution});
  return prizes;
}

}  // namespace

void TreasureUILogic::LoadResource() {
  ClosesWith("CloseButton", &TreasureUILogic::OnClickCloseButton);
  need("RoleCurrencyGrid", mPlayerCurrencyUI, this);
  mPlayerCurrencyUI->ShowUsual({PROTO_ITEMPACK::CurrencyType_BlackGold});
  need("ProbabilityPromptBtn", mOdds);
  mTabs.Init(Find<engine::Node>("Tabs"));
  mTabs.OnClickTabCallBack = {this, &TreasureUILogic::OnTab};
  need("ItemGrid", mBoard);
  mBoard.OnEnd = {this, &TreasureUILogic::TreasureAniPlayEnd};
  mBoard.OnSelect = {this, &TreasureUILogic::JackpotItemClick};
  need("OneDraw", mOffers[0]);
  need("TenDraws", mOffers[1]);
  mOffers[1]->SetQuiet();
  for (std::size_t i = 0; i < mOffers.size(); ++i) mOffers[i]->OnDraw = {*this, [this, i] { OnClickTreasure(i); }};
  need("Progress", mBoxes);
  mBoxes.OnClaim = {this, &TreasureUILogic::OnClickProgressBoxn};
  need("Ends", mEnds);
  // The end of the countdown can change the phase of the hunt, on which the offers and texts
  // depend.
  mEnds->OnEnd = {this, &TreasureUILogic::ReloadDatas};
  need("MaskPanel").click({*this, [this](const Ref<engine::Node>&) { mBoard.SkipAni(); }});
  need("ShowItem", mShowItem);
  need("SkipToggle").click(this, &TreasureUILogic::OnClickSkipAniBtn);
  need("ExchangeBtn").click(this, &TreasureUILogic::OnClickExchange);
  need("Vouchers").click({*this, [](const Ref<engine::Node>&) {
                            if (const auto* hunt = Store::Ins().GetTreasureData())
                              UIHelper::ShowBuyConfirm(
                                  {.BuyItemData = ItemData::CreatItemData(Store::MoneyOf(*hunt), 1),
                                   .IsPreview = true});
                          }});
  mExchange = AddSubUI<TreasureSubExchangeUI>("ExchangeParent");
}

void TreasureUILogic::ShowUI(const Param& param) {
  // No hunt counts as shown, so the next ReloadDatas treats its hunt as new and fills the board,
  // title, odds and preview again.
  mShownHunt = 0;
  if (!IsCovered()) mChosen = {};
  Screen::ShowUI(param);
  Listen(TreasureEvents::Ins().changed, &TreasureUILogic::OnChange);
  Listen(TreasureEvents::Ins().OnResult, &TreasureUILogic::OnResult);
}

// If a battle or another screen interrupts the animation, the main screen shows the prizes later.
void TreasureUILogic::HideUI() {
  // RestAniData and not SkipAni, which would run TreasureAniPlayEnd and open the prize window
  // while the screen is closing. The exchange below empties mResult, so the prizes are passed on
  // once.
  mBoard.RestAniData();
  mPreview.ClearPreview();
  if (const auto result = std::exchange(mResult, std::nullopt)) ObtainedEarlier::Ins().Add(Store::Obtained(*result));
  if (!IsCovered()) PopAllUI();  // otherwise they return to the vouchers' shop
  Screen::HideUI();
}

void TreasureUILogic::OnChange() {
  if (!IsOutdated()) return ReloadDatas();
  CloseEnded(this);  // unclaimed boxes come by mail
}

void TreasureUILogic::OnTab(std::shared_ptr<CommonTabData> tab) {
  // Choosing the same tab again causes no reload.
  if (std::exchange(Store::Ins().chosen, tab->CustomID) != tab->CustomID) ReloadDatas();
}

void TreasureUILogic::ReloadDatas() {
  const auto* hunt = Store::Ins().GetTreasureData();
  if (!hunt) return;
  std::vector<CommonTabUILogic::Name> names;
  for (const auto* one : Store::Ins().Shown()) {
    const auto* row = GetMetaData<StdSnatchTreasureActivity>(one->activityID);
    const bool pictured = row && !row->BgPicture.empty();
    names.push_back({row ? row->SnatchTreasureName : "", one->activityID,
                     pictured ? Format("GUI/Textures/MedalLottery/{0}", row->BgPicture) : "", Store::HasReward(*one)});
  }
  mTabs.LoadSeveral(names, hunt->activityID);
  constexpr float kBelowTabs = 0.84f;  // the room that they leave
  UpdateLocalScale(Find<engine::Node>("ItemGrid"), names.size() > 1 ? kBelowTabs : 1);
  UpdateActive("MaskPanel", mBoard.IsPlaying());
  UpdateActive("SkipMark", SkipsAnimation());
  UpdateLabel("VoucherLabel", std::to_string(hunt->money));
  if (const auto* voucher = GetMetaData<StdItem>(Store::MoneyOf(*hunt)))
    UpdateTexture("VoucherSign", GamePathHelper::GetIconPath(voucher->item_icon));
  const bool open = Store::IsOpen(*hunt);
  // There are three phases. Before begin_time the offers are blocked with the start date, while
  // the hunt is open the text in closed stays empty, and afterwards they are blocked with a text
  // about the end.
  const bool announced = GlobalDatas::Datas().CurServerTime() < hunt->begin_time;
  mEnds->Until(Store::ShowEndTime(), announced ? "ID_heartbeat_open" : open ? "" : "ID_TreasureExchangeTime");
  const std::string closed = announced ? Format(L("ID_Event_From"), GameUtil::DateText(hunt->begin_time))
                             : open    ? ""
                                       : L("ID_TreasureTimeEndClickTip");
  mBoxes.Show(Store::BoxesOf(*hunt), hunt->reward_score);
  UpdateLabel("DrawnLabel", Format(L("ID_TreasureDrawn"), hunt->reward_score));
  const auto offers = Store::OffersOf(*hunt);
  // Index 0 is the single draw, 1 the ten draws. If the hunt has fewer offers, the button left
  // over is hidden.
  for (std::size_t i = 0; i < mOffers.size(); ++i) {
    const auto* offer = i < offers.size() ? offers[i] : nullptr;
    UpdateActive(mOffers[i]->GetItemObj(), offer != nullptr);
    if (!offer) continue;
    const std::string gift =
        UICommonUtil::GetItemName(offer->Purchaseprops, std::uint32_t(std::max(0, int(offer->Purchasequantity))));
    const int draws = i ? 10 : 1;
    // What the draws would cost one by one, which is comparable only in the same currency. At 100
    // for one and 900 for ten, singly is 1000 and is passed as the price before; the single draw
    // compares 100 with 100 and passes 0.
    const std::int64_t singly = offer->type == offers.front()->type ? std::int64_t(offers.front()->number) * draws : 0;
    mOffers[i]->Show({.caption = Format(L("ID_PaintLottery_Count"), draws),
                      .price = {{MoneyItem(std::uint32_t(offer->type)), offer->number}},
                      .before = singly > offer->number ? singly : 0,
                      .note = gift.empty() ? "" : Format("+ {0}", gift),
                      .blocked = closed});
  }
  const std::vector<JackpotPrize> prizes = PrizesOnBoard(*hunt);
  const bool isNew = std::exchange(mShownHunt, hunt->activityID) != hunt->activityID;
  // Until the light has stopped, the board doesn't tell what it will find.
  const bool draws = !SkipsAnimation() && (mOffers[0]->Waits() || mOffers[1]->Waits());
  // Changes that arrive between the request and the end of the animation are held back here, and
  // the reload in TreasureAniPlayEnd shows them. A different hunt is shown regardless.
  if (isNew || !(draws || mBoard.IsPlaying())) mBoard.Show(prizes);
  if (!isNew) return;
  const auto* about = GetMetaData<StdSnatchTreasureActivity>(hunt->activityID);
  UpdateLabel("TreasureActivityName", about ? L(about->SnatchTreasureName) : "");
  mOdds->Show(Format("treasure.{0}", hunt->activityID), L("ID_TreasureHelpRuleDes"));
  // Keeps the earlier choice if this board has it with the same count and cells, or else takes the
  // first row.
  if (!prizes.empty()) JackpotItemClick(std::ranges::count(prizes, mChosen) ? mChosen : prizes.front());
}

// The prize goes either to the vehicle's image or to mShowItem, as ShowVehicle decides. mChosen
// lets ReloadDatas restore the choice.
void TreasureUILogic::JackpotItemClick(const JackpotPrize& prize) {
  mChosen = prize;
  const auto* item = GetMetaData<StdItem>(prize.item);
  if (!item) return;
  const bool vehicle = ShowVehicle(*item);
  UpdateActive("VehicleRenderTexture", vehicle);
  mShowItem->Init(vehicle ? nullptr : ItemData::CreatItemData(prize.item, prize.count));
  UpdateLabel("ItemNameLabel", L(item->item_name));
  UpdateLabel("ItemDesLabel", AboutItem(*item));
}

// Returns false and leaves the preview as it was if no vehicle is found for the item. A paint is
// shown on the vehicle that PaintUIHelper finds for it.
bool TreasureUILogic::ShowVehicle(const StdItem& item) {
  // share of the camera's image that is shown, around its centre; pixels per unit
  constexpr float kPart = 0.6f, kPixels = 1.5f / kPart;
  constexpr float kHigher = 0.06f;  // the vehicle is above the centre of the image
  const StdPaint* paint = PaintOf(item);
  const auto vehicle = paint ? PaintUIHelper::VehicleFor(*paint) : VehicleIn::Of(std::uint32_t(item.id));
  const auto picture = Find<engine::Picture>("VehicleRenderTexture");
  if (!vehicle || !picture) return false;
  const auto turnsOnly = [](const Ref<DepotVehicle>& shown) {  // no zoom, so that the whole vehicle stays visible
    if (const auto camera = DepotCameraFollow::Of(shown.get()))
      camera->SetCameraMoveLockType(CameraRotateLockType::VerticalOrZoom);
  };
  PreviewController::Paints paints;
  if (paint) paints = {std::uint32_t(paint->id)};
  // Rendered larger than the picture, since only 0.6 of each side is shown: 400 units give 1000
  // pixels, of which 600 are visible, 1.5 per unit.
  mPreview.CreateVehiclePreview(vehicle, {int(picture->size.x * kPixels), int(picture->size.y * kPixels)}, turnsOnly,
                                std::move(paints));
  picture->SetTexture(mPreview.GetTexture());
  // A centred part would begin at 0.2. The shift of 0.06 follows the vehicle, and the part then
  // reaches from 0.26 to 0.86, still within the image.
  picture->part = {(1 - kPart) / 2, (1 - kPart) / 2 + kHigher, kPart, kPart};
  return true;
}

void TreasureUILogic::OnUpdate(float DeltaTime) {
  constexpr float kTurns = 24;  // degrees a second
  // Has to come before the return below, as the light also runs when no vehicle is previewed.
  mBoard.Step(DeltaTime);
  const auto vehicle = mPreview.GetPreviewDepotVehicle();
  if (!vehicle) return;
  // The same angle for both keeps the turret's position relative to the body; a full turn takes 15
  // s.
  vehicle->BodyAngle += kTurns * DeltaTime;
  vehicle->TurretAngle += kTurns * DeltaTime;
}

// ---- drawing prizes

void TreasureUILogic::OnClickTreasure(std::size_t offer) {
  const auto* hunt = Store::Ins().GetTreasureData();
  const auto offers = hunt ? Store::OffersOf(*hunt) : std::vector<const StdSnatchTreasurecurrency*>();
  // Without a hunt the list is empty, so the first test also guards the use of hunt below. The
  // others allow one draw at a time, over both offers.
  if (offer >= offers.size() || mBoard.IsPlaying() || mOffers[0]->Waits() || mOffers[1]->Waits()) return;
  // count carries the id of the offer's row, not a number of draws.
  mOffers[offer]->Send(TCM_SNATCH_TREASURE_LOTTERY{.count = std::uint32_t(offers[offer]->id),
                                                   .show = SkipsAnimation(),  // the usual window shows the prizes
                                                   .activityID = hunt->activityID,
                                                   .begin_time = hunt->begin_time});
}

void TreasureUILogic::OnResult(const Result& result, bool& shown) {
  shown = true;
  // mResult and the mask have to be set before the animation starts. If nothing was drawn or the
  // first prize isn't on the board, TreasureAniPlayEnd runs within that call, takes mResult and
  // hides the mask.
  mResult = result;
  std::vector<JackpotPrize> drawn;
  for (const TItemInfo& one : result.item_list) drawn.push_back({one.stdID, one.count});
  UpdateActive("MaskPanel", true);
  mBoard.StartPlayJackpotAni(std::move(drawn));
}

void TreasureUILogic::TreasureAniPlayEnd() {
  // The board has stopped by now, so this also hides the mask.
  ReloadDatas();  // the player may own more of the board's prizes
  if (const auto result = std::exchange(mResult, std::nullopt)) UIHelper::ShowObtainItem(Store::Obtained(*result));
}

// ---- other buttons

void TreasureUILogic::OnClickSkipAniBtn() {
  // A running animation goes on; the next request carries the new choice.
  GamePrefs::SetBoolValue(SkipKey(), !SkipsAnimation());
  UpdateActive("SkipMark", SkipsAnimation());
}

void TreasureUILogic::OnClickExchange() { PushUIBase(mExchange); }

void TreasureUILogic::OnClickCloseButton() {
  // The first press only ends the animation, which brings up the prizes; the next one closes the
  // screen.
  if (mBoard.IsPlaying()) return mBoard.SkipAni();
  UISubsystem::CloseUI(this);
}

void TreasureUILogic::OnClickProgressBoxn(std::uint32_t box) {
  if (const auto* hunt = Store::Ins().GetTreasureData())
    mBoxes.wait.Send(
        TCM_SNATCH_TREASURE_REWARD{.reward_id = box, .activityID = hunt->activityID, .begin_time = hunt->begin_time});
}
