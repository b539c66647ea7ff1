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
  void HideParticleobj() { UIHelper::PlayParitcle(particle_, false); }
  void SetKuangActive(bool active) { UpdateActive(kuang_, active); }

  bool CanPlaySourEffect() const { return mData && mData->mSourceType; }
  void PlayTransformEffect();

private:
  void ReloadTimes();
  void ReloadSource();

  Ref<engine::Node> particle_, kuang_, sourceObj_;
  Ref<engine::Sprite> timesTips_;
  Ref<engine::Label> protoSourceLabel_;
  std::map<std::string, std::unique_ptr<UIParticleAnimator>> particlesys_;  // of multiplied items, by their names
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

  Ref<engine::Node> itemParentObj_, vehicleParentObj_;
  Ref<engine::Label> vehicleNameLabel_, gradeLabel_;
  Ref<engine::Picture> countrySprite_, vehicleSprite_;
  Ref<engine::Sprite> levelSprite_, typeSprite_;
};
