/*
 * Lets the player drag and scale the battle's controls on a screen of their own and stores the
 * result in GamePrefs. LoadResource collects the controls in mControls; after each opening, the
 * first update calls Begin, which notes the places of the layout and applies the stored ones.
 * Drags and the slider then change a control and mark it as changed, and SavePos writes the marked
 * ones. The handlers know a control by its index in mControls, so that list must not be reordered.
 */
#include "battle/hud/ArenaCustomFuncPosUI.h"

#include "base/Format.h"
#include "battle/hud/ArenaBattleUI.h"
#include "battle/hud/BattleActions.h"
#include "core/setting/GamePrefs.h"
#include "core/setting/GameSetting.h"
#include "engine/render/screen.h"
#include "engine/ui/controls/slider.h"
#include "engine/ui/touch.h"
#include "ui/UISubsystem.h"
#include "ui/controls/CanvasEventListener.h"
#include "ui/controls/CustomPosition.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"

#include <algorithm>

using engine::Vec2;

namespace {

constexpr float kMinScale = 0.5f, kMaxScale = 1.5f;
// A mark that no real place can equal. Begin replaces it with the place that the layout has given.
constexpr engine::Vec3 kUnread{-1e9f, 0, 0};  // the layout hasn't placed the control yet

// The driving controls, which consist of several buttons. All others are in the table of BattleActions.
constexpr struct {
  // The key for the stored place, then where to find the control. The parent is needed because
  // both driving controls have children of the same names.
  const char *type, *parent, *child;
} kPads[] = {
    {"C_Joystick", "Joystick", "JoystickPad"},
    {"C_J_ShiftLeft", "Joystick", "ShiftLeftButton"},
    {"C_J_ShiftRight", "Joystick", "ShiftRightButton"},
    {"C_Joystick_Free", "JoystickFree", "JoystickPad"},
    {"C_J_ShiftLeft_Free", "JoystickFree", "ShiftLeftButton"},
    {"C_J_ShiftRight_Free", "JoystickFree", "ShiftRightButton"},
};

// The battle itself places the scope's button, on the side that the player has chosen.
bool IsScope(std::string_view type) { return type == BattleActions::Of(BattleAction::Scope).place; }

Vec2 ScreenSize() {
  const auto& screen = engine::Module<engine::Screen>();
  return {float(screen.width), float(screen.height)};
}

}  // namespace

void ArenaCustomFuncPosUI::LoadResource() {
  // Without this the first update would take the size for a new one and put off Begin by a frame.
  mWindow = ScreenSize();
  const Ref<engine::Node> controls = GetUIGameObject(mRoot, "Controls");
  // Actions without a place have no control that can be moved.
  for (const BattleActionRow& row : BattleActions::All())
    if (row.place) AddControl(row.place, GetUIGameObject(controls, row.button));
  for (const auto& one : kPads) AddControl(one.type, GetUIGameObject(GetUIGameObject(mRoot, one.parent), one.child));
  constexpr std::pair<const char*, const char*> kIcons[] = {
      {"FireButton", "tp_kaihuo_0"}, {"SkillButton1", "tp_kaihuo_3"}, {"SkillButton2", "tp_kaihuo_5"}};
  for (const auto& [button, icon] : kIcons)
    UISetters::UpdateSprite(GetUIComponet<engine::Sprite>(GetUIGameObject(mRoot, button), "Icon"), icon);
  // The abilities 1 to 5 are on SkillButton3 to SkillButton7, as the first two skill buttons get
  // icons above.
  for (int ability = 1; ability <= 5; ++ability)
    UISetters::UpdateLabel(GetUIGameObject(mRoot, "SkillButton" + std::to_string(ability + 2)), "CDText",
                           std::to_string(ability));
  need("PitchOnBG", mPitchOnBG);
  need("Tools", mTools);
  need("BtnScaleScrollbar", mBtnScaleScrollbar);
  if (mBtnScaleScrollbar) mBtnScaleScrollbar->onChange += {this, &ArenaCustomFuncPosUI::ScrollbarValueChanged};
  need("RestButton").click(this, &ArenaCustomFuncPosUI::OnClickReset);
  need("SaveButton").click(this, &ArenaCustomFuncPosUI::OnClickSave);
  ClosesWith("CloseButton", &ArenaCustomFuncPosUI::OnClickCloseButton);
}

// A control is dragged as a whole, so the touch areas of its buttons are disabled.
void ArenaCustomFuncPosUI::AddControl(const char* type, const Ref<engine::Node>& control) {
  if (!control) return;
  std::vector<Ref<engine::TouchArea>> areas;
  control->Collect(areas, engine::Include::All);
  // Only an area on the control's own node stays enabled. One on a child would catch the finger,
  // and the control wouldn't move.
  for (const auto& area : areas) area->SetEnabled(&area->Node() == control.get());
  UpdateActive(GetUIGameObject(control, "Key"), false);
  // The handlers keep the index and not a pointer, since the vector may move its elements as it
  // grows.
  const std::size_t index = mControls.size();
  mControls.push_back({.type = type, .control = control, .original = kUnread});
  const auto listener = CanvasEventListener::Get(control);
  listener->onDown += {*this, [this, index](Ref<engine::Node>, int, Vec2 pixel) {
                         // The distance from the finger to the centre is kept, so the control
                         // doesn't jump below the finger. With the centre at (500, 300) and a
                         // press at (510, 290) it is (-10, 10); a drag to (610, 290) then asks for
                         // (600, 300).
                         mControls[index].grip = engine::ToScreen(*mControls[index].control) - pixel;
                         Choose(index);
                       }};
  listener->onDrag += {*this, [this, index](Ref<engine::Node>, int, Vec2 pixel) { OnDrag(index, pixel); }};
}

void ArenaCustomFuncPosUI::ShowUI(const Param& param) {
  mCover.emplace(BattleCover::kStopsAndHides);
  UIBase::ShowUI(param);
  // Makes Begin read the stored places again at each opening, so changes that weren't saved the
  // last time are dropped.
  mBegun = false;
  UpdateActive(GetUIGameObject(mRoot, "Joystick"), GameSetting::AutoManualControl());
  UpdateActive(GetUIGameObject(mRoot, "JoystickFree"), !GameSetting::AutoManualControl());
}
void ArenaCustomFuncPosUI::HideUI() {
  mCover.reset();
  UIBase::HideUI();
}

// Runs in the first frame after opening, when the layout has placed all controls.
void ArenaCustomFuncPosUI::Begin() {
  ArenaBattleUI::PlaceScope(GetUIGameObject(mRoot, BattleActions::Of(BattleAction::Scope).button));
  for (CustomPosInfo& one : mControls) {
    // The original is read once per window size, because later the control may already stand at
    // the player's place. The scope is the exception: its standard place depends on the chosen
    // side, which may have changed since the last opening.
    if (one.original == kUnread || IsScope(one.type)) one.original = one.control->LocalPosition();
    one.Read();
    // Brings a stored place that can't be reached back into view. This doesn't mark the control as
    // changed, so by itself it isn't saved.
    UICommonUtil::SetCustomFunScreenPos(one.control, Reachable(engine::ToScreen(*one.control)));
  }
  const auto trigger = std::ranges::find(mControls, std::string_view("C_Fire"), &CustomPosInfo::type);
  Choose(trigger == mControls.end() ? 0 : std::size_t(trigger - mControls.begin()));
}

// When the window has changed, maybe since the last time that this was open, the layout puts all controls back before
// the next frame.
bool ArenaCustomFuncPosUI::WindowChanged() {
  const Vec2 window = ScreenSize();
  if (std::exchange(mWindow, window) == window) return false;
  // All originals belong to the old size. The caller skips the rest of this frame, and Begin reads
  // them anew in the next one.
  for (CustomPosInfo& one : mControls) one.original = kUnread;
  mBegun = false;
  return true;
}

void ArenaCustomFuncPosUI::OnUpdate(float) {
  if (WindowChanged()) return;
  if (!std::exchange(mBegun, true)) Begin();
  if (mControls.empty() || !mPitchOnBG) return;
  const CustomPosInfo& chosen = mControls[mChosen];
  const auto widget = chosen.control->Get<engine::Widget>();
  const auto frame = mPitchOnBG->Get<engine::Widget>();
  UpdateActive(mPitchOnBG, chosen.control->Active());
  if (!widget || !frame) return;
  constexpr float kRim = 10;
  // The widget's size doesn't include its scale, so it is multiplied here. The rim adds 5 on each
  // side: a control 120 wide at a scale of 1.5 gets a frame of 190.
  frame->size = widget->size * chosen.scale + Vec2{kRim, kRim};
  mPitchOnBG->SetPosition(chosen.control->Position());
}

// ---- CustomPosInfo: one control

void ArenaCustomFuncPosUI::CustomPosInfo::Read() {
  const auto stored = UICommonUtil::GetCustomFuncScreenPos(type);
  scale = stored ? stored->scale : 1;
  changed = false;
  // Goes back to the layout's place first, so that a control without a stored entry ends there
  // with a scale of 1. A stored position overrides it at the end.
  control->SetLocalPosition(original);
  control->SetLocalScale(engine::kOne * scale);
  if (stored) UICommonUtil::SetCustomFunScreenPos(control, stored->position);
}

void ArenaCustomFuncPosUI::CustomPosInfo::Save() {
  // The position is stored as a share of the screen, so it also fits another size: (960, 270) on
  // 1920 x 1080 gives 0.5 and 0.25. A dash separates the numbers, so none may be negative;
  // Reachable ensures this for the position.
  const Vec2 at = engine::ToScreen(*control), screen = ScreenSize();
  GamePrefs::SetStringValue(type,
                            Format("{0}-{1}-{2}", float(int(at.x)) / screen.x, float(int(at.y)) / screen.y, scale));
  changed = false;
}

void ArenaCustomFuncPosUI::Choose(std::size_t index) {
  mChosen = index;
  if (mBtnScaleScrollbar) mBtnScaleScrollbar->SetValue(mControls[index].scale - kMinScale);
  // Adding 0.5 before the cut rounds to the nearest percent. Otherwise a float just below 1.15
  // would show as 114%.
  UpdateLabel("BtnScaleRatio", Format("{0}%", int(mControls[index].scale * 100 + 0.5f)));
}

void ArenaCustomFuncPosUI::OnDrag(std::size_t index, Vec2 pixel) {
  mControls[index].changed = true;
  UICommonUtil::SetCustomFunScreenPos(mControls[index].control, Reachable(pixel + mControls[index].grip));
}

// The next place for a control's centre, in pixels, that is on the screen and not below the tools, which take all
// touches.
Vec2 ArenaCustomFuncPosUI::Reachable(Vec2 centre) const {
  const Vec2 screen = ScreenSize();
  centre = {std::clamp(centre.x, 0.f, screen.x), std::clamp(centre.y, 0.f, screen.y)};
  const auto tools = mTools ? mTools->Get<engine::Widget>() : nullptr;
  if (!tools) return centre;
  const engine::Rect area = tools->Area();
  const Vec2 low = engine::ToScreen(*mTools, {area.x, area.y}),
             high = engine::ToScreen(*mTools, {area.x + area.width, area.y + area.height});
  // The tools are taken to reach the edge of the screen, so their far side isn't tested. If they
  // span x from 600 to 1300 and begin at y = 900, a centre at (800, 1000) moves to (800, 900),
  // while (500, 1000) stays.
  if (centre.x > low.x && centre.x < high.x && centre.y > low.y) centre.y = low.y;
  return centre;
}

void ArenaCustomFuncPosUI::ScrollbarValueChanged(float value) {
  CustomPosInfo& chosen = mControls[mChosen];
  const float scale = kMinScale + (kMaxScale - kMinScale) * std::clamp(value, 0.f, 1.f);
  // A call that repeats the present scale ends here. Otherwise merely choosing a control could
  // mark it as changed.
  if (scale == chosen.scale) return;
  chosen.changed = true;
  chosen.scale = scale;
  chosen.control->SetLocalScale(engine::kOne * scale);
  UpdateLabel("BtnScaleRatio", Format("{0}%", int(scale * 100 + 0.5f)));
}

// ---- all controls

// Saves only changed controls. The layout continues to place the others, on a screen of any size.
void ArenaCustomFuncPosUI::SavePos() {
  for (CustomPosInfo& one : mControls)
    if (one.changed) one.Save();
  GamePrefs::SaveGamePrefs();
}

void ArenaCustomFuncPosUI::ResetPos() {
  for (CustomPosInfo& one : mControls) {
    // Must be asked before the key is cleared. Read then finds no entry and returns to the
    // layout's place, which Save writes down for controls that had one. The scope's key stays
    // cleared, as the battle has its own rule for the standard place.
    const bool kept = GamePrefs::HasPrefsType(one.type) && !IsScope(one.type);
    GamePrefs::ClearKey(one.type);
    one.Read();
    if (kept) one.Save();  // so that the running battle moves it back, too
  }
  GamePrefs::SaveGamePrefs();
  // Brings the slider and the percentage into line with the scale, which has just gone back to 1.
  Choose(mChosen);
}

void ArenaCustomFuncPosUI::OnClickSave() {
  UIHelper::PushDialog({.Desc = L("ID_CustomKey_Save_Desc"),
                        .OKStr = L("ID_OK"),
                        .OKCallback = {this, &ArenaCustomFuncPosUI::SavePos},
                        .CancelStr = L("ID_Cancel")});
}
void ArenaCustomFuncPosUI::OnClickReset() {
  UIHelper::PushDialog({.Desc = L("ID_CustomKey_Reset_Desc"),
                        .OKStr = L("ID_OK"),
                        .OKCallback = {this, &ArenaCustomFuncPosUI::ResetPos},
                        .CancelStr = L("ID_Cancel")});
}
void ArenaCustomFuncPosUI::OnClickCloseButton() {
  // Asks only if something would be lost. OK saves and closes, Cancel closes without saving, and
  // the empty CloseCallback leaves this screen open with its changes.
  if (std::ranges::none_of(mControls, &CustomPosInfo::changed)) return UISubsystem::CloseUI(this);
  const auto close = [this] { UISubsystem::CloseUI(this); };
  UIHelper::PushDialog({.Desc = L("ID_CustomKey_Esc_Save"),
                        .OKStr = L("ID_OK"),
                        .OKCallback = {*this,
                                       [this, close] {
                                         SavePos();
                                         close();
                                       }},
                        .CancelStr = L("ID_Cancel"),
                        .CancelCallback = {*this, close},
                        .CloseCallback = VoidFunctionCallback()});
}
