#pragma once

#include "state/garage/items/ObtainItemData.h"
#include "ui/motion/Effects.h"
#include "widgets/items/PublicItemUI.h"

#include <map>
#include <memory>
#include <string>

// A large item cell for new items: a PublicBigItem (data/ui/common). It pops in when `Play` is called, and rare items
// glow. If the item replaces another one, it says so and why.
class PublicBigItemUI : public PublicItemUI {
public:
  static constexpr int kPopIn = 1, kTurn = 2;  // groups of its tweens

  using PublicItemUI::PublicItemUI;
  void LoadUI() override;
  void Init(std::shared_ptr<ItemData> itemData, int maxCount = kPlainCount, engine::Color countColour = {}) override;
  void RestItem() override;

  void Play();
  void Glow();  // as rare items do
  void HideParticleobj() { UIHelper::PlayParitcle(mParticle, false); }
  void SetKuangActive(bool active) { UpdateActive(mKuang, active); }

  bool CanPlaySourEffect() const { return mData && mData->mSourceType; }
  void PlayTransformEffect();

private:
  void ReloadTimes();
  void ReloadSource();

  Ref<engine::Node> mParticle, mKuang, mSourceObj;
  Ref<engine::Sprite> TimesTips;
  Ref<engine::Label> mProtoSourceLabel;
  std::map<std::string, std::unique_ptr<UIParticleAnimator>> mParticlesys;  // of multiplied items, by their names
};

// As the results of a battle show it.
class PublicBattleResultItemUI : public PublicBigItemUI {
public:
  using PublicBigItemUI::PublicBigItemUI;
  void Init(std::shared_ptr<ItemData> itemData, int maxCount = kPlainCount, engine::Color countColour = {}) override;
};

// Without glow; a vehicle gets a card of its own: a LitePublicBigItem.
class LitePublicBigItemUI : public PublicBattleResultItemUI {
public:
  using PublicBattleResultItemUI::PublicBattleResultItemUI;
  void LoadUI() override;
  void Init(std::shared_ptr<ItemData> itemData, int maxCount = kPlainCount, engine::Color countColour = {}) override;

private:
  void ShowVehicle(const StdItem& item);

  Ref<engine::Node> ItemParentObj, VehicleParentObj;
  Ref<engine::Label> VehicleNameLabel, GradeLabel;
  Ref<engine::Picture> CountrySprite, VehicleSprite;
  Ref<engine::Sprite> LevelSprite, TypeSprite;
};
