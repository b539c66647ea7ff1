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
constexpr float kFlight = 0.45f;

}  // namespace

std::vector<PublicItemData> CampPrizeItems() {
  std::vector<PublicItemData> items;
  for (const ItemCount& one : CampPrize()) items.push_back({std::uint32_t(one.id), std::uint32_t(one.count)});
  return items;
}

void WarCampJoinUILogic::LoadResource() {
  for (std::uint32_t camp = 1; camp <= mCamps.size(); ++camp) {
    need(Format("Camp{0}", camp), mCamps[camp - 1]);
    UpdateLabel(GetUIComponet<engine::Label>(mCamps[camp - 1], "CampLabel"), CampDatas::Name(camp));
    UIHelper::UpdateTexture(GetUIComponet<engine::Picture>(mCamps[camp - 1], "Emblem"), CampDatas::Emblem(camp));
  }
  need("RewardView", mRewards);
  need("JoinButton").click({*this, [](const Ref<engine::Node>&) { DepotStageEvent::SendToServerCampJoin(); }});
  mTMarkSub = GetUIGameObject(GetOwner()->GetGameObject(), "TMarkSub");
  mFlyer = GetUIGameObject(GetOwner()->GetGameObject(), "MoveCamp");
}

void WarCampJoinUILogic::ShowUI(const Param& param) {
  Listen(CampDatas::Ins().OnReceiveCampIDSelfCallback, &WarCampJoinUILogic::OnReceiveCampIDSelfCallback);
  ItemPackEvents::Ins().CheckIsCanShowObtainItemDialog = {*this, [this](const std::shared_ptr<ObtainItemData>&) {
                                                            IsPushItemUILogic |= mPlaying;
                                                            return !mPlaying;
                                                          }};
  Screen::ShowUI(param);
  mRewards->RefreshRewardItemInfo(CampPrizeItems());
  Light(0);
}

void WarCampJoinUILogic::HideUI() {
  ItemPackEvents::Ins().CheckIsCanShowObtainItemDialog = {};
  if (mStep >= 0) EndFlight();
  mStep = -1;
  Screen::HideUI();
  ShowHeldItems();
}

void WarCampJoinUILogic::ShowHeldItems() {
  if (std::exchange(IsPushItemUILogic, false)) ShowObtainItemUILogic();
}

void WarCampJoinUILogic::OnReceiveCampIDSelfCallback() {
  if (mPlaying || !CampDatas::IsCamp(CampDatas::Ins().mSelfCampID)) return;
  mPlaying = true;
  mStep = 0;
  mTimer = 0;
  UpdateActive(mTMarkSub, true);
}

void WarCampJoinUILogic::Light(std::uint32_t camp) {
  for (std::uint32_t i = 0; i < mCamps.size(); ++i)
    UpdateActive(GetUIGameObject(mCamps[i], "HighLight"), i + 1 == camp);
  constexpr int kPulses = 6;  // tween group
  if (camp) UICommonUtil::PlayTweenByTarget(mCamps[camp - 1], kPulses);
}

void WarCampJoinUILogic::OnUpdate(float deltaTime) {
  if (mStep < 0 || (mTimer -= deltaTime) > 0) return;
  mTimer = kStepTime;
  const std::uint32_t camp = std::uint32_t(mStep) % std::uint32_t(mCamps.size()) + 1;
  Light(camp);
  if (mStep++ >= kMinSteps && camp == CampDatas::Ins().mSelfCampID) Land();
}

void WarCampJoinUILogic::Land() {
  mStep = -1;
  const Ref<engine::Node> camp = mCamps[CampDatas::Ins().mSelfCampID - 1];
  UIHelper::PlayParitcle(GetUIGameObject(camp, "LandEffect"), true);
  const Ref<engine::Node> emblem = GetUIGameObject(camp, "Emblem");
  const engine::Vec3 from = emblem ? emblem->Position() : engine::Vec3{};
  After(kShowWarAfter, [this, from] {
    if (!mPlaying) return;
    if (mFlyer) {
      mFlyer->SetPosition(from);
      UIHelper::UpdateTexture(mFlyer->Get<engine::Picture>(), CampDatas::Emblem(CampDatas::Ins().mSelfCampID));
      mFlyer->SetActive(true);
    }
    if (const auto screen = RefCast<WarCampEnterUILogin>(GetOwner()); screen && screen->IsVisible())
      screen->ShowCamp(true);
  });
  After(kFlyAfter, [this] {
    if (mPlaying) Fly();
  });
}

void WarCampJoinUILogic::Fly() {
  const Ref<engine::Node> place = GetUIGameObject(GetOwner()->GetGameObject(), "CampIcon");
  if (mFlyer && mFlyer->Parent() && place)
    engine::BeginTween<engine::TweenPosition>(mFlyer, kFlight, mFlyer->Parent()->PointToLocal(place->Position()))
        ->ease = engine::Ease::CubicEaseInOut;
  After(kFlight, [this] { EndFlight(); });
}

void WarCampJoinUILogic::EndFlight() {
  mPlaying = false;
  UpdateActive(GetUIGameObject(GetOwner()->GetGameObject(), "CampIcon"), true);
  UpdateActive(mFlyer, false);
  UpdateActive(mTMarkSub, false);
  ShowHeldItems();
}
