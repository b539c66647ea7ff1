/*
 * Draws one received item as a cell and animates it. Init clears what the cell showed before, lets
 * the base class fill in the common part, and adds what depends on the item: a frame, a multiplier
 * badge and a note on what it replaced. Movement is separate: Play pops the cell in and
 * PlayTransformEffect turns it afterwards, and both do nothing until Init has supplied data. The
 * derived cells extend LoadUI and Init, base class first, and the smallest one switches to another
 * layout for vehicles.
 */
#include "widgets/obtain/PublicBigItemUI.h"

#include "base/Format.h"
#include "core/util/ItemType.h"
#include "core/util/Text.h"
#include "resources/GamePathHelper.h"
#include "resources/looks/Players.h"
#include "resources/looks/Quality.h"
#include "rules/economy/GoodsPrice.h"
#include "rules/economy/ItemClass.h"
#include "state/garage/vehicles/AVehicleHelper.h"
#include "tables/rows_commander.h"
#include "tables/rows_paint.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"
#include "ui/UISoundPlayer.h"
#include "ui/WidgetHelper.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/motion/TweenPlayback.h"

#include <algorithm>

namespace {

// From 3 on, an item pops in with particles and the rare sound; from 4 on, its cell also has the
// frame.
constexpr int kRare = 3, kVeryRare = 4;  // StdItem::item_rarity

// Multipliers other than these get neither badge nor effect.
constexpr struct {
  std::uint32_t times;
  std::string_view badge, effect;
} kTimes[] = {{2, "mj_x2", "razi_ui_ObtainItemFrame_beishu1"},
              {5, "mj_x5", "razi_ui_ObtainItemFrame_beishu2"},
              {10, "mj_x10", "razi_ui_ObtainItemFrame_beishu3"}};

// The member pointer picks the column, so one lookup serves tables that call their name
// differently. An unknown id gives an empty name.
template <class Row> std::string NameOf(std::uint32_t id, std::string Row::* name) {
  const Row* row = GetMetaData<Row>(id);
  return row ? L(row->*name) : std::string();
}

// "Kestrel / already owned": what the player would have got, and why they didn't.
std::string WhyReplaced(const ItemData& item) {
  using namespace PROTO_ITEMPACK;
  const auto text = [](const std::string& name, const char* why) { return Format("{0}\n{1}", name, L(why)); };
  const std::uint32_t id = item.mSourceID;
  switch (item.mSourceType) {
    case SourceType_Vehicle: return text(NameOf(id, &StdVehicle::name), "ID_ItemOwned");
    case SourceType_Commander: return text(NameOf(id, &StdCommander::commander_name), "ID_ItemOwned");
    case SourceType_Paint: return text(NameOf(id, &StdPaint::paint_name), "ID_ItemOwned");
    case SourceType_Item: {
      const auto* row = GetMetaData<StdItem>(id);
      // A replaced item has two possible reasons: the player may have it only once and owns it, or
      // there was no room for more.
      return text(NameOf(id, &StdItem::item_name), row && IsHadOnce(*row) ? "ID_ItemOwned" : "ID_ItemNoRoom");
    }
    // For other types no table is known here, so the reason stands without a name.
    default: return L("ID_ItemOwned");
  }
}

}  // namespace

void PublicBigItemUI::LoadUI() {
  PublicItemUI::LoadUI();
  find("razi_ui_choujiang", particle_);
  find("choujiang_kuang", kuang_);
  find("TimesTips", timesTips_);
  find("SourceObj", sourceObj_);
  find("ProtoSourceLabel", protoSourceLabel_);
  // The extras start hidden. ReloadSource below does the same for the note as long as there is no
  // data.
  HideParticleobj();
  SetKuangActive(false);
  ReloadSource();
}

void PublicBigItemUI::Init(std::shared_ptr<ItemData> itemData, int maxCount, engine::Color countColour) {
  // Comes before the check for data, so a cell that is given no item also loses the effects and
  // badge of its last one.
  RestItem();
  PublicItemUI::Init(std::move(itemData), maxCount, countColour);
  if (!mData) return;
  if (mData->mItem.Num <= 1) UpdateActive(mItemCount, false);
  Ref<engine::Node> owned;  // hidden, since the player has just received the item
  find("OwnParent", owned);
  UpdateActive(owned, false);
  // Set in both directions, because the same cell may have shown a very rare item before.
  SetKuangActive(mData->mItemData->item_rarity >= kVeryRare);
  ReloadTimes();
  ReloadSource();
}

void PublicBigItemUI::RestItem() {
  PublicItemUI::RestItem();
  HideParticleobj();
  // The animators are only stopped, not destroyed, so that ReloadTimes can start them again.
  for (const auto& [name, effect] : particlesys_) effect->PlayParticles(false);
  UpdateActive(timesTips_, false);
}

void PublicBigItemUI::ReloadTimes() {
  const auto* times = std::ranges::find(kTimes, mData->Times, [](const auto& one) { return one.times; });
  if (times == std::end(kTimes) || !timesTips_) return;
  UIHelper::UpdateSprite(timesTips_, std::string(times->badge));
  // The first use of a name inserts an empty pointer, which is filled below. Later uses find the
  // animator and restart it, so a cell creates each effect once at most.
  std::unique_ptr<UIParticleAnimator>& effect = particlesys_[std::string(times->effect)];
  if (effect)
    effect->PlayParticles(true);
  else
    effect = std::make_unique<UIParticleAnimator>(GamePathHelper::GetUIParticlesPath(times->effect), RootObj);
}

// ---- animations

void PublicBigItemUI::Play() {
  if (!mData) return;
  SetActive(true);
  UIHelper::PlayTweenWithGroup(RootObj, kPopIn);
  // A cell without the particle object counts as not rare here, so it also plays the ordinary
  // sound.
  const bool rare = particle_ && mData->mItemData->item_rarity >= kRare;
  UIHelper::PlayParitcle(particle_, rare);
  SoundReplace::PlayUISound(rare ? "获得稀有物品" : "获得物品");
}

// Shows frame and particles whatever the rarity, unlike Init and Play with their thresholds.
void PublicBigItemUI::Glow() {
  SetKuangActive(true);
  UIHelper::PlayParitcle(particle_, true);
}

void PublicBigItemUI::ReloadSource() {
  const bool replaced = mData && mData->mSourceType;
  // Runs without a source too, which hides the note of the item shown before.
  UpdateActive(sourceObj_, replaced);
  if (replaced) UpdateLabel(protoSourceLabel_, WhyReplaced(*mData));
}
// ObtainItemUILogic calls this once the items have popped in, for the active cells that allow it.
void PublicBigItemUI::PlayTransformEffect() {
  if (mData) UIHelper::PlayTweenWithGroup(RootObj, kTurn);
}

// ---- variants of the cell

void PublicBattleResultItemUI::Init(std::shared_ptr<ItemData> itemData, int maxCount, engine::Color countColour) {
  PublicBigItemUI::Init(std::move(itemData), maxCount, countColour);
  // Follows the base class's Init, which sets mData and would otherwise have the last word on the
  // picture.
  if (mData) UpdateSprite(mItemQuality, UICommonUtil::GetQualityRect(mData->mItemData->item_quality));
}

void LitePublicBigItemUI::LoadUI() {
  PublicBattleResultItemUI::LoadUI();
  need("ItemParent", itemParentObj_);
  need("VehicleParent", vehicleParentObj_);
  // Searches below VehicleParent, so that must be found first. The type of the component follows
  // from the field.
  const auto part = [this]<class T>(std::string_view name, Ref<T>& field) {
    field = GetUIComponet<T>(vehicleParentObj_, name);
  };
  part("VehicleName", vehicleNameLabel_);
  part("CountrySprite", countrySprite_);
  part("VehicleSprite", vehicleSprite_);
  part("LevelSprite", levelSprite_);
  part("TypeSprite", typeSprite_);
  part("Grade", gradeLabel_);
}

void LitePublicBigItemUI::Init(std::shared_ptr<ItemData> itemData, int maxCount, engine::Color countColour) {
  PublicBattleResultItemUI::Init(std::move(itemData), maxCount, countColour);
  if (!mData) return;
  const bool vehicle = GameUtil::IsVehicleType(mData->mItemData);
  // Both parents are set each time, so exactly one layout is visible even if the cell showed the
  // other kind before.
  UpdateActive(itemParentObj_, !vehicle);
  UpdateActive(vehicleParentObj_, vehicle);
  if (vehicle) ShowVehicle(*mData->mItemData);
}

void LitePublicBigItemUI::ShowVehicle(const StdItem& item) {
  UpdateActive(typeSprite_, VehicleClassOf(item) > 0);
  UpdateSprite(levelSprite_, AVehicleHelper::GetVehicleQualitySpriteNameByqlev(item.item_quality));
  // For a vehicle item, this parameter holds the id of the vehicle's row; the item's own id would
  // not find it.
  const StdVehicle* row = GetMetaData<StdVehicle>(item.item_to_param2);
  if (!row) return;
  // The colour follows the quality of the item, while the name comes from the vehicle.
  UpdateLabel(vehicleNameLabel_, L(row->name), UICommonUtil::QualityColor(item.item_quality));
  UpdateLabel(gradeLabel_, GameUtil::Localized(AVehicleHelper::GetVehicleScore(row->id, row->rank_begin)));
  UpdateSprite(typeSprite_, AVehicleHelper::GetBgSourceTypeNameByVehicleRDType(row->type, row->have_type));
  UIHelper::UpdateTexture(vehicleSprite_, GamePathHelper::GetIconPath(row->item_icon));
  UIHelper::UpdateTexture(countrySprite_, UICommonUtil::CountryFlagPicture(row->State));
}
