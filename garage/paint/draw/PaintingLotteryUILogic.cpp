/*
 * Runs the paint draws: shows the offers, sends a request and plays the server's answer on a
 * wheel. The answer fills mPrizes, which the pointer stops at, and mRewards, which is shown at the
 * end. The pointer reports back through OnStart, OnRotate, OnShoot and OnStop, and IsTurntableing
 * locks draws and selection in between. Whoever hands mRewards on also empties it, so that the
 * same rewards aren't shown twice.
 */
#include "garage/paint/draw/PaintingLotteryUILogic.h"

#include "base/Format.h"
#include "garage/paint/screens/PaintItemUI.h"
#include "resources/GamePathHelper.h"
#include "resources/looks/Currency.h"
#include "resources/looks/Ink.h"
#include "rules/economy/GoodsPrice.h"
#include "rules/economy/ItemKind.h"
#include "rules/garage/PaintRules.h"
#include "state/economy/CurrencyMessages.h"
#include "state/garage/items/ItemManager.h"
#include "state/garage/items/ObtainItemData.h"
#include "state/garage/paint/PaintDataManager.h"
#include "state/garage/paint/PaintUIHelper.h"
#include "tables/row_names.h"
#include "tables/rows_item.h"
#include "tables/rows_lottery.h"
#include "tables/rows_paint.h"
#include "tables/store.h"
#include "ui/UISoundPlayer.h"
#include "ui/UISubsystem.h"
#include "ui/WidgetHelper.h"
#include "ui/language/AppendAnd.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/lists/UICircleTable.h"
#include "ui/motion/Effects.h"
#include "ui/motion/TurntableAnimation.h"
#include "widgets/UIHelper.h"
#include "widgets/items/PublicItemUI.h"
#include "widgets/offers/Paying.h"
#include "widgets/tips/TipData.h"

#include <algorithm>
#include <cmath>
#include <set>

namespace {

// The largest possible index, so the range check in Select turns it away as well.
constexpr std::size_t kNoSector = std::size_t(-1);

// The price in currency, or in tickets if the offer has none.
ItemCount CostOf(const ShopLotteries::Offer& offer, const StdShopLotteryDrop& row) {
  // A price of 60 becomes 60 of the item that stands for the currency. With a price of 0, the
  // offer's own item and count are the cost.
  if (offer.price) return {MoneyItem(std::uint32_t(row.currencyType)), offer.price};
  return {std::int64_t(offer.cost_item_id), std::int64_t(offer.cost_item_count)};
}

}  // namespace

// ---- cells

// Explains its item while it is held, or names the paints of which the player gets any. Special sectors are selected
// instead: the list beside the wheel shows all of their paints.
class PaintingLotteryUILogic::SectorIcon : public PublicItemUI {
public:
  using PublicItemUI::PublicItemUI;
  bool selects = false;
  std::string sign, kind, paints;  // empty for a single item

private:
  void OnPressCallbackItem(Ref<engine::Node> object, bool pressed) override {
    // Comes before all the branches, so that letting go hides a tip even if the sector has changed
    // while it was held.
    if (!pressed) UISubsystem::HideotherTip();
    if (pressed && !paints.empty()) return ShowSkillTip(RootObj, sign, kind, paints);
    if (!selects) return PublicItemUI::OnPressCallbackItem(object, pressed);
    // Only the press selects; letting go does nothing more.
    if (pressed) OnClickCallBack(mData);
  }
};

class PaintingLotteryUILogic::PaintingJackpotItem : public Cell<PaintingJackpotData> {
public:
  using Cell<PaintingJackpotData>::Cell;
  TFunctionCallback<std::size_t> OnSelect;
  std::size_t index = 0;

  void LoadUI() override {
    need("Icon", mIcon);
    // Passes on the index and not the item, since the wheel knows its sectors by their place.
    mIcon->SetItemClickCallBack({*this, [this](const std::shared_ptr<ItemData>&) { OnSelect(index); }});
  }
  void ReloadDatas(PaintingJackpotData sector) override {
    mTData = std::move(sector);
    ShowPossible();
    ShowOwned();
    Light(false);
    Select(false);
  }
  // What the sector can bring.
  void ShowPossible() {
    // Null if the sector has no items; the icon is then initialized without one.
    const StdItem* first = mTData.FirstItem();
    mIcon->selects = mTData.IsSpecialDrop;
    mIcon->Init(first ? ItemData::CreatItemData(std::uint32_t(first->id), 1) : nullptr, PublicItemUI::kNoCount);
    // Only a plain sector with several items gets the common sign. More than one item also means
    // that first isn't null here. The first paint's type stands for all of them.
    const StdPaint* paint = mTData.ItemList.size() > 1 && !mTData.IsSpecialDrop ? PaintOf(*first) : nullptr;
    mIcon->paints.clear();
    if (paint) {  // a sign for all of them, since the player gets any
      const auto type = EPaintType(paint->type);
      mIcon->sign = "paintdraw." + PaintUIHelper::GetPaintTypeSpriteName(type);
      // Those for weapons share one sign, and some their names.
      mIcon->kind =
          paint->type > kPaintsOfParts ? L("ID_BluePrintSift_Weapons") : PaintUIHelper::GetPaintTypeName(type);
      // Each name is listed once: of "A", "B", "A" the tip names A and B.
      std::set<std::string> named;
      for (const StdItem* item : mTData.ItemList)
        if (const std::string name = L(item->item_name); named.insert(name).second) AppendAnd(mIcon->paints, name);
      // After Init, so that the sign replaces the picture of the first item.
      UIHelper::UpdateTexture(mIcon->ItemIcon(), mIcon->sign);
    }
    // Comes last, so a picture given for the sector wins over both the item's and the sign.
    if (!mTData.Icon.empty()) UIHelper::UpdateTexture(mIcon->ItemIcon(), GamePathHelper::GetIconPath(mTData.Icon));
    UpdateActive("Special", mTData.IsSpecialDrop);
    UpdateActive("Frame", !mTData.IsSpecialDrop);
    if (mTData.IsSpecialDrop) UpdateSprite("ItemQuality", "paintdraw.any");  // its paints differ in quality
    // Uses the stored answer and doesn't ask anew, because HidePrize also comes here at the start
    // of a spin.
    UpdateActive("OwnParent", mOwned);
  }
  void ShowWon(const StdItem& item) {
    // Without the list, a press explains the prize itself and no longer what was possible.
    mIcon->paints.clear();
    mIcon->Init(ItemData::CreatItemData(std::uint32_t(item.id), 1), PublicItemUI::kNoCount);
    UpdateActive("OwnParent", false);  // only since this draw
  }
  // Not while the pointer turns: the player already owns what it will stop at.
  void ShowOwned() {
    mOwned = std::ranges::all_of(mTData.ItemList, &ItemData::ShowOwnTip);
    UpdateActive("OwnParent", mOwned);
  }
  void Light(bool lit) { UpdateActive("Light", lit); }
  void Select(bool selected) { UpdateActive("Selected", selected); }

private:
  std::shared_ptr<SectorIcon> mIcon;
  bool mOwned = false;  // all that it can bring
};

class PaintingLotteryUILogic::PaintLotteryBtn : public Cell<ShopLotteries::Offer> {
public:
  explicit PaintLotteryBtn(Ref<engine::Node> object) : Cell<ShopLotteries::Offer>(std::move(object), true) {}
  TFunctionCallback<std::uint32_t> OnSelect;
  void OnClickItem(Ref<engine::Node>) override { OnSelect(mTData.id); }
  void Show(const ShopLotteries::Offer& offer, bool best, bool waiting) {
    mTData = offer;
    RootObj->name = Format("Draw{0}", offer.id);
    const auto* row = GetMetaData<StdShopLotteryDrop>(offer.id);
    // An offer without a row in the table hides its button.
    UpdateActive(RootObj, row != nullptr);
    if (!row) return;
    const ItemCount cost = CostOf(offer, *row);
    // Only the best offer stands out, and only if the player can pay it.
    const bool payable = ItemManager::CanPay(Items{cost}), golden = payable && best;
    UpdateNormalSprite(RootObj->Get<engine::Button>(), golden ? "button.main" : "button.quiet");
    UpdateEnabled(RootObj->Get<engine::Button>(), !waiting);
    const char* const ink = golden ? "onmain" : "text";
    UISetters::UpdateLabel(Find<engine::Label>("CountLabel"), Format(L("ID_PaintLottery_Count"), row->lotteryType),
                           UICommonUtil::Ink(ink));
    // Tickets show what the player has before the cost: "3/10" for 3 of the 10 needed. A price in
    // currency shows just the number.
    const std::string tickets = offer.price ? "" : Format("{0}/", ItemManager::HowMany(std::uint32_t(cost.id)));
    UISetters::UpdateLabel(Find<engine::Label>("PriceLabel"), tickets + std::to_string(cost.count),
                           UICommonUtil::Ink(payable ? ink : "bad"));
    UpdateActive("CurrencySprite", offer.price != 0);
    UpdateActive("ItemIcon", offer.price == 0);
    if (offer.price)
      UpdateSprite("CurrencySprite", UICommonUtil::GetCurrencySpriteName(row->currencyType, false));
    else if (const auto* item = GetMetaData<StdItem>(cost.id))
      UpdateTexture("ItemIcon", GamePathHelper::GetIconPath(item->item_icon));
    // Offers paid in tickets show no discount.
    const int cheaper = offer.price ? PercentOff(offer.discount) : 0;
    UpdateActive("Discount", cheaper > 0);
    UpdateLabel("DiscountLabel", Format("-{0}%", cheaper));
  }
};

// ---- PaintingLotteryUILogic

void PaintingLotteryUILogic::LoadResource() {
  need("DrawPoint", mPointer);
  mPointer->AnimationOnStartHandler = {this, &PaintingLotteryUILogic::OnStart};
  mPointer->OnRotateHandler = {this, &PaintingLotteryUILogic::OnRotate};
  mPointer->TargetOnShootHandler = {this, &PaintingLotteryUILogic::OnShoot};
  mPointer->AnimationOnStopHandler = {this, &PaintingLotteryUILogic::OnStop};
  // Ten stops take about twelve seconds, and the pointer slows down smoothly.
  mPointer->PauseDuration = 0.45f;
  mPointer->MinInertance = 120;
  mPointer->MaxInertance = 900;
  mPointer->MinStopDuration = 1;
  mPointer->MaxStopDuration = 1.3f;
  need("LotteryBtnObj", mOffers);
  mOffers.OnNew([this](PaintLotteryBtn& cell) { cell.OnSelect = {this, &PaintingLotteryUILogic::OnClickDraw}; });
  need("PaintingShowGrid", mPaints);
  need("SkipToggle").click(this, &PaintingLotteryUILogic::OnClickSkip);
  BuildWheel();
}

void PaintingLotteryUILogic::BuildWheel() {
  const auto wheel = Find<UICircleTable>("JackpotItemGrid");
  if (!wheel) return;
  const auto sectors = JackpotDataList();
  const auto places = wheel->Node().Children();
  // The layout has a fixed number of places. With 12 places and 10 sectors the last 2 are hidden;
  // sectors beyond the places wouldn't appear.
  for (std::size_t i = 0; i < places.size(); ++i) {
    UpdateActive(places[i], i < sectors.size());
    if (i >= sectors.size()) continue;
    const auto cell = MakeCell<PaintingJackpotItem>(Ref<engine::Node>(places[i]));
    // Equals the cell's position in mSectors, as every place before it has added one cell. Select,
    // mLit and the prizes rely on that.
    cell->index = i;
    cell->OnSelect = {this, &PaintingLotteryUILogic::Select};
    cell->ReloadDatas(sectors[i]);
    mSectors.push_back(cell);
  }
  // After the loop, when it is settled which places are visible.
  wheel->Refresh();
}

void PaintingLotteryUILogic::ChooseFirst() {
  // The first special sector is chosen, or none if the wheel has no such sector.
  const auto special = std::ranges::find_if(mSectors, [](const auto& cell) { return cell->ItemDatas().IsSpecialDrop; });
  mSelected = special == mSectors.end() ? kNoSector : std::size_t(special - mSectors.begin());
}

void PaintingLotteryUILogic::FitWheel() {
  constexpr float kSide = 318;  // units beside the wheel, with the gap
  const auto place = Find<engine::Place>("WheelPlace");
  const auto wheel = Find<engine::Widget>("Wheel"), room = GetGameObject()->Get<engine::Widget>();
  // A room 1000 wide and a wheel of 800 give (1000 - 318) / 800, about 0.85. A wider room doesn't
  // enlarge the wheel, and a narrow one doesn't shrink it below half.
  const float scale = std::clamp((room->size.x - kSide) / wheel->size.x, 0.5f, 1.f);
  UpdateLocalScale(Ref<engine::Node>(&wheel->Node()), scale);
  // Scaling a node leaves its widget's size as it was, so the place around the wheel gets the
  // scaled size. Only then can the row be laid out again.
  place->size = wheel->size * scale;
  GetGameObject()->Get<engine::Flow>()->Reposition();
}

void PaintingLotteryUILogic::ShowUI(const Param& param) {
  // This is a panel in another screen, so the outermost owner knows whether it was covered.
  const bool returns = GetRootOwner()->IsCovered();
  // Also clears IsTurntableing, without which the Select at the end would be turned away.
  ResetWheel();
  Screen::ShowUI(param);
  // On a return the player finds the sector chosen before.
  if (!returns) ChooseFirst();
  FitWheel();
  Listen(ShopLotteryEvents::Ins().OnReceiveShopLotteryUpdate, &PaintingLotteryUILogic::ReloadDatas);
  Listen(ShopLotteryEvents::Ins().OnReceiveShopLotteryResult, &PaintingLotteryUILogic::OnReceiveShopLotteryResult);
  Listen(mDrawing.changed, &PaintingLotteryUILogic::ReloadDatas);
  Listen(CurrencyEvents::Ins().OnReceiveCurrencyupdate, &PaintingLotteryUILogic::ReloadDatas);
  UpdateActive("SkipMark", PaintingLotteryManager::SkinLotteryAni());
  // Select also fills the list of paints. Without a special sector the list isn't filled.
  if (mSelected != kNoSector) Select(mSelected);
}

void PaintingLotteryUILogic::HideUI() {
  ResetWheel();
  // There are rewards here if the player leaves before the pointer has finished. The exchange
  // empties mRewards, so ShowRewards finds nothing later.
  if (mRewards) ObtainedEarlier::Ins().Add(std::exchange(mRewards, nullptr));  // the main screen shows them
  Screen::HideUI();
}

void PaintingLotteryUILogic::ReloadDatas() {
  const auto offers = ShopLotteries::Ins().GetShopLottery(DrawShopId::Paints);
  // All the buttons are locked from the request until the pointer has stopped: first mDrawing
  // waits for the answer, then the wheel turns.
  const bool waiting = mDrawing.Waits() || PaintingLotteryManager::Ins().IsTurntableing;
  mOffers.Show(std::vector(offers.begin(), offers.end()),
               [=](PaintLotteryBtn& cell, const ShopLotteries::Offer& offer, int index) {
                 // The last offer counts as the best: of two, the one with index 1.
                 cell.Show(offer, index + 1 == int(offers.size()), waiting);
               });
  // Covers only the wait for the server; the spin has effects of its own.
  UpdateActive("LotteryAni", mDrawing.Waits() && !PaintingLotteryManager::SkinLotteryAni());
  // The first offer that promises a sure prize provides the number of draws left.
  const auto sure = std::ranges::find_if(offers, [](const auto& offer) { return !offer.must_get_info.empty(); });
  UpdateLabel("SureLabel",
              sure == offers.end() ? "" : Format(L("ID_PaintLottery_Sure"), sure->must_get_info.front().left_count));
}

void PaintingLotteryUILogic::Select(std::size_t sector) {
  // Plain sectors can't be chosen, as they explain themselves while they are held.
  if (PaintingLotteryManager::Ins().IsTurntableing || sector >= mSectors.size() ||
      !mSectors[sector]->ItemDatas().IsSpecialDrop)
    return;
  mSelected = sector;
  for (std::size_t i = 0; i < mSectors.size(); ++i) mSectors[i]->Select(i == sector);
  ShowPaints();
}

// Brings the marks for owned paints up to date even when no sector is chosen; only the list needs
// one.
void PaintingLotteryUILogic::ShowPaints() {
  for (const auto& sector : mSectors) sector->ShowOwned();  // the player may own more or fewer of them now
  if (mSelected == kNoSector) return;
  std::vector<std::pair<const StdItem*, const StdPaint*>> paints;
  for (const StdItem* item : mSectors[mSelected]->ItemDatas().ItemList)
    if (const StdPaint* paint = PaintOf(*item)) paints.emplace_back(item, paint);
  mPaints.Show(std::move(paints),
               [](PaintItemUI& cell, const auto& one) { cell.ShowPrize(*one.second, std::uint32_t(one.first->id)); });
}

std::optional<std::size_t> PaintingLotteryUILogic::SectorOf(std::uint32_t group) const {
  // A group that isn't on the wheel gives nullopt, and the caller then grants the item without a
  // stop.
  const auto cell =
      std::ranges::find_if(mSectors, [group](const auto& one) { return one->ItemDatas().StdGroupID == group; });
  return cell == mSectors.end() ? std::nullopt : std::optional(std::size_t(cell - mSectors.begin()));
}

// ---- drawing

void PaintingLotteryUILogic::OnClickDraw(std::uint32_t id) {
  const auto* offer = ShopLotteries::Ins().GetShopLottery(DrawShopId::Paints, id);
  const auto* row = GetMetaData<StdShopLotteryDrop>(id);
  // Checked again at the click, since the offer can be gone or a draw under way although the
  // button was still enabled.
  if (!offer || !row || mDrawing.Waits() || PaintingLotteryManager::Ins().IsTurntableing) return;
  if (!CanPayOrShowSources({CostOf(*offer, *row)})) return;
  // ReloadDatas listens to mDrawing.changed, which is how the buttons follow the wait for the
  // answer.
  mDrawing.Around([&] { ShopLotteries::SendToServerShopLotteryRequest(DrawShopId::Paints, id); });
}

void PaintingLotteryUILogic::OnReceiveShopLotteryResult(const PROTO_SHOP::TSM_LOTTERY_RESULT& result, bool& shown) {
  if (result.shop_id != DrawShopId::Paints || result.item_list.empty()) return;
  // Set only for this shop's results that contain items; for others it stays as the caller had it.
  shown = true;
  mRewards = ObtainItemData::CreatObtainItemData();
  mPrizes.clear();
  std::vector<TurntablTargetParameter> targets;
  for (const auto& one : result.item_list) {
    auto item = ItemData::Received(one, one.std_id, one.count);
    const auto sector = SectorOf(one.group_id);
    if (item && sector) {
      // The size before the next line adds the prize is that prize's index: 0 for the first.
      // OnShoot finds the prize by it, so these two lines must keep their order.
      targets.push_back({mPointer->GetAngle(mSectors[*sector]->GetItemObj()), int(mPrizes.size())});
      mPrizes.push_back({*sector, item->mItemData, one.count});
    }
    // Comes last because it moves the item away, which the lines above still read. Items without a
    // sector are rewards too.
    if (item) mRewards->AddRepeat(std::move(item));
  }
  // With nothing to point at, or with the animation switched off, the rewards appear at once.
  if (targets.empty() || PaintingLotteryManager::SkinLotteryAni()) return ShowRewards();
  mPointer->StartAnimationByProportion(result.item_list.size() > 1 ? 0.5f : 1);
  mPointer->Stop(std::move(targets));
}

void PaintingLotteryUILogic::OnClickSkip() {
  const bool skip = !PaintingLotteryManager::SkinLotteryAni();
  PaintingLotteryManager::SkinLotteryAni.Set(skip);
  UpdateActive("SkipMark", skip);
  // Switched on during a spin, it also ends that spin. Otherwise it counts from the next draw.
  if (!skip || !PaintingLotteryManager::Ins().IsTurntableing) return;
  // Leaves mRewards alone, so the next line can still show them.
  ResetWheel();
  ShowRewards();
}

// ---- the wheel

void PaintingLotteryUILogic::OnStart() {
  // Set before ReloadDatas, which reads it to lock the buttons.
  PaintingLotteryManager::Ins().IsTurntableing = true;
  UIHelper::PlayParticles(Find<engine::Node>("PointEffect"), true);
  SoundReplace::PlayUISound("福利抽奖动画");
  // Puts the sectors back to what they can bring, in case the last draw's prizes still show.
  HidePrize();
  ReloadDatas();
}

void PaintingLotteryUILogic::OnRotate(float angle) {
  constexpr float kNear = 8;  // degrees
  std::optional<std::size_t> lit;
  // The remainder takes the short way round the circle: a sector at 358 degrees and a pointer at 3
  // are 5 apart, not 355, so the sector lights up. The first one near enough wins.
  for (std::size_t i = 0; i < mSectors.size() && !lit; ++i)
    if (std::abs(std::remainder(mPointer->GetAngle(mSectors[i]->GetItemObj()) - angle, 360.0f)) <= kNear) lit = i;
  Light(lit);
}

void PaintingLotteryUILogic::Light(std::optional<std::size_t> sector) {
  // The angle changes far more often than the sector, so most calls end here.
  if (sector == mLit) return;
  if (mLit) mSectors[*mLit]->Light(false);
  if (sector) mSectors[*sector]->Light(true);
  mLit = sector;
}

void PaintingLotteryUILogic::OnShoot(const TurntablTargetParameter& target) {
  // The index was given in OnReceiveShopLotteryResult, so mPrizes must stay unchanged until the
  // pointer has stopped.
  const Prize& prize = mPrizes.at(std::size_t(target.ItemIndex));
  UpdateActive("Prize", true);  // no toast, since the pointer reaches the next prize before a toast would end
  UpdateLabel("PrizeLabel", Format("{0} × {1}", L(prize.item->item_name), prize.count));
  mSectors[prize.sector]->ShowWon(*prize.item);
  SoundReplace::PlayUISound("福利抽奖获得");
  const auto effect = Find<engine::Node>("AwardEffect");
  // Copies a local position, which is right only while the effect and the sector have parents in
  // the same place.
  UpdatePosition(effect, mSectors[prize.sector]->GetItemObj()->LocalPosition());
  UIHelper::PlayParitcle(effect, true);
}

void PaintingLotteryUILogic::OnStop() {
  // Cleared before ReloadDatas, which would otherwise keep the buttons locked.
  PaintingLotteryManager::Ins().IsTurntableing = false;
  UIHelper::PlayParticles(Find<engine::Node>("PointEffect"), false);
  ReloadDatas();
  ShowRewards();
}

// Ends a spin without OnStop, so it undoes what OnStart began: the sound, the flag, the particles.
// It doesn't touch mRewards; the caller shows them or passes them on.
void PaintingLotteryUILogic::ResetWheel() {
  UISoundPlayer::Stop(UISoundPlayer::SpecialSoundID("福利抽奖动画"));
  PaintingLotteryManager::Ins().IsTurntableing = false;
  mPointer->Reset();
  UIHelper::PlayParticles(Find<engine::Node>("PointEffect"), false);
  HidePrize();
}

void PaintingLotteryUILogic::HidePrize() {
  for (const char* of : {"Prize", "AwardEffect"}) UpdateActive(of, false);
  // Undoes ShowWon: each icon gets back its sign, its list of names and its mark for owned paints.
  for (const auto& sector : mSectors) sector->ShowPossible();
  Light({});
}

void PaintingLotteryUILogic::ShowRewards() {
  // Already handed on, or there was no draw.
  if (!mRewards) return;
  // The prizes stay on the wheel until the player closes the window. This has to be set before the
  // exchange below, after which mRewards is null.
  mRewards->UICloseClickCallBack = {*this, [this] { HidePrize(); }};
  UIHelper::ShowObtainItem(std::exchange(mRewards, nullptr));
  ReloadDatas();
  // Only now are the marks for owned paints worked out again, as the spin can no longer give
  // anything away.
  ShowPaints();
}
