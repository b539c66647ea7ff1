/*
 * Draws reward boxes along a progress line. RewardBar::Show sorts the boxes, sets the slider from
 * Filled, gives each cell its share of the line and has BoxItemBase::Show draw the state. A tap on
 * an open box goes through the bar's handler, which checks wait, and on to the screen's OnClaim; a
 * tap on any other opens the preview. Take must run before Show, since it finds the widgets and
 * connects the cells.
 */
#include "widgets/rewards/RewardBar.h"

#include "base/Format.h"
#include "engine/particles/system.h"
#include "engine/ui/arrange.h"
#include "engine/ui/controls/slider.h"
#include "state/economy/RewardBox.h"
#include "ui/WidgetHelper.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/motion/Effects.h"
#include "ui/motion/TweenPlayback.h"
#include "widgets/UIHelper.h"

#include <algorithm>

using State = CarnivalActiveBoxState;

// ---- BoxItemBase: one box

void BoxItemBase::LoadUI() {
  AddWidgetClickCallback(RootObj, {*this, [this](const Ref<engine::Node>&) { Click(); }});
}

void BoxItemBase::Click() {
  if (mState == State::E_Open) return OnClaim(mTData.id);
  UIHelper::ShowBoxPreview(
      {.Name = mTData.name.empty() ? L("ID_OP_BoxName1") : mTData.name, .RewardInfo = mTData.rewards});
}

void BoxItemBase::Show(RewardBox box, std::int64_t progress, bool alone) {
  mTData = std::move(box);
  // Kept for Click, which goes by the state that was last drawn.
  mState = RewardBox::StateOf(mTData, progress);
  const bool open = mState == State::E_Open, claimed = mState == State::E_Opend;
  ShowGlow(open);
  UpdateActive("Red", open);
  // Progress is capped for a box alone: 7 points for a box that needs 4 read "4/4".
  UpdateLabel("ActiveValue",
              alone ? Format("{0}/{1}", std::min(progress, mTData.needs), mTData.needs) : std::to_string(mTData.needs));
  const std::string tip = open ? L("ID_OP_Receive") : claimed ? L("ID_OP_Received") : mTData.caption;
  UpdateLabel("StateTip", tip);
  UpdateActive("StateTip", !tip.empty());
  UpdateSprite("BoxButtomBg", open ? mTData.openGround : mTData.ground);
  const bool picture = !mTData.picture.empty();
  UpdateActive("BoxIcon", !picture);
  UpdateActive("BoxPicture", picture);
  if (picture) UpdateTexture("BoxPicture", mTData.picture);
  UpdateSprite("BoxIcon", mTData.icon);
  const engine::Color shade = claimed ? engine::Color{0, 0, 0, 1} : engine::Color();
  UpdateColor(Part<engine::Sprite>("BoxIcon"), shade);
  UpdateColor(Part<engine::Picture>("BoxPicture"), shade);
}

// In a screen that isn't visible yet, the effect starts when the screen opens. A running one continues: screens show
// their boxes again with each change.
void BoxItemBase::ShowGlow(bool on) {
  constexpr int kShake = 1;  // tween group
  if (!RootObj) return;
  if (on)
    UICommonUtil::PlayTweenByTarget(RootObj, kShake, {.isReset = false, .includeInactive = true});
  else
    UICommonUtil::ResetTweenByTarget(RootObj, kShake, true);
  std::vector<Ref<engine::ParticleSystem>> effects;
  RootObj->Collect(effects, engine::Include::All);
  for (const Ref<engine::ParticleSystem>& effect : effects) {
    // An effect on an inactive node isn't played now; this flag lets it start when the node
    // becomes active, or keeps it from doing so.
    effect->playOnAwake = on;
    if (!on)
      effect->Stop();
    else if (effect->Node().Active())
      effect->Play();
  }
}

// ---- RewardBar: the line with its boxes

// A section of the line, with a box at its end.
class RewardBar::Cell : public CellBase {
public:
  using CellBase::CellBase;
  void LoadUI() override { box = MakeCell<BoxItemBase>(RootObj->Child(0)); }
  void TakeShare(float share) {
    if (const auto place = RootObj->Get<engine::Place>()) place->share = share;
  }
  std::shared_ptr<BoxItemBase> box;
};

// Adds up how full each section is and divides by the length of all. With boxes at 20 and 50 and a
// progress of 35, the first section is full and the second half full: 1.5 / 2 = 0.75 at equal
// distances, (20 + 15) / 50 = 0.7 to scale. No boxes give 0.
float RewardBar::Filled(const std::vector<RewardBox>& boxes, std::int64_t progress, bool toScale) {
  float filled = 0, all = 0;
  std::int64_t before = 0;
  for (const RewardBox& box : boxes) {
    // A box that needs no more than the one before it has a section of length 0. It counts as full
    // or empty, which avoids a division by zero.
    const float needs = float(std::max<std::int64_t>(box.needs - before, 0)), share = toScale ? needs : 1;
    filled +=
        share * (needs > 0 ? std::clamp(float(progress - before) / needs, 0.0f, 1.0f) : float(progress >= box.needs));
    all += share;
    before = box.needs;
  }
  return all > 0 ? filled / all : 0;
}

void RewardBar::Take(const Ref<engine::Node>& object) {
  mRoot = object;
  mBoxes.Take(UIBinding::GetUIGameObject(mRoot, "Boxes"));
  mBoxes.OnNew([this](Cell& cell) {
    // OnClaim of the bar is looked up at the tap, so a screen may set it after Take.
    cell.box->OnClaim = {*this, [this](std::uint32_t box) {
                           if (!wait.Waits()) OnClaim(box);
                         }};
  });
}

void RewardBar::Show(std::vector<RewardBox> boxes, std::int64_t progress) {
  // Filled and the shares below measure each box from the one before, so they need ascending
  // order. Boxes with equal needs keep theirs.
  std::ranges::stable_sort(boxes, {}, &RewardBox::needs);
  UISetters::UpdateValue(UIBinding::GetUIComponet<engine::Slider>(mRoot, "Line"), Filled(boxes, progress, toScale));
  if (const auto value = UIBinding::GetUIComponet<engine::Label>(mRoot, "Value"))
    UISetters::UpdateLabel(value, std::to_string(progress));
  std::vector<float> shares;
  std::int64_t before = 0;
  // To scale, boxes at 20 and 50 get shares 20 and 30. The minimum of 1 leaves some room for a box
  // with the same needs as its neighbour.
  for (const RewardBox& box : boxes)
    shares.push_back(toScale ? std::max(1.0f, float(box.needs - std::exchange(before, box.needs))) : 1);
  const auto line = UIBinding::GetUIComponet<engine::Flow>(mRoot, "Boxes");
  // Both lists are turned together, as cells find their share by index, and only now, after the
  // steps that need ascending order.
  if (line && line->down) {  // the line is filled from the bottom
    std::ranges::reverse(boxes);
    std::ranges::reverse(shares);
  }
  mBoxes.Show(std::move(boxes), [progress, shares](Cell& cell, const RewardBox& box, int index) {
    cell.TakeShare(shares[std::size_t(index)]);
    cell.box->Show(box, progress, shares.size() == 1);
  });
  if (line) line->Reposition();
}

Ref<engine::Node> RewardBar::ValueIcon() const {
  const auto value = UIBinding::GetUIGameObject(mRoot, "Value");
  return value ? value : mRoot;
}
