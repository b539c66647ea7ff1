#include "widgets/obtain/ObtainItemUILogic.h"

#include "engine/engine.h"
#include "engine/ui/scroll/scroll_view.h"
#include "engine/ui/tween_kinds.h"
#include "rules/economy/Crates.h"
#include "ui/UISubsystem.h"
#include "widgets/obtain/ObtainQueue.h"

#include <algorithm>
#include <utility>

using engine::Node;

void ObtainItemUILogic::Init(Ref<UIBase> Owner, Ref<Node> UIObj, OnDelegateCloseUI) {
  UIBase::Init(std::move(Owner), std::move(UIObj), {this, &ObtainItemUILogic::OnClickCloseButton});
  ActiveRoot(false);
}

void ObtainItemUILogic::LoadResource() {
  need("Title").text("ID_GetItem");
  need("MainBG", mMainBG);
  need("ItemPlace", mItemPlace);
  need("ScrollView", mScrollView).click(this, &ObtainItemUILogic::OnClickCloseButton);
  need("ItemGrid", mItemWrapContent);
  need("PublicItem", mItemObject);
  need("CloseHintLabel", mCloseHint).text("ID_LittlePopCloseTip");
  need("BGSpriteButton").click(this, &ObtainItemUILogic::OnClickCloseButton);
  need("ScrollBar", mScrollBar);
  if (mMainBG) mLineHeight = mMainBG->size.y;
  if (mItemPlace) mItemsAt = mItemPlace->LocalPosition().y;
  if (mItemWrapContent)
    mItemWrapContent->ReloadDatas(mItemObject, 0, EWrapDirection::TopToB, {this, &ObtainItemUILogic::OnInitializeItem},
                                  {this, &ObtainItemUILogic::OnNewItem});
}

// Closes at once if there are no items, or if another screen had covered it.
void ObtainItemUILogic::ShowUI(const Param& param) {
  ObtainQueue::Ins().Shown();
  mObtainItemData = param.As<ObtainItemData>();
  if (!mObtainItemData || mObtainItemData->ItemList.empty()) {
    mObtainItemData = nullptr;
    return UISubsystem::CloseUI(this);
  }
  if (Count() > ShowItemCount()) mObtainItemData->Sort();
  ActiveRoot(true);
  InitUI();
  mIsCanClose = false;
  mPlayin = PlaysAtOnce();
  mPlayIndex = 0;
  mNextIn = mShownFor = 0;
  UpdateActive(mCloseHint, false);
  ShowItems(0, 0);
  std::exchange(OnShowHandler, {})();
}

// Items that arrive from now on belong to the next batch. If a battle begins while they pop in, the player hasn't seen
// them yet.
void ObtainItemUILogic::HideUI() {
  ActiveRoot(false);
  mPlayin = false;
  if (mObtainItemData && mPlayIndex < std::min(Count(), ShowItemCount()) && ObtainedEarlier::IsTooEarly()) {
    const auto again = ObtainItemData::CreatObtainItemData();
    again->ItemList = mObtainItemData->ItemList;  // equal items that were listed separately stay separate
    ObtainedEarlier::Ins().Add(again);
  }
  const auto shown = std::exchange(mObtainItemData, nullptr);
  if (std::shared_ptr<ObtainItemData>& batch = ObtainBatch::Ins().Obtain; batch == shown) batch = nullptr;
  if (shown) shown->UICloseClickCallBack();
  UIBase::HideUI();
  std::exchange(OnHideHandler, {})();
  if (!IsCovered()) engine::MainThread::Post([] { ObtainQueue::Ins().ShowNext(); });
}

void ObtainItemUILogic::OnClickCloseButton(Ref<Node>) {
  if (!mIsCanClose || mShownFor < GetDelayColseTime()) return;
  mIsCanClose = false;
  UISubsystem::CloseUI(this);
}

// ---- the items

// A tap on an item closes the screen as well, unless it is a box with a preview.
std::shared_ptr<IUIWrapItem> ObtainItemUILogic::OnNewItem(Ref<Node> cell) {
  const std::shared_ptr<PublicBigItemUI> item = NewItem(std::move(cell));
  if (item && mCloseHint)
    item->SetItemClickCallBack({*this, [this](const std::shared_ptr<ItemData>& data) {
                                  if (KindOfBox(data->mItemData) == BoxKind::None) OnClickCloseButton({});
                                }});
  return item;
}

void ObtainItemUILogic::OnInitializeItem(Ref<Node>, IUIWrapItem& cell, int, int realIndex) {
  if (!mObtainItemData) return;
  auto& item = static_cast<PublicBigItemUI&>(cell);
  item.Init(mObtainItemData->ItemList[std::size_t(realIndex)]);
  if (mPlayin) item.Play();
}

void ObtainItemUILogic::OnUpdate(float deltaTime) {
  mShownFor += deltaTime;
  if (!mPlayin || !mObtainItemData) return;
  mNextIn -= deltaTime;
  if (mNextIn <= 0) PlayNext();
}

void ObtainItemUILogic::PlayNext() {
  constexpr float kPace = 0.08f;
  if (mPlayIndex == std::min(Count(), ShowItemCount())) return EndAnimation();
  ShowItems(++mPlayIndex, kPace);
  mNextIn = std::max(mNextIn + kPace, 0.0f);
}

void ObtainItemUILogic::EndAnimation() {
  mPlayin = false;
  mIsCanClose = true;
  ShowItems(Count(), 0.15f);
  UpdateActive(mCloseHint, true);
  if (!mItemWrapContent) return;
  for (const auto& item : mItemWrapContent->GetItemList<PublicBigItemUI>())
    if (item->ActiveState() && item->CanPlaySourEffect()) item->PlayTransformEffect();
}

// Arranges `count` items. The first line stays in the middle, and the background grows line by line.
void ObtainItemUILogic::ShowItems(int count, float seconds) {
  if (!mItemWrapContent || !mScrollView || !mItemPlace || !mMainBG) return;
  constexpr int kMostLines = 3;
  constexpr float kCutLines = 2.65f;  // visible lines if there are more: the cut-off line shows that the list scrolls
  const engine::Vec2 step = mItemWrapContent->CellSize() + mItemWrapContent->gap;
  const int perLine = mItemWrapContent->sideways ? Count() : mItemWrapContent->perLine;
  const int lines = (std::min(count + 1, Count()) + perLine - 1) / perLine;  // makes room before the next item appears
  const float free = mScrollView->View()->size.x + mItemWrapContent->gap.x - float(std::min(count, perLine)) * step.x;
  const bool scrolls = lines > kMostLines || free < 0;
  const float height = mLineHeight + (lines > kMostLines ? kCutLines - 1 : float(lines - 1)) * step.y;
  engine::BeginTween<engine::TweenPosition>(mItemPlace, seconds, engine::Vec3{std::max(free / 2, 0.0f), mItemsAt, 0});
  engine::BeginTween<engine::TweenHeight>(&mMainBG->Node(), seconds, height);
  // Clipping would cut off the glow of the items, so it is only on while the list scrolls.
  if (const Ref<engine::Panel> panel = mScrollView->Node().Get<engine::Panel>()) panel->clip = scrolls;
  UpdateActive(mScrollBar, scrolls);
  mItemWrapContent->SetSlideArea(count, EWrapDirection::TopToB);
}

// ---- LiteObtainItemUILogic: the small version

void LiteObtainItemUILogic::LoadResource() {
  need("CloseButton").text("ID_OK").click(this, &LiteObtainItemUILogic::OnClickCloseButton);
  ObtainItemUILogic::LoadResource();
}
