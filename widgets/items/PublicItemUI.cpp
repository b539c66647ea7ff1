/*
 * Draws an item in a cell and handles clicks and presses on it. Init stores the item and hides the
 * cell if there is none; otherwise ShowItem draws what follows from the table row, and ShowCount
 * what depends on the number. mData is set before either runs, since the count and the time limit
 * read it. It stays null in an empty cell, which the input handlers take as a reason to do
 * nothing. mMaxCount is kept for OnClickItem, which uses it to tell whether the player has too
 * few.
 */
#include "widgets/items/PublicItemUI.h"

#include "base/Format.h"
#include "core/util/ItemType.h"
#include "core/util/TimeText.h"
#include "engine/ui/markup.h"
#include "engine/ui/touch.h"
#include "resources/looks/Ink.h"
#include "resources/looks/Quality.h"
#include "resources/looks/Vehicles.h"
#include "rules/economy/ItemClass.h"
#include "rules/garage/VehicleItem.h"
#include "state/activities/ActivityDateManager.h"
#include "state/garage/items/ItemPicture.h"
#include "state/garage/vehicles/VehicleDatas.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"
#include "ui/UISoundPlayer.h"
#include "ui/UISubsystem.h"
#include "ui/WidgetHelper.h"
#include "ui/motion/Effects.h"
#include "widgets/UIHelper.h"
#include "widgets/items/GoodsSourceParam.h"
#include "widgets/tips/TipData.h"

#include <algorithm>
#include <typeinfo>

class EquipInfoUILogic;
class VehicleUpgradeUILogic;

void PublicItemUI::LoadUI() {
  find("ItemIcon", mItemIcon);
  find("ItemName", mItemName);
  find("ItemCount", mItemCount);
  find("ItemQuality", mItemQuality);
  find("Frame", mFrame);
  find("ItemRarity", mItemRarity);
  find("LeftVehicle", mLeftVehicleObj);
  find("VehicleType", mLeftVehicleType);
  find("LimitVehicle", mLimitVehicle);
  find("LimitLabel", mLimitLabel);
  find("LimitSprite", mLimitSprite);
  find("TimeLimitSprite", mTimeLimitSprite);
  find("NeedSprite", mNeedSprite);
  find("LockPanel", mLockPanel);
  find("OwnParent", OwnParent);
  find("OwnLabel").text("ID_YetHave");
  find("GetSprite", mGetSprite);
  find("razi_ui_ActivityFrame_lingqu", ParticleParent);
  find("PreviewItem", mPreviewItem).click(this, &PublicItemUI::OnClickPreviewItem);
  // A layout may leave the sign out, and then there is no touch area to enlarge.
  if (const auto area = mPreviewItem ? mPreviewItem->Get<engine::TouchArea>() : nullptr) {
    area->SetSize({34, 34});  // fingers need more room than the sign has
    area->SetCenter({-4.5f, -4.5f});
  }
  mStarManager = StarManager(GetUIGameObject(RootObj, "StartGrid"));
  // Callbacks are added just for the kinds of input that mInput asks for.
  if (mInput.click) AddWidgetClickCallback(RootObj, {this, &PublicItemUI::OnClickItem});
  if (mInput.press) AddWidgetPressCallback(RootObj, {this, &PublicItemUI::OnPressCallbackItem});
  SetIsGet(false);
  HideGetParticle();
  // The cell stays hidden until Init or ShowEmpty gives it something to show.
  SetActive(false);
}

void PublicItemUI::ShowGetParticle() { UIHelper::PlayParitcle(ParticleParent, true); }

void PublicItemUI::Init(std::shared_ptr<ItemData> itemData, int maxCount, engine::Color countColour) {
  mData = std::move(itemData);
  mMaxCount = maxCount;
  SetActive(mData != nullptr);
  if (!mData) return;
  ShowItem(*mData->mItemData);
  ShowCount(maxCount, countColour);
}

// The leading :: is needed: inside the class, ItemCount is the method of that name and hides the
// type.
void PublicItemUI::ShowReward(const ::ItemCount& item) {
  Init(ItemData::CreatItemData(std::uint32_t(item.id), std::uint32_t(item.count)));
}

void PublicItemUI::ShowEmpty() {
  // A default row goes through the same drawing as a real one, so leftovers of the last item, such
  // as its badge or stars, are drawn over by the same code.
  static const StdItem kNothing;
  mData = nullptr;
  SetActive(true);
  ShowItem(kNothing);
  // Has to follow ShowItem, which sets the quality sprite as well and would replace this one.
  UpdateSprite(mItemQuality, "tp_pinjie5_kong");
  UpdateActive(mItemCount, false);
}

// ---- parts of the cell

void PublicItemUI::ShowItem(const StdItem& item) {
  UIHelper::UpdateTexture(mItemIcon, PictureOfItem(item));
  UpdateLabel(mItemName, L(item.item_name), UICommonUtil::QualityColor(item.item_quality));
  UpdateSprite(mItemQuality, GetQuality(item.item_quality));
  UpdateSprite(mFrame, FrameSprite(item.item_quality));
  ShowRarity(item.item_rarity);
  ShowVehicleClass(item);
  ShowLimit(item);
  mStarManager.UpdateStartCount(item.item_star, item.StarColour);
  UpdateActive(mPreviewItem, GameUtil::IsVehicleType(&item));
  UpdateActive(mNeedSprite, VehicleDatas::Ins().CheckAllBattleVehicleIsneedItem(std::uint32_t(item.id)));
  UpdateActive(mLockPanel, item.keyopen != 0);
  UpdateActive(OwnParent, ItemData::ShowOwnTip(&item));
}

// With a maxCount from 0 up, the label reads "owned/needed": maxCount 3 and Num 5 give "3/5", with
// the colour on the 3 alone. kNoneOwned gives "0/5". Other values show just Num, in the colour.
void PublicItemUI::ShowCount(int maxCount, engine::Color countColour) {
  const std::string count = std::to_string(mData->mItem.Num);
  // For a single vehicle, the cell shows how long the player keeps it instead of a count.
  const bool oneVehicle =
      maxCount < 0 && mData->mItem.Num < 2 && mLimitVehicle && GameUtil::IsVehicleType(mData->mItemData);
  UpdateActive(mItemCount, maxCount != kNoCount && !oneVehicle);
  if (maxCount >= 0 || maxCount == kNoneOwned)
    UpdateLabel(mItemCount, engine::InColor(std::to_string(std::max(maxCount, 0)), countColour) + "/" + count, {});
  else
    UpdateLabel(mItemCount, count, countColour);
}

void PublicItemUI::ShowRarity(int rarity) {
  static constexpr std::string_view kBadges[] = {"tp_wupinkuang_tong2", "tp_wupinkuang_yin2", "tp_wupinkuang_jin2"};
  // Rarities 2, 3 and 4 use badges 0, 1 and 2. The range test also keeps the index inside the
  // array; other rarities hide the badge.
  const bool rare = rarity >= 2 && rarity <= 4;
  UpdateActive(mItemRarity, rare);
  if (rare) UpdateSprite(mItemRarity, std::string(kBadges[rarity - 2]));
}

void PublicItemUI::ShowVehicleClass(const StdItem& item) {
  const int type = VehicleClassOf(item);
  // Class 0 or below hides the sign, so items that aren't of a vehicle class show none.
  UpdateActive(mLeftVehicleObj, type > 0);
  UpdateSprite(mLeftVehicleType, UICommonUtil::GetVehicleType(type));
}

// A vehicle may be on trial for some time or some battles; other items may expire.
void PublicItemUI::ShowLimit(const StdItem& item) {
  std::string left;
  bool forever = false;
  if (!GameUtil::IsVehicleType(&item)) {
    // Seconds left by the server's clock. An item whose date has passed leaves the text empty, so
    // the limit is hidden, while the mark at the end still shows because that tests the date
    // alone.
    const std::int64_t seconds = item.Itemexpiration - GlobalDatas::Datas().CurServerTime();
    if (item.Itemexpiration > 0 && seconds > 0) left = GameUtil::FormatTimerToString(seconds);
  } else if (const auto [seconds, battles] = TrialOf(item); seconds) {
    // Time goes before battles: a trial that has both shows the time. With neither, the vehicle is
    // permanent.
    left = GameUtil::FormatTimerToStringEx1(seconds, true);
  } else if (battles) {
    left = Format(L("ID_UseVehicleTimecount"), battles);
  } else {
    forever = true;
    left = UICommonUtil::Inked(L("ID_Paint_Perpetual"), "accent");
  }
  UpdateActive(mLimitVehicle, !left.empty());
  // A permanent vehicle keeps its label but loses the sign beside it.
  UpdateActive(mLimitSprite, !forever);
  UpdateLabel(mLimitLabel, left);
  // The mark is only needed if the time isn't shown.
  UpdateActive(mTimeLimitSprite,
               (item.Itemexpiration > 0 || (mData && mData->mItem.DueTime)) && (!mLimitVehicle || left.empty()));
}

std::string PublicItemUI::ItemName() const {
  return mData ? engine::InColor(L(mData->mItemData->item_name),
                                 UICommonUtil::QualityColor(mData->mItemData->item_quality))
               : std::string();
}
std::string PublicItemUI::ItemCount() const {
  return mData ? engine::InColor("×" + std::to_string(mData->mItem.Num),
                                 UICommonUtil::QualityColor(mData->mItemData->item_quality))
               : std::string();
}

namespace {
// Qualities without a sprite of their own fall back to 1: 0 and 7 both give 1, while 3 stays 3.
constexpr int KnownQuality(int quality) { return quality >= 1 && quality <= 5 ? quality : 1; }
}  // namespace

std::string PublicItemUI::GetQuality(int quality) {
  constexpr int kRed = 6;
  // 6 is taken out before KnownQuality, which would turn it into 1.
  return quality == kRed ? "tp_pinjie5_hong" : UICommonUtil::GetShopQuality(KnownQuality(quality));
}
std::string PublicItemUI::FrameSprite(int quality) const { return UICommonUtil::GetFrameQuality(quality); }

// ---- input

void PublicItemUI::OnClickItem(Ref<engine::Node>) {
  if (!mData) return;
  // Negative values are modes of display rather than an owned amount, so there is nothing to
  // compare. The test also makes the unsigned cast below keep the value.
  if (mMaxCount >= 0) {
    const bool missing = std::uint32_t(mMaxCount) < mData->mItem.Num;
    // Owning 3 of 5 opens the screen that says where to get the item. typeid compares the exact
    // class, so a derived cell doesn't open it and leaves the click to its callback.
    if (missing && typeid(*this) == typeid(PublicItemUI)) UISubsystem::ShowGoodsSource({{mData}, {}});
    if (UISubsystem::IsTop<EquipInfoUILogic>()) SoundReplace::PlayUISound("点击分解项");
  }
  OnClickCallBack(mData);
  // Opens a preview if the item is a box with one; for other items this does nothing.
  UIHelper::ClickItem(mData);
}

void PublicItemUI::OnPressCallbackItem(Ref<engine::Node>, bool pressed) {
  // Release comes before the test of mData, so the tip goes away even if the cell has lost its
  // item while it was held.
  if (!pressed) return UISubsystem::HideTip();
  if (!mData) return;
  // The tip takes the texture the cell shows at this moment, or none if the layout has no icon.
  TipData tip(mItemIcon ? mItemIcon->texture : nullptr, *mData->mItemData);
  tip.Owner = RootObj;
  UISubsystem::ShowTip(std::move(tip));
}

void PublicItemUI::OnClickPreviewItem(Ref<engine::Node>) {
  // For a vehicle item, item_to_param2 is the ID of its StdVehicle row. The type is tested as
  // well, since on another item the same number could match a vehicle by chance.
  const StdVehicle* vehicle = mData ? GetMetaData<StdVehicle>(mData->mItemData->item_to_param2) : nullptr;
  if (!vehicle || !GameUtil::IsVehicleType(mData->mItemData)) return;
  ActivityDateManager& activities = ActivityDateManager::Ins();
  // Set before the screen is pushed, so that it can already find the activity the player came
  // from.
  activities.PickOnActivityID = activities.CacheActivityID;
  UISubsystem::PushUIPlugin<VehicleUpgradeUILogic>(nullptr, vehicle);
}
