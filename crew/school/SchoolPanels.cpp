/*
 * Turns the items of a draw over one by one, shows outstanding members on a large card, and lists
 * whom a lottery can give. OnUpdate drives the turning: next_ is the number of items already
 * turned, turned_ the one whose turn isn't finished, and wait_ the time until the next step.
 * Finish either goes straight on or stops and calls OnMember; the card's OnClosed then leads back
 * to PlayRewardItemEffect. Items of a panel that is hidden too early are handed to
 * ObtainedEarlier.
 */
#include "crew/school/SchoolPanels.h"

#include "base/Format.h"
#include "rules/economy/PreviewItems.h"
#include "tables/rows_crew.h"
#include "tables/rows_item.h"
#include "tables/rows_shop.h"
#include "tables/store.h"
#include "ui/UISoundPlayer.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/motion/Effects.h"
#include "ui/motion/TweenPlayback.h"

#include <string>
#include <vector>

// ---- MemberSchoolRewardUILogic: the drawn items

void MemberSchoolRewardUILogic::LoadResource() {
  ClosesWith("RewardMask", &MemberSchoolRewardUILogic::OnClickClose);
  need("RewardOKButton").click(this, &MemberSchoolRewardUILogic::OnClickClose);
  need("RewardGrid", items_);
}

void MemberSchoolRewardUILogic::ShowUI(const Param& items) {
  Screen::ShowUI(items);
  if (auto come = items.As<ObtainItemData>()) {
    UpdateActive("RewardMustTitle", bool(MustDropItem));
    UpdateLabel(
        "RewardMustLabel",
        MustDropItem ? Format("{0} × {1}", L(MustDropItem->mItemData->item_name), MustDropItem->mItem.Num) : "");
    // The cells are filled at once but hidden; PlayRewardItemEffect plays them one at a time.
    items_.Show(come->ItemList, [](PublicBigItemUI& cell, const std::shared_ptr<ItemData>& item) {
      cell.Init(item);
      UISetters::UpdateActive(GetUIGameObject(cell.GetItemObj(), "SpecialSprite"), item->mItemData->member_sign == 1);
      cell.SetActive(false);
    });
    constexpr float kOpens = 0.2f;  // s until the first one comes
    next_ = 0;
    wait_ = kOpens;
    come_ = std::move(come);
  }
  // It has to be cleared before IsCanClose is asked below, which is false as long as an item is
  // being turned. The button is thus hidden at first, except for a result without items in the
  // grid.
  turned_ = nullptr;
  stopped_ = false;
  UpdateActive("CopyLabel", false);
  UpdateActive("RewardOKButton", IsCanClose());
}

// A battle or a lost connection can close it before the player has seen everything: the main screen shows it then.
void MemberSchoolRewardUILogic::HideUI() {
  // Taking come_ out means that hiding the panel twice can't save the same items twice.
  // MustDropItem isn't in that list and is added separately.
  if (const auto come = std::exchange(come_, nullptr); come && !IsCanClose()) {
    if (MustDropItem) come->Add(MustDropItem);
    ObtainedEarlier::Ins().Add(come);
  }
  items_.Each([](PublicBigItemUI& cell, int) { cell.HideParticleobj(); });
  Screen::HideUI();
}

void MemberSchoolRewardUILogic::OnUpdate(float seconds) {
  // Time runs only while something is left to turn and no large card is above. Three ordinary
  // items come at about 0.2, 0.55 and 0.9 s, and the button follows at about 1.25 s.
  if (stopped_ || IsCanClose() || (wait_ -= seconds) > 0) return;
  if (turned_)
    Finish();
  else
    PlayRewardItemEffect();
}

void MemberSchoolRewardUILogic::PlayRewardItemEffect() {
  constexpr float kTurning = 0.35f;  // s
  // The way back from a large card leads through here, and OnUpdate does nothing while this is
  // set.
  stopped_ = false;
  // Reached after the last item is finished, either directly or when its large card closes.
  if (next_ >= items_.Count()) {
    ExplainCopies();
    UpdateActive("RewardOKButton", true);
    return;
  }
  items_.Each([this](PublicBigItemUI& cell, int index) {
    if (index != next_) return;
    cell.Play();
    turned_ = cell.ItemUIdata();
  });
  SoundReplace::PlayUISound("军校抽奖时翻出一个个奖励");
  ++next_;
  wait_ = kTurning;
}

// New players soon draw members who already serve in their vehicles.
void MemberSchoolRewardUILogic::ExplainCopies() {
  std::vector<std::string> copies;
  items_.Each([&copies](PublicBigItemUI& cell, int) {
    // Items that aren't members give null and are passed over.
    const auto drawn = MemberData::CreateMemberData(cell.ItemUIdata()->mItemData, false);
    if (drawn && MemberDataManager::Ins().CountOf(*drawn->protoMember) > 1) copies.push_back(drawn->MemberName());
  });
  UpdateActive("CopyLabel", !copies.empty());
  if (!copies.empty())
    UpdateLabel("CopyLabel", copies.size() == 1 ? Format(L("ID_SchoolCopy"), copies.front()) : L("ID_SchoolCopies"));
}

void MemberSchoolRewardUILogic::Finish() {
  constexpr int kCardStars = 4;  // stars from which a member is also shown on a large card
  // Clearing turned_ ends this item's turn, and lets IsCanClose become true after the last one.
  const auto come = std::exchange(turned_, nullptr);
  const auto member = MemberData::CreateMemberData(come->mItemData, false);
  // A member with 4 stars or more stops the turning; a member with 3, or an item with 5 that is no
  // member, lets it go on at once. stopped_ is set before the call, so a callback that resumes the
  // turning isn't overruled afterwards.
  if (member && come->mItemData->item_star >= kCardStars) {
    stopped_ = true;
    OnMember(member);
  } else {
    PlayRewardItemEffect();
  }
}

void MemberSchoolRewardUILogic::OnClickClose() {
  // Taps before everything has been turned have no effect.
  if (IsCanClose()) GetOwner()->PopUIBase();
}

// ---- MemberGetRewarMemberUIlogic: a drawn member on a large card

void MemberGetRewarMemberUIlogic::LoadResource() {
  ClosesWith("MbgSprite");
  need("GotMemberCard", card_, false);
}

void MemberGetRewarMemberUIlogic::ShowUI(const Param& member) {
  constexpr int kMoveIn = 8;           // tween group that moves the card in, for 0.35 s
  constexpr double kGlowAfter = 0.65;  // s
  if (auto shown = member.As<MemberData>()) member_ = std::move(shown);
  Screen::ShowUI(member);
  UIHelper::PlayParitcle(Find<engine::Node>("razi_ui_ArmySchoolFrame_huodechengyuan"), false);
  UIHelper::PlayTweenWithGroup(Find<engine::Node>("GotMemberPlace"), kMoveIn);
  // Each showing has its own number. If the first card is closed after 0.3 s and a second one
  // opened, the first timer holds 1 while cards_ is 2, so only the second timer starts the glow.
  After(kGlowAfter, [this, card = ++cards_] {
    if (card == cards_) PlayGlow();  // otherwise the next member is moving in
  });
}
void MemberGetRewarMemberUIlogic::PlayGlow() {
  // The timer may run out after the card has been closed.
  if (IsVisible()) UIHelper::PlayParitcle(Find<engine::Node>("razi_ui_ArmySchoolFrame_huodechengyuan"), true);
}

void MemberGetRewarMemberUIlogic::HideUI() {
  Screen::HideUI();
  // Comes last, since the reward panel continues with its next item from here.
  OnClosed();
}

void MemberGetRewarMemberUIlogic::ReloadDatas() {
  if (member_) card_->ReloadDatas(member_);
}

// ---- MeberSchoolShopViewUILogic: the members that can be drawn

MemberDataManager::Members MembersOfPreview(int preview) {
  MemberDataManager::Members all;
  const auto* row = GetMetaData<StdPreview>(preview);
  // An unknown preview gives an empty list, and below, items that don't make a member are left
  // out.
  if (!row) return all;
  for (const StdPreviewItem* one : PreviewItems(row->itemgroup1))
    if (auto member = MemberData::CreateMemberData(GetMetaData<StdItem>(one->itemID), true))
      all.push_back(std::move(member));
  return all;
}

void MeberSchoolShopViewUILogic::LoadResource() {
  ClosesWith("CloseButton");
  need("ViewGrid", previewMemberItems_);
}

void MeberSchoolShopViewUILogic::ShowUI(const Param& preview) {
  Screen::ShowUI(preview);
  // Without a row number the grid keeps what it showed before.
  if (const auto row = preview.Int())
    previewMemberItems_.Show(MembersOfPreview(int(*row)), &MemberBigCard::ReloadDatas);
}
