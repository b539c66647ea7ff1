/*
 * Clones a stage model and plays one of two shows on it: a chest that waits for a tap, opens and
 * bursts, or a vehicle on a pedestal. The chest is a component that goes through its steps in the
 * frame update, driven by one clock, and reports the tap and the end through callbacks. The two
 * shows share the stage: a drop ends the vehicle, while a vehicle hides the chest and brings it
 * back afterwards if it was visible. Callbacks are taken out of their members before they are
 * called, so each runs once and may start the next show.
 */
#include "lobby/showroom/ChestStage.h"

#include "core/util/SceneUtil.h"
#include "engine/animation/clip.h"
#include "engine/input.h"
#include "engine/particles/system.h"
#include "engine/physics/query.h"
#include "engine/ui/tween_kinds.h"
#include "resources/ResourceSubsystem.h"
#include "scene/GameActor.h"
#include "ui/UISoundPlayer.h"
#include "ui/motion/Effects.h"

#include <algorithm>

namespace {

constexpr float kFallTime = 0.45f, kShakeEvery = 2;   // s: duration of the fall; pause before each shake
constexpr float kOpenTime = 0.7f, kBurstTime = 1.0f;  // s from the tap to the burst; duration of the burst
constexpr engine::Color kGold{1, 0.8f, 0.32f, 1}, kSilver{0.72f, 0.86f, 1, 1};
constexpr float kManySize = 1.5f;

}  // namespace

// The chest's animation, active while the chest is visible.
class ChestStage::Chest final : public engine::Component {
public:
  // Can be called in the middle of an earlier run: the old callbacks are then replaced without
  // being called, and all steps start again.
  void Drop(Burst burst, VoidFunctionCallback opened, VoidFunctionCallback tapped) {
    Hide();
    mBurst = burst;
    mOpened = std::move(opened);
    mOnTap = std::move(tapped);
    Node().SetActive(true);
    Play("baoxiang01_a");
    Effect("razi_ui_choujiang_smoke", true);
    Effect("razi_ui_choujiang_glow", true);
    mStep = Step::Waits;
    mTime = 0;
    // The first shake comes 2 s after the drop, not at once.
    mShakes = kShakeEvery;
    mTapped = mLanded = false;
  }
  // Leaves the step and the clock as they are. When the node is made active again without a new
  // drop, the chest goes on from where it stopped.
  void Hide() {
    for (const std::string_view effect : {"razi_ui_choujiang_smoke", "razi_ui_choujiang_glow",
                                          "razi_ui_choujiang_baoxiang_dakai_xian", "razi_ui_choujiang_baoxiang_dan"})
      Effect(effect, false);
    Node().SetActive(false);
  }

  void OnUpdate() override {
    mTime += engine::Time().delta;
    if (mStep == Step::Waits) {
      if (!mTapped && IsTapped()) {
        // A tap counts even while the chest is falling: one at 0.2 s is reported at once, but the
        // chest opens only when the fall ends at 0.45 s.
        mTapped = true;
        std::exchange(mOnTap, {})();
      }
      if (mTapped && mTime >= kFallTime) return PlayOpen();
      if (mTime >= kFallTime && !std::exchange(mLanded, true)) SoundReplace::PlayUISound("宝箱落下");
      if (mTime >= mShakes) {
        // Counted from the planned time and not from the current one, so the shakes stay at 2, 4,
        // 6 s however long the frames are.
        mShakes += kShakeEvery;
        Shine("baoxiang02_a");
      }
    } else if (mStep == Step::Opens && mTime >= kOpenTime) {
      mStep = Step::Bursts;
      PlayBurst();
    } else if (mStep == Step::Bursts && mTime >= kOpenTime + kBurstTime) {
      // The clock restarts when the chest opens, but not at the burst, so both times are added:
      // the end comes 0.7 + 1.0 = 1.7 s after the opening began. The step changes before the call,
      // because the callback may drop a new chest and set it back to waiting.
      mStep = Step::Open;
      std::exchange(mOpened, {})();
    }
  }

private:
  enum class Step { Waits, Opens, Bursts, Open };

  void PlayOpen() {
    mStep = Step::Opens;
    mTime = 0;
    SoundReplace::PlayUISound("军需开宝箱");
    Shine("baoxiang03_a");
  }
  void PlayBurst() {
    const auto effect = GameActor::GetGameObject(&Node(), "razi_ui_choujiang_baoxiang_dan");
    if (!effect) return;
    std::vector<Ref<engine::ParticleSystem>> systems;
    effect->Collect(systems, engine::Include::All);
    // Colour and size are set on each burst, since the same effect is used again for the next
    // chest. They come before the start, so that the first particles have them too.
    for (const auto& system : systems) system->color = system->otherColor = mBurst.gold ? kGold : kSilver;
    effect->SetLocalScale(engine::kOne * (mBurst.many ? kManySize : 1));
    UIHelper::PlayParitcle(effect, true);
  }
  void Shine(std::string_view clip) {
    Play(clip);
    Effect("razi_ui_choujiang_baoxiang_dakai_xian", true);
  }
  void Play(std::string_view clip) {
    if (const auto animation = Node().GetBelow<engine::Animation>()) animation->Play(clip);
  }
  void Effect(std::string_view name, bool play) {
    UIHelper::PlayParitcle(GameActor::GetGameObject(&Node(), name), play);
  }

  bool IsTapped() const {
    constexpr float kFar = 100;  // m
    const auto camera = Node().Root().GetBelow<engine::Camera>();
    return camera && std::ranges::any_of(engine::Module<engine::Input>().Touches(), [&](const engine::Touch& touch) {
             // Only the first frame of a touch counts, so a finger that slides onto the chest
             // doesn't open it.
             if (touch.phase != engine::TouchPhase::Began ||
                 !GameUtil::CheckScreenPosIsInViewort(camera, touch.position))
               return false;
             const engine::Ray ray = camera->ScreenRay(touch.position);
             engine::RayHit hit;
             // The ray stops at the nearest collider of this layer; it is a tap on the chest only
             // if that collider belongs to the chest's own node.
             return engine::Raycast(ray.origin, ray.direction, kFar, engine::Layers(GameActor::LAYER_BOX), &hit) &&
                    hit.collider->Node().IsBelow(Node());
           });
  }

  Burst mBurst;
  VoidFunctionCallback mOpened, mOnTap;
  Step mStep = Step::Open;
  float mTime = 0, mShakes = 0;  // s since the drop or the tap; time of the next shake
  bool mTapped = false, mLanded = false;
};

void ChestStage::Open() {
  // If the model can't be loaded, the root stays null, and the next call tries again.
  if (mRoot) return;
  const auto stage = ResourceSubsystem::LoadResourceSync<engine::NodeTemplate>("Common/Models/Baoxiangdiaoluo");
  if (!stage) return;
  mRoot = engine::Clone(*stage->Root());
  if (const auto chest = Part("baoxiang")) mChest = chest->Add<Chest>();
}

void ChestStage::Drop(Burst burst, VoidFunctionCallback opened, VoidFunctionCallback tapped) {
  Open();
  if (!mChest) return opened();  // without its model there is no chest to wait for
  // Cleared before the vehicle's show is ended. Otherwise its end would call the callback of the
  // replaced vehicle and could bring back the old chest.
  mFinished = {};
  mIsNeedShowBaoxiang = false;
  EndVehicle();
  mChest->Drop(burst, std::move(opened), std::move(tapped));
  if (const auto way = Part("Main Camera")->Get<engine::TweenPosition>()) way->Start(way->duration);
}

void ChestStage::CreateVehicle(ShowVehicleController::Show show) {
  Open();
  const auto pedestal = Part("dizuotaizi");
  if (!pedestal || !show.vehicle || !show.vehicle->VehicleData()) return show.finished();
  const auto controller = pedestal->GetOrAdd<ShowVehicleController>();
  // Ends a running show while its callback is still in place, so that its caller hears of the end.
  // After the exchange below, the new caller's callback would be called instead. The chest that
  // the old show had hidden is also back by then, so its visibility is read correctly.
  controller->ShowFinished();
  // The controller reports to this class first, which tidies the stage and then calls the caller's
  // own callback.
  mFinished = std::exchange(show.finished, {this, &ChestStage::OnVehicleFinished});
  if (mChest) {
    mIsNeedShowBaoxiang = mChest->Node().ActiveSelf();
    mChest->Hide();
  }
  UIHelper::PlayParitcle(Part("razi_ui_shangcheng_chouzhong_zaiju"), true);
  controller->CreateVehiclePreview(std::move(show));
}

void ChestStage::EndVehicle() {
  const auto pedestal = Part("dizuotaizi");
  if (const auto show = pedestal ? pedestal->Get<ShowVehicleController>() : nullptr) show->ShowFinished();
}

void ChestStage::OnVehicleFinished() {
  UIHelper::PlayParitcle(Part("razi_ui_shangcheng_chouzhong_zaiju"), false);
  if (std::exchange(mIsNeedShowBaoxiang, false) && mChest) mChest->Node().SetActive(true);
  std::exchange(mFinished, {})();
}

void ChestStage::Close() {
  // Both are emptied first, so that ending the vehicle's show neither calls the owner nor brings
  // the chest back. The root goes last, since the pedestal is looked up in it.
  mFinished = {};
  mChest = {};
  EndVehicle();                        // its title is a part of the screen, which may open again
  if (mRoot) mRoot->SetActive(false);  // hides it at once; it is destroyed at the end of the frame
  engine::Destroy(std::exchange(mRoot, {}));
}

Ref<engine::Camera> ChestStage::GetCamera() const {
  const auto eye = Part("Main Camera");
  return eye ? eye->Get<engine::Camera>() : nullptr;
}

Ref<engine::Node> ChestStage::Part(std::string_view name) const { return GameActor::GetGameObject(mRoot, name); }
