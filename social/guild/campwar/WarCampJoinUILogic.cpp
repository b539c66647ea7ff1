/*
 * Lets the player join, and plays the server's choice as an animation. The button only sends a
 * request; the answer arrives in OnReceiveCampIDSelfCallback and starts the light, which OnUpdate
 * moves until Land stops it. Land then schedules the change to the members' panel and, a little
 * later, Fly, after which EndFlight cleans up. step_ covers only the running light, but playing_
 * the whole animation, and the delayed steps check it because the player may have left.
 */
#include "social/guild/campwar/WarCampJoinUILogic.h"

#include "base/Format.h"
#include "engine/ui/tween_kinds.h"
#include "resources/GamePathHelper.h"
#include "rules/social/CampRules.h"
#include "social/guild/campwar/WarCampEnterUILogin.h"
#include "state/garage/items/ItemPackMessages.h"
#include "state/social/guild/campwar/CampDatas.h"
#include "ui/WidgetHelper.h"
#include "ui/motion/Effects.h"
#include "ui/motion/TweenPlayback.h"
#include "widgets/obtain/ObtainQueue.h"

#include <utility>

namespace {

constexpr int kMinSteps = 6;  // steps of the light: twice over all camps
constexpr float kStepTime = 0.15f;
// Seconds after the light has stopped.
constexpr double kShowWarAfter = 1.15, kFlyAfter = 1.35;
// The emblem flies for this long, and EndFlight is due after the same time.
constexpr float kFlight = 0.45f;

}  // namespace

std::vector<PublicItemData> CampPrizeItems() {
  std::vector<PublicItemData> items;
  for (const ItemCount& one : CampPrize()) items.push_back({std::uint32_t(one.id), std::uint32_t(one.count)});
  return items;
}

void WarCampJoinUILogic::LoadResource() {
  // Camps count from 1, as in the node names and in CampDatas, but the array from 0. Light and
  // Land shift by one as well.
  for (std::uint32_t camp = 1; camp <= camps_.size(); ++camp) {
    need(Format("Camp{0}", camp), camps_[camp - 1]);
    UpdateLabel(GetUIComponet<engine::Label>(camps_[camp - 1], "CampLabel"), CampDatas::Name(camp));
    UIHelper::UpdateTexture(GetUIComponet<engine::Picture>(camps_[camp - 1], "Emblem"), CampDatas::Emblem(camp));
  }
  need("RewardView", rewards_);
  // Nothing moves yet: the panel waits until the server has named a camp.
  need("JoinButton").click({*this, [](const Ref<engine::Node>&) { DepotStageEvent::SendToServerCampJoin(); }});
  // Both are looked up under the whole screen and not this panel, since they are still in use
  // after ShowCamp has hidden it.
  tMarkSub_ = GetUIGameObject(GetOwner()->GetGameObject(), "TMarkSub");
  flyer_ = GetUIGameObject(GetOwner()->GetGameObject(), "MoveCamp");
}

void WarCampJoinUILogic::ShowUI(const Param& param) {
  Listen(CampDatas::Ins().OnReceiveCampIDSelfCallback, &WarCampJoinUILogic::OnReceiveCampIDSelfCallback);
  // While the animation plays, this refuses the dialog of obtained items and notes that one was
  // due, so that ShowHeldItems can open it later.
  ItemPackEvents::Ins().CheckIsCanShowObtainItemDialog = {*this, [this](const std::shared_ptr<ObtainItemData>&) {
                                                            isPushItemUILogic_ |= playing_;
                                                            return !playing_;
                                                          }};
  Screen::ShowUI(param);
  rewards_->RefreshRewardItemInfo(CampPrizeItems());
  Light(0);
}

void WarCampJoinUILogic::HideUI() {
  ItemPackEvents::Ins().CheckIsCanShowObtainItemDialog = {};
  // With the light still running, the animation is cut off here. After Land step_ is -1, and this
  // panel is hidden as part of the animation; playing_ then has to stay true, or Fly would never
  // start.
  if (step_ >= 0) EndFlight();
  step_ = -1;
  Screen::HideUI();
  ShowHeldItems();
}

void WarCampJoinUILogic::ShowHeldItems() {
  // Both HideUI and EndFlight come here. The exchange clears the note, so the dialog opens once.
  if (std::exchange(isPushItemUILogic_, false)) ShowObtainItemUILogic();
}

void WarCampJoinUILogic::OnReceiveCampIDSelfCallback() {
  // A repeated message doesn't restart the animation, and an id that is no camp doesn't start it.
  if (playing_ || !CampDatas::IsCamp(CampDatas::Ins().mSelfCampID)) return;
  playing_ = true;
  step_ = 0;
  timer_ = 0;
  UpdateActive(tMarkSub_, true);
}

void WarCampJoinUILogic::Light(std::uint32_t camp) {
  // For camp 0 no i + 1 matches, so all lights go out. The check below then keeps camp - 1 from
  // leaving the array.
  for (std::uint32_t i = 0; i < camps_.size(); ++i)
    UpdateActive(GetUIGameObject(camps_[i], "HighLight"), i + 1 == camp);
  constexpr int kPulses = 6;  // tween group
  if (camp) UICommonUtil::PlayTweenByTarget(camps_[camp - 1], kPulses);
}

void WarCampJoinUILogic::OnUpdate(float deltaTime) {
  if (step_ < 0 || (timer_ -= deltaTime) > 0) return;
  timer_ = kStepTime;
  // Steps 0, 1, 2, 3 light camps 1, 2, 3, 1. From step 6 on the light may stop: at step 6 for camp
  // 1, 7 for camp 2 and 8 for camp 3. Camp 2 is thus reached with the eighth light, about 1.05
  // seconds after the first.
  const std::uint32_t camp = std::uint32_t(step_) % std::uint32_t(camps_.size()) + 1;
  Light(camp);
  // The increment comes before the call, so it can't overwrite the -1 that Land stores.
  if (step_++ >= kMinSteps && camp == CampDatas::Ins().mSelfCampID) Land();
}

void WarCampJoinUILogic::Land() {
  step_ = -1;
  // The index is valid because OnUpdate calls this only when the lit camp, 1 to 3, equals
  // mSelfCampID.
  const Ref<engine::Node> camp = camps_[CampDatas::Ins().mSelfCampID - 1];
  UIHelper::PlayParitcle(GetUIGameObject(camp, "LandEffect"), true);
  const Ref<engine::Node> emblem = GetUIGameObject(camp, "Emblem");
  // The starting place is read now and copied into the delayed step, which moves the flying emblem
  // there just before this panel gives way to the other.
  const engine::Vec3 from = emblem ? emblem->Position() : engine::Vec3{};
  After(kShowWarAfter, [this, from] {
    if (!playing_) return;
    if (flyer_) {
      flyer_->SetPosition(from);
      UIHelper::UpdateTexture(flyer_->Get<engine::Picture>(), CampDatas::Emblem(CampDatas::Ins().mSelfCampID));
      flyer_->SetActive(true);
    }
    if (const auto screen = RefCast<WarCampEnterUILogin>(GetOwner()); screen && screen->IsVisible())
      screen->ShowCamp(true);
  });
  // This has to come after the step above, which shows the panel with the emblem's destination.
  // The gap is 0.2 seconds.
  After(kFlyAfter, [this] {
    if (playing_) Fly();
  });
}

void WarCampJoinUILogic::Fly() {
  const Ref<engine::Node> place = GetUIGameObject(GetOwner()->GetGameObject(), "CampIcon");
  // The tween moves the emblem within its parent, so the destination is converted to the parent's
  // coordinates. If a node is missing there is no flight, but EndFlight still comes and frees the
  // touches.
  if (flyer_ && flyer_->Parent() && place)
    engine::BeginTween<engine::TweenPosition>(flyer_, kFlight, flyer_->Parent()->PointToLocal(place->Position()))
        ->ease = engine::Ease::CubicEaseInOut;
  After(kFlight, [this] { EndFlight(); });
}

void WarCampJoinUILogic::EndFlight() {
  // Can be called at any time, even without an animation, as the screen does when it hides. It
  // must show CampIcon again, because the members' panel hides it when it opens during the
  // animation.
  playing_ = false;
  UpdateActive(GetUIGameObject(GetOwner()->GetGameObject(), "CampIcon"), true);
  UpdateActive(flyer_, false);
  UpdateActive(tMarkSub_, false);
  ShowHeldItems();
}
