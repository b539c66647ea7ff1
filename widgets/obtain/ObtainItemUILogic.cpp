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
  need("MainBG", mainBG_);
  need("ItemPlace", itemPlace_);
  need("ScrollView", scrollView_).click(this, &ObtainItemUILogic::OnClickCloseButton);
  need("ItemGrid", itemWrapContent_);
  need("PublicItem", itemObject_);
  need("CloseHintLabel", closeHint_).text("ID_LittlePopCloseTip");
  need("BGSpriteButton").click(this, &ObtainItemUILogic::OnClickCloseButton);
  need("ScrollBar", scrollBar_);
  if (mainBG_) lineHeight_ = mainBG_->size.y;
  if (itemPlace_) itemsAt_ = itemPlace_->LocalPosition().y;
  if (itemWrapContent_)
    itemWrapContent_->ReloadDatas(itemObject_, 0, EWrapDirection::TopToB, {this, &ObtainItemUILogic::OnInitializeItem},
                                  {this, &ObtainItemUILogic::OnNewItem});
}

// Closes at once if there are no items, or if another screen had covered it.
void ObtainItemUILogic::ShowUI(const Param& param) {
  ObtainQueue::Ins().Shown();
  obtainItemData_ = param.As<ObtainItemData>();
  if (!obtainItemData_ || obtainItemData_->ItemList.empty()) {
    obtainItemData_ = nullptr;
    return UISubsystem::CloseUI(this);
  }
  if (Count() > ShowItemCount()) obtainItemData_->Sort();
  ActiveRoot(true);
  InitUI();
  isCanClose_ = false;
  playIn_ = PlaysAtOnce();
  playIndex_ = 0;
  nextIn_ = shownFor_ = 0;
  UpdateActive(closeHint_, false);
  ShowItems(0, 0);
  std::exchange(onShowHandler_, {})();
}

// Items that arrive from now on belong to the next batch. If a battle or a reconnect closes them before the player
// could read them, they come again.
void ObtainItemUILogic::HideUI() {
  constexpr float kReading = 3;  // s
  ActiveRoot(false);
  playIn_ = false;
  const bool isUnread =
      obtainItemData_ && (playIndex_ < std::min(Count(), ShowItemCount()) || (isCanClose_ && shownFor_ < kReading));
  if (isUnread && ObtainedEarlier::IsTooEarly()) {
    const auto again = ObtainItemData::CreatObtainItemData();
    again->ItemList = obtainItemData_->ItemList;  // equal items that were listed separately stay separate
    ObtainedEarlier::Ins().Add(again);
  }
  const auto shown = std::exchange(obtainItemData_, nullptr);
  if (std::shared_ptr<ObtainItemData>& batch = ObtainBatch::Ins().Obtain; batch == shown) batch = nullptr;
  if (shown) shown->UICloseClickCallBack();
  UIBase::HideUI();
  std::exchange(onHideHandler_, {})();
  if (!IsCovered()) engine::MainThread::Post([] { ObtainQueue::Ins().ShowNext(); });
}

void ObtainItemUILogic::OnClickCloseButton(Ref<Node>) {
  if (!isCanClose_ || shownFor_ < GetDelayColseTime()) return;
  isCanClose_ = false;
  UISubsystem::CloseUI(this);
}

// ---- the items

// A tap on an item closes the screen as well, unless it is a box with a preview.
std::shared_ptr<IUIWrapItem> ObtainItemUILogic::OnNewItem(Ref<Node> cell) {
  const std::shared_ptr<PublicBigItemUI> item = NewItem(std::move(cell));
  if (item && closeHint_)
    item->SetItemClickCallBack({*this, [this](const std::shared_ptr<ItemData>& data) {
                                  if (KindOfBox(data->mItemData) == BoxKind::None) OnClickCloseButton({});
                                }});
  return item;
}

void ObtainItemUILogic::OnInitializeItem(Ref<Node>, IUIWrapItem& cell, int, int realIndex) {
  if (!obtainItemData_) return;
  auto& item = static_cast<PublicBigItemUI&>(cell);
  item.Init(obtainItemData_->ItemList[std::size_t(realIndex)]);
  if (playIn_) item.Play();
}

void ObtainItemUILogic::OnUpdate(float deltaTime) {
  shownFor_ += deltaTime;
  if (!playIn_ || !obtainItemData_) return;
  nextIn_ -= deltaTime;
  if (nextIn_ <= 0) PlayNext();
}

void ObtainItemUILogic::PlayNext() {
  constexpr float kPace = 0.08f;
  if (playIndex_ == std::min(Count(), ShowItemCount())) return EndAnimation();
  ShowItems(++playIndex_, kPace);
  nextIn_ = std::max(nextIn_ + kPace, 0.0f);
}

void ObtainItemUILogic::EndAnimation() {
  playIn_ = false;
  isCanClose_ = true;
  ShowItems(Count(), 0.15f);
  UpdateActive(closeHint_, true);
  if (!itemWrapContent_) return;
  for (const auto& item : itemWrapContent_->GetItemList<PublicBigItemUI>())
    if (item->ActiveState() && item->CanPlaySourEffect()) item->PlayTransformEffect();
}

// Arranges `count` items. The first line stays in the middle, and the background grows line by line.
void ObtainItemUILogic::ShowItems(int count, float seconds) {
  if (!itemWrapContent_ || !scrollView_ || !itemPlace_ || !mainBG_) return;
  constexpr int kMostLines = 3;
  constexpr float kCutLines = 2.65f;  // visible lines if there are more: the cut-off line shows that the list scrolls
  const engine::Vec2 step = itemWrapContent_->CellSize() + itemWrapContent_->gap;
  const int perLine = itemWrapContent_->sideways ? Count() : itemWrapContent_->perLine;
  const int lines = (std::min(count + 1, Count()) + perLine - 1) / perLine;  // makes room before the next item appears
  const float free = scrollView_->View()->size.x + itemWrapContent_->gap.x - float(std::min(count, perLine)) * step.x;
  const bool scrolls = lines > kMostLines || free < 0;
  const float height = lineHeight_ + (lines > kMostLines ? kCutLines - 1 : float(lines - 1)) * step.y;
  engine::BeginTween<engine::TweenPosition>(itemPlace_, seconds, engine::Vec3{std::max(free / 2, 0.0f), itemsAt_, 0});
  engine::BeginTween<engine::TweenHeight>(&mainBG_->Node(), seconds, height);
  // Clipping would cut off the glow of the items, so it is only on while the list scrolls.
  if (const Ref<engine::Panel> panel = scrollView_->Node().Get<engine::Panel>()) panel->clip = scrolls;
  UpdateActive(scrollBar_, scrolls);
  itemWrapContent_->SetSlideArea(count, EWrapDirection::TopToB);
}

// ---- LiteObtainItemUILogic: the small version

void LiteObtainItemUILogic::LoadResource() {
  need("CloseButton").text("ID_OK").click(this, &LiteObtainItemUILogic::OnClickCloseButton);
  ObtainItemUILogic::LoadResource();
}
