/*
 * Moves an on-screen cursor with the stick of a game pad and turns its button into touch events.
 * While `connected` is set, each Update creates the cursor if needed, handles the help picture,
 * and then moves, taps and scrolls in that order, so that a tap or a choice of list uses the
 * position of the same frame. That position isn't stored apart: the cursor's node holds it, and
 * MousePosition converts it to screen pixels. The stage sets whether the cursor shows, until
 * ShowMouse or HideMouse overrides it.
 */
#include "io/input/JoystickSubsystem.h"

#include "engine/input.h"
#include "engine/render/screen.h"
#include "engine/ui/layout.h"
#include "engine/ui/scroll/scroll_view.h"
#include "engine/ui/touch.h"
#include "io/input/GamePad.h"
#include "ui/UISubsystem.h"

#include <algorithm>

using engine::Vec2;

namespace {

constexpr int kFinger = 20;                                // finger id of the cursor; players have ten fingers
constexpr float kSlowest = 15, kFastest = 50;              // how quickly the cursor follows the stick
constexpr float kCursorSpeed = 30;                         // pixels that the cursor can move per frame
constexpr float kScrollSlowest = 10, kScrollFastest = 70;  // units per frame

engine::Input& Input() { return engine::Module<engine::Input>(); }

}  // namespace

void JoystickSubsystem::SwitchStage(StageType stage) {
  mStageTyp = stage;
  mIsShowMouse = stage != StageType_Arena && stage != StageType_Guide;
  // The triggers would otherwise go on scrolling the list that was picked in the previous stage.
  mSelectUIScroll = {};
}
void JoystickSubsystem::ShowMouse(const Ref<engine::Node>&) { mIsShowMouse = true; }
void JoystickSubsystem::HideMouse(const Ref<engine::Node>&) { mIsShowMouse = false; }

void JoystickSubsystem::Update() {
  if (!connected) return;
  // CreateMouse sets `mMouseRoot` before it loads the layout, so a layout that can't be made is
  // tried once, not in each frame; the next line then ends every Update.
  if (!mMouseRoot) CreateMouse();
  if (!mMouseTrans) return;
  mMouseTrans->SetActive(mIsShowMouse);
  // Comes before the check below, so the help opens and closes even while the cursor is hidden.
  PopHelp();
  if (!mIsShowMouse) return;
  MouseMove();
  Tap();
  Scroll();
  const bool lobby = mStageTyp != StageType_Arena && mStageTyp != StageType_Guide;
  if (lobby && Input().Released(GetJoystickRB.KeyCode)) UISubsystem::BackUIFrame();
}

void JoystickSubsystem::CreateMouse() {
  mMouseRoot = engine::Node::New("_JoystickWidget_");
  mMouseRoot->Add<engine::Canvas>()->band = engine::Band::LoadingDialog;
  engine::KeepForever(*mMouseRoot);
  const Ref<engine::Node> made = engine::Module<engine::Layouts>().Make("GamePadCursor", mMouseRoot);
  if (!made) return;
  mMouseTrans = engine::FindBelow(*made, "_Mouse_");
  mJoystickHelpBG = engine::FindBelow(*made, "_JoystickHelpBG_");
}

Vec2 JoystickSubsystem::MousePosition() const { return engine::ToScreen(*mMouseTrans); }

// The longer the stick is held, the faster the cursor moves.
void JoystickSubsystem::MouseMove() {
  const Vec2 stick{Input().Axis("Horizontal"), Input().Axis("Vertical")};
  const bool moved = !(stick == Vec2{});
  const float delta = engine::Time().delta;
  // Grows by 50 per second of holding, so it climbs from 15 to 50 in 0.7 s, and letting go resets
  // it. At 60 frames per second, a fully tilted stick moves the cursor 30 * 15 / 60 = 7.5 pixels
  // per frame at first and 25 at the end. Clamp01 below caps a slow frame at 30.
  mSpeed = moved ? engine::Clamp(mSpeed + kFastest * delta, kSlowest, kFastest) : kSlowest;
  if (!moved) return;
  const auto& screen = engine::Module<engine::Screen>();
  Vec2 at = MousePosition() + stick * (kCursorSpeed * engine::Clamp01(delta * mSpeed));
  at = {engine::Clamp(at.x, 0.f, float(screen.width)), engine::Clamp(at.y, 0.f, float(screen.height))};
  const Vec2 local = engine::FromScreen(*mMouseTrans->Parent(), at);
  mMouseTrans->SetLocalPosition({local.x, local.y, 0});
}

// Sends touch events, so that screens treat the cursor like a finger.
void JoystickSubsystem::Tap() const {
  using enum engine::TouchPhase;
  // The press is tested first, so a frame that counts as both pressed and held sends Began, not
  // Moved. Holding sends Moved in each further frame, even if the cursor rests.
  const PadButton& button = GetJoystickDownBtn;
  if (button.Down())
    Input().FeedTouch(kFinger, Began, MousePosition());
  else if (Input().Released(button.KeyCode))
    Input().FeedTouch(kFinger, Ended, MousePosition());
  else if (button())
    Input().FeedTouch(kFinger, Moved, MousePosition());
}

void JoystickSubsystem::Scroll() {
  if (GetJoystickLT.Down() || GetJoystickRT.Down()) {
    const auto shown = engine::ShownWidgets();
    // Searches from the end of the list, so of several scroll views under the cursor the last one
    // shown wins. If there is none, the earlier choice stays and the triggers keep scrolling it.
    const auto below = std::find_if(shown.rbegin(), shown.rend(), [&](const engine::ShownWidget& one) {
      const Vec2 at = engine::FromScreen(one.widget->Node(), MousePosition());
      const engine::Rect area = one.widget->Area();
      return one.widget->Node().Get<engine::ScrollView>() && at.x >= area.x && at.x <= area.x + area.width &&
             at.y >= area.y && at.y <= area.y + area.height;
    });
    if (below != shown.rend()) mSelectUIScroll = below->widget->Node().Get<engine::ScrollView>();
  }
  // 1, -1 or 0; both triggers together cancel out and also reset the speed.
  const int way = int(GetJoystickRT()) - int(GetJoystickLT());
  // Starts at 10, as 0 + 0.5 is raised to the minimum, then gains 0.5 per frame: 10.5, 11, and so
  // on up to 70 after 120 more frames. It counts frames, not time.
  mScrollMoveSpeed = way ? engine::Clamp(mScrollMoveSpeed + 0.5f, kScrollSlowest, kScrollFastest) : 0;
  if (!way || !mSelectUIScroll) return;
  const Vec2 step = mSelectUIScroll->movement == engine::Scrolling::Vertical ? Vec2{0, 1} : Vec2{1, 0};
  mSelectUIScroll->SetOffset(mSelectUIScroll->Offset() + step * (float(way) * mScrollMoveSpeed));
}

// Shows the help once per run, until the player presses the button.
void JoystickSubsystem::PopHelp() {
  if (!mJoystickHelpBG) return;
  // The first call sets the flag and shows the help; a press in that same frame doesn't close it.
  // The press that does close it isn't used up: Tap sends it as a touch as well.
  if (!std::exchange(mIsPopHelp, true))
    mJoystickHelpBG->SetActive(true);
  else if (GetJoystickDownBtn.Down())
    mJoystickHelpBG->SetActive(false);
}
