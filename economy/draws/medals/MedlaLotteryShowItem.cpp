/*
 * Shows one box of the medal draw's board and the balls that fly over it. Show stores the box and
 * its place, and ShowParts then picks one of three looks: prize, medal or closed box. The
 * animations set the look first, then play a tween group and pass the caller's callback on, so the
 * caller decides the next step. MedalBallTurn launches one ball per target together and reports
 * once.
 */
#include "economy/draws/medals/MedlaLotteryShowItem.h"

#include "engine/ui/tween_kinds.h"
#include "ui/motion/TweenPlayback.h"

namespace {
constexpr int kFlight = 1, kReveal = 2;  // tween groups
}

void MedlaLotteryShowItem::LoadUI() {
  need("PublicItem", mPublicItem);
  AddWidgetClickCallback(RootObj, {*this, [this](const Ref<engine::Node>&) {
                                     if (!mTData.mIsOpen) OnClick(mTData);
                                   }});
}

void MedlaLotteryShowItem::Show(const MedalLotteryBoxInfo& box, engine::Vec3 place, bool chosen) {
  mTData = box;
  mPlace = place;
  UpdatePosition(RootObj, place);
  // MedalPosAni moves this part off the box, so it has to go back to zero before the box is shown
  // again.
  UpdatePosition(Part<engine::Node>("Ani"), {});
  mPublicItem->Init(ItemData::CreatItemData(box.mItemID, box.mItemCount));
  ShowParts(box.mIsOpen, false);
  ShowChosen(chosen);
}

void MedlaLotteryShowItem::ShowParts(bool prize, bool medal) {
  UpdateActive("Ani", prize || medal);
  mPublicItem->SetActive(prize && mPublicItem->ItemUIdata());  // an older game may not know the prize
  UpdateActive("MedalSpr", medal);
  UpdateActive("Box", !prize && !medal);
}

void MedlaLotteryShowItem::ShowLotteryAni(const VoidFunctionCallback& done) {
  ShowParts(true, false);
  UIHelper::PlayTweenWithGroup(RootObj, kReveal, done);
}

void MedlaLotteryShowItem::MedalPosAni(engine::Vec3 centre, const VoidFunctionCallback& done) {
  ShowParts(false, true);
  const auto tween = Part<engine::Node>("Ani")->Get<engine::TweenPosition>();
  // Without a tween the caller still gets its callback, or its sequence would stop here.
  if (!tween) return done();
  // The tween is relative to the box: with a place of {100, 50} and a centre of {0, 0} it ends at
  // {-100, -50}.
  UIHelper::SetTweenPosition(tween, {}, centre - mPlace);
  UIHelper::PlayTweenWithGroup(RootObj, kFlight, {*this, [this, done] {
                                                    UpdateActive("Ani", false);
                                                    done();
                                                  }});
}

void MedlaLotteryShowItem::OpenBox() { ShowLotteryAni({}); }

// ---- MedalBallTurn: the balls

class MedalBallTurn::Ball : public LooseCell<> {
public:
  using LooseCell<>::LooseCell;
  void Fly(engine::Vec3 from, engine::Vec3 to, const VoidFunctionCallback& done) {
    UpdatePosition(RootObj, from);
    const auto tween = RootObj->Get<engine::TweenPosition>();
    if (!tween) return done();
    UIHelper::SetTweenPosition(tween, from, to);
    GameUtil::PlayForwardTweenAnimation(tween, done);
  }
};

void MedalBallTurn::StartBallAni(std::vector<engine::Vec3> targets, engine::Vec3 centre, VoidFunctionCallback done) {
  // No ball would carry the callback for an empty list, so it runs at once.
  if (targets.empty()) return done();
  const int last = int(targets.size()) - 1;
  CellHolder::Show(
      last + 1, [](const Ref<engine::Node>& object) -> std::shared_ptr<IUIWrapItem> { return MakeCell<Ball>(object); },
      [=](IUIWrapItem& ball, int index) {
        // Only the ball with the highest index reports; with three targets that is index 2.
        static_cast<Ball&>(ball).Fly(centre, targets[std::size_t(index)],
                                     index == last ? done : VoidFunctionCallback());
      },
      {});
}

void MedalBallTurn::RevertAni() { CellHolder::Show(0, nullptr, {}, {}); }
