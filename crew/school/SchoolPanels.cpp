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
  need("RewardGrid", mItems);
}

void MemberSchoolRewardUILogic::ShowUI(const Param& items) {
  Screen::ShowUI(items);
  if (auto come = items.As<ObtainItemData>()) {
    UpdateActive("RewardMustTitle", bool(MustDropItem));
    UpdateLabel(
        "RewardMustLabel",
        MustDropItem ? Format("{0} × {1}", L(MustDropItem->mItemData->item_name), MustDropItem->mItem.Num) : "");
    UIHelper::PlayParitcle(Find<engine::Node>("MustEffect"), bool(MustDropItem));
    mItems.Show(come->ItemList, [](PublicBigItemUI& cell, const std::shared_ptr<ItemData>& item) {
      cell.Init(item);
      cell.SetActive(false);
    });
    constexpr float kOpens = 0.2f;  // s until the first one comes
    mNext = 0;
    mWait = kOpens;
    mCome = std::move(come);
  }
  mTurned = nullptr;
  mStopped = false;
  UpdateActive("CopyLabel", false);
  UpdateActive("RewardOKButton", IsCanClose());
}

// A battle or a lost connection can close it before the player has seen everything: the main screen shows it then.
void MemberSchoolRewardUILogic::HideUI() {
  if (const auto come = std::exchange(mCome, nullptr); come && !IsCanClose()) {
    if (MustDropItem) come->Add(MustDropItem);
    ObtainedEarlier::Ins().Add(come);
  }
  mItems.Each([](PublicBigItemUI& cell, int) { cell.HideParticleobj(); });
  Screen::HideUI();
}

void MemberSchoolRewardUILogic::OnUpdate(float seconds) {
  if (mStopped || IsCanClose() || (mWait -= seconds) > 0) return;
  if (mTurned)
    Finish();
  else
    PlayRewardItemEffect();
}

void MemberSchoolRewardUILogic::PlayRewardItemEffect() {
  constexpr float kTurning = 0.35f;  // s
  mStopped = false;
  if (mNext >= mItems.Count()) {
    ExplainCopies();
    UpdateActive("RewardOKButton", true);
    return;
  }
  mItems.Each([this](PublicBigItemUI& cell, int index) {
    if (index != mNext) return;
    cell.Play();
    mTurned = cell.ItemUIdata();
  });
  SoundReplace::PlayUISound("军校抽奖时翻出一个个奖励");
  ++mNext;
  mWait = kTurning;
}

// New players soon draw members who already serve in their vehicles.
void MemberSchoolRewardUILogic::ExplainCopies() {
  std::vector<std::string> copies;
  mItems.Each([&copies](PublicBigItemUI& cell, int) {
    const auto drawn = MemberData::CreateMemberData(cell.ItemUIdata()->mItemData, false);
    if (drawn && MemberDataManager::Ins().CountOf(*drawn->protoMember) > 1) copies.push_back(drawn->MemberName());
  });
  UpdateActive("CopyLabel", !copies.empty());
  if (!copies.empty())
    UpdateLabel("CopyLabel", copies.size() == 1 ? Format(L("ID_SchoolCopy"), copies.front()) : L("ID_SchoolCopies"));
}

void MemberSchoolRewardUILogic::Finish() {
  constexpr int kCardStars = 4;  // stars from which a member is also shown on a large card
  const auto come = std::exchange(mTurned, nullptr);
  const auto member = MemberData::CreateMemberData(come->mItemData, false);
  if (member && member->protoMember->memberstar >= kCardStars) {
    mStopped = true;
    OnMember(member);
  } else {
    PlayRewardItemEffect();
  }
}

void MemberSchoolRewardUILogic::OnClickClose() {
  if (IsCanClose()) GetOwner()->PopUIBase();
}

// ---- MemberGetRewarMemberUIlogic: a drawn member on a large card

void MemberGetRewarMemberUIlogic::LoadResource() {
  ClosesWith("MbgSprite");
  need("GotMemberCard", mbc, false);
}

void MemberGetRewarMemberUIlogic::ShowUI(const Param& member) {
  constexpr int kMoveIn = 8;           // tween group that moves the card in, for 0.35 s
  constexpr double kGlowAfter = 0.65;  // s
  if (auto shown = member.As<MemberData>()) mMD = std::move(shown);
  Screen::ShowUI(member);
  UIHelper::PlayParitcle(Find<engine::Node>("razi_ui_ArmySchoolFrame_huodechengyuan"), false);
  UIHelper::PlayTweenWithGroup(Find<engine::Node>("GotMemberPlace"), kMoveIn);
  After(kGlowAfter, [this, card = ++mCards] {
    if (card == mCards) PlayGlow();  // otherwise the next member is moving in
  });
}
void MemberGetRewarMemberUIlogic::PlayGlow() {
  if (IsVisible()) UIHelper::PlayParitcle(Find<engine::Node>("razi_ui_ArmySchoolFrame_huodechengyuan"), true);
}

void MemberGetRewarMemberUIlogic::HideUI() {
  Screen::HideUI();
  OnClosed();
}

void MemberGetRewarMemberUIlogic::ReloadDatas() {
  if (mMD) mbc->ReloadDatas(mMD);
}

// ---- MeberSchoolShopViewUILogic: the members that can be drawn

MemberDataManager::Members MembersOfPreview(int preview) {
  MemberDataManager::Members all;
  const auto* row = GetMetaData<StdPreview>(preview);
  if (!row) return all;
  for (const StdPreviewItem* one : PreviewItems(row->itemgroup1))
    if (auto member = MemberData::CreateMemberData(GetMetaData<StdItem>(one->itemID), true))
      all.push_back(std::move(member));
  return all;
}

void MeberSchoolShopViewUILogic::LoadResource() {
  ClosesWith("CloseButton");
  need("ViewGrid", mPreviewMemberItems);
}

void MeberSchoolShopViewUILogic::ShowUI(const Param& preview) {
  Screen::ShowUI(preview);
  if (const auto row = preview.Int())
    mPreviewMemberItems.Show(MembersOfPreview(int(*row)), &MemberBigCard::ReloadDatas);
}
