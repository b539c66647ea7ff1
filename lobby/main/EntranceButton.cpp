/*
 * Turns an entrance's record into a button and keeps the two in step. New picks the layout, LoadUI
 * binds its parts and callbacks, and Refresh then asks MainEntrances for the current state each
 * time, so nothing about visibility, lock or dot is decided here. Clicks go back to
 * MainEntrances::Open.
 */
#include "lobby/main/EntranceButton.h"

#include "base/Format.h"
#include "engine/ui/layout.h"
#include "engine/ui/touch.h"
#include "resources/looks/Players.h"
#include "tables/rows_guide.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/tips/HeldTip.h"

using engine::Node;

std::shared_ptr<EntranceButton> EntranceButton::New(const MainEntrance& entrance, const Ref<Node>& box) {
  auto& layouts = engine::Module<engine::Layouts>();
  const char* const common = entrance.place == MainPlace::Options  ? "MainSign"
                             : entrance.place == MainPlace::Offers ? "MainOffer"
                             : entrance.place == MainPlace::Modes  ? "MainMode"
                                                                   : "MainButton";
  // A layout named like the entrance wins over the common one of its place.
  const Ref<Node> object = layouts.Make(layouts.Exists(entrance.name) ? entrance.name : common, box);
  if (object) object->name = entrance.name;
  return MakeCell<EntranceButton>(object, entrance);
}

void EntranceButton::LoadUI() {
  find("FunctionState", mRed);
  find("Lock", mLock);
  find("Icon", mIcon);
  find("Label", mLabel);
  if (!mEntrance.text.empty()) find("Label").text(mEntrance.text);
  const std::string sign = Format("main.{0}", mEntrance.name);
  if (const auto icon = RefCast<engine::Sprite>(mIcon)) UpdateSprite(icon, sign);
  if (mEntrance.place == MainPlace::Options) NameSign(RootObj, sign, L(mEntrance.text));
  if (const StdFunctionOpen* row = GetMetaData<StdFunctionOpen>(int(mEntrance.function)))
    UpdateLabel(GetUIComponet<engine::Label>(RootObj, "UnlockLabel"), UICommonUtil::UnlocksAtRank(row->level));
  AddWidgetClickCallback(RootObj, {this, &EntranceButton::OnClick});
  // Without an explanation no hover callback is attached, which is why OnHover can call hint()
  // unchecked.
  if (!mEntrance.hint) return;
  UIBinding::AddWidgetHoverCallback(RootObj, {this, &EntranceButton::OnHover});
  UIEventListener::Get(RootObj)->onTooltip += {this, &EntranceButton::OnHover};  // for fingers
}

// The explanation would stay in front of what the click opens, until the mouse moves away.
void EntranceButton::OnClick(Ref<Node>) {
  UpdateActive(mHint, false);
  MainEntrances::Open(mEntrance);
}

// The hint is made at the first hover and kept; later ones fill and place it again, so a changed
// text shows up.
void EntranceButton::OnHover(Ref<Node>, bool over) {
  if (!over) return void(UpdateActive(mHint, false));
  // In the canvas, since lists would cut it off.
  if (!mHint) mHint = engine::Module<engine::Layouts>().Make("MainHint", &engine::Canvas::Of(*RootObj)->Node());
  UpdateActive(mHint, true);
  UpdateLabel(GetUIComponet<engine::Label>(mHint, "Text"), mEntrance.hint());
  HeldTip::Place(mHint, RootObj, TipsType::Tip_Bottom);
}

bool EntranceButton::Refresh(bool hasRoom) {
  const bool changed = UpdateActive(RootObj, hasRoom && MainEntrances::IsShown(mEntrance));
  // A hidden button skips the rest: its red, beckons and tick functions aren't asked. The result
  // still tells that it has just gone.
  if (!RootObj || !RootObj->ActiveSelf()) return changed;
  // A locked button is only dimmed and stays clickable; MainEntrances::Open then answers with the
  // unlock prompt.
  const bool locked = MainEntrances::IsLocked(mEntrance);
  UpdateActive(mLock, locked);
  for (const auto& widget : {mIcon, mLabel}) UpdateAlpha(widget, locked ? 0.4f : 1);
  UpdateActive(mRed, MainEntrances::IsRed(mEntrance));
  // Repeating this is cheap, since PointAt returns early while the target stays the same; null
  // takes the finger away.
  mFinger.PointAt(MainEntrances::Beckons(mEntrance) ? RootObj : nullptr);
  if (mEntrance.tick) mEntrance.tick(RootObj);
  return changed;
}
