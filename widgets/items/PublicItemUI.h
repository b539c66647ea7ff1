#pragma once

#include "state/garage/items/ItemData.h"
#include "tables/helpers.h"
#include "ui/cells.h"
#include "widgets/items/StarManager.h"

#include <memory>
#include <string>

// Whether a cell answers clicks and, with a tip, being held.
struct ItemInput {
  bool click = true, press = true;
};

// The game's item cell. Its object is a PublicItem (data/ui/common), or anything that has some of its parts:
//
//   mReward = MakeCell<PublicItemUI>(rewardObject);
//   mReward->Init(ItemData::CreatItemData(2001, 50));
//
// Holding it shows a tooltip; a click calls back, shows the content of a box, or says where to get a missing item.
// Features derive their own cells from it, and extend LoadUI, Init and OnClickItem.
class PublicItemUI : public CellBase {
public:
  // Special values for `maxCount` of Init, instead of how many the player has.
  static constexpr int kPlainCount = -1, kNoCount = -2, kNoneOwned = -3;
  using Clicked = Callback<void(const std::shared_ptr<ItemData>&)>;

  explicit PublicItemUI(Ref<engine::Node> rootObject, ItemInput input = {})
      : CellBase(std::move(rootObject)), mInput(input) {}
  void LoadUI() override;  // leaves it hidden

  // Shows the item; none hides the cell. From 0 on `maxCount` is how many of them the player has: "3/10", and the
  // colour is that of the 3.
  virtual void Init(std::shared_ptr<ItemData> itemData, int maxCount = kPlainCount, engine::Color countColour = {});
  // The same by an id, as tables list rewards and prices: mItems.Show(rewards, &PublicItemUI::ShowReward).
  virtual void ShowReward(const ::ItemCount& item);
  virtual void RestItem() { HideGetParticle(); }

  void SetActive(bool state) { UpdateActive(RootObj, state); }
  bool ActiveState() const { return RootObj && RootObj->ActiveSelf(); }
  void SetItemClickCallBack(Clicked callback) { OnClickCallBack = std::move(callback); }
  void SetIsGet(bool got) { UpdateActive(mGetSprite, got); }
  void ShowGetParticle();  // once
  void HideGetParticle() { UpdateActive(ParticleParent, false); }

  Ref<engine::Node> GetRoot() const { return RootObj; }
  Ref<engine::Picture> ItemIcon() const { return mItemIcon; }
  const std::shared_ptr<ItemData>& ItemUIdata() const { return mData; }
  // As text mark-up, in the colour of its quality: "[eeffc8]Steel[-]" and "[eeffc8]x50[-]".
  std::string ItemName() const;
  std::string ItemCount() const;

  // The ground behind an item.
  static std::string GetQuality(int quality);

protected:
  virtual void OnClickItem(Ref<engine::Node>);
  virtual void OnPressCallbackItem(Ref<engine::Node>, bool pressed);
  virtual void OnClickPreviewItem(Ref<engine::Node>);
  virtual std::string FrameSprite(int quality) const;
  void ShowEmpty();  // the place of an item that isn't there

  std::shared_ptr<ItemData> mData;
  Clicked OnClickCallBack;
  Ref<engine::Picture> mItemIcon;
  Ref<engine::Label> mItemName, mItemCount;
  Ref<engine::Sprite> mItemQuality, mFrame;
  Ref<engine::Node> mLeftVehicleObj, OwnParent;

private:
  void ShowItem(const StdItem& item);
  void ShowCount(int maxCount, engine::Color countColour);
  void ShowRarity(int rarity);
  void ShowVehicleClass(const StdItem& item);
  void ShowLimit(const StdItem& item);

  const ItemInput mInput;
  int mMaxCount = kPlainCount;
  Ref<engine::Sprite> mItemRarity, mLeftVehicleType;
  Ref<engine::Label> mLimitLabel;
  Ref<engine::Node> ParticleParent, mPreviewItem, mLimitVehicle, mLimitSprite, mNeedSprite, mLockPanel,
      mTimeLimitSprite, mGetSprite;
  StarManager mStarManager;
};

// In lists that are refilled while they scroll.
class PublicWrapItemUI : public PublicItemUI {
public:
  using PublicItemUI::PublicItemUI;
};
