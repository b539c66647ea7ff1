#include "lobby/main/PlayButton.h"

#include "core/setting/GamePrefs.h"
#include "core/state/GlobalDatas.h"
#include "engine/ui/arrange.h"
#include "state/lobby/GuideDatas.h"
#include "state/social/people/OtherRoles.h"
#include "tables/constants.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/motion/TweenPlayback.h"
#include "widgets/UIHelper.h"

#include <algorithm>

using engine::Node;

namespace {

constexpr int kPanelGroup = 3;  // tween group of the list of modes

// What a click on the button does directly; null if it opens the list of modes.
const MainReturn* DirectAction() {
  for (const MainReturn& way : MainEntrances::Ins().Returns())
    if (way.due()) return &way;
  return nullptr;
}

// The setting that holds which modes had a dot when the player last pressed the button.
std::string SeenKey() { return GlobalDatas::Datas().Uid + "_SeenModes"; }

// No battle starts any more then, which the player is told.
bool NewVersionComes() {
  if (Constant(OtherRow::VersionLock) == 0) return false;
  UIHelper::ShowToast({L("ID_VersionUpdating_Tips")});
  return true;
}

}  // namespace

void PlayButton::LoadUI() {
  need("PlayButton", mPlayButton).click({this, &PlayButton::OnClickPlayGame});
  mCaption = GetUIComponet<engine::Label>(mPlayButton, "Label");
  mRed = GetUIGameObject(mPlayButton, "FunctionState");
  need("MoreModes", mMoreModes).click({*this, [this](const Ref<Node>&) {
                                         if (!NewVersionComes()) SetOpen(!mOpen);
                                       }});
  need("MatchType", mMatchType);
  for (const auto& entrance : MainEntrances::Ins().All())
    if (entrance->place == MainPlace::Modes && MainEntrances::IsWritten(entrance->open)) {
      mModes.push_back(EntranceButton::New(*entrance, mMatchType));
      const auto choose = [this, mode = entrance.get()](const Ref<Node>&) {
        if (!MainEntrances::IsLocked(*mode)) CloseModes();
      };
      AddWidgetClickCallback(mModes.back()->GetItemObj(), {*this, choose});
    }
  // A click beside the panel closes it.
  need("MatchTypeMask", mMask).click({*this, [this](const Ref<Node>&) { CloseModes(); }});
  UpdateActive(mMatchType, false);
}

void PlayButton::Show() {
  OtherRoles::Ins().GetOtherRoleInfo(GlobalDatas::Datas().Uid, {*this, [this](const OtherRoleInfo& own) {
                                                                  if (own.IsGetRoleInfo)
                                                                    mBattles = own.about.battle_count;
                                                                }});
}

void PlayButton::PointFinger() {
  // The glow, too, only draws the player's eye while nothing else asks for their attention.
  UpdateActive("Glow", GuideDatas::IsFinished() && UISubsystem::IsTop<DepotMainUILogic>());
  const bool beginner = mBattles >= 0 && mBattles <= Constant(OtherRow::FingerBattles, 5);
  const bool elsewhere =
      std::ranges::any_of(MainEntrances::Ins().All(), [](const auto& one) { return MainEntrances::Beckons(*one); });
  const MainReturn* way = DirectAction();
  const bool points = beginner && !elsewhere && GuideDatas::IsFinished() && (!way || way->modes);
  mFinger.PointAt(!points ? nullptr : mOpen ? mModes.front()->GetItemObj() : mPlayButton);
}

// The button's own dot points to those of the modes until the player has pressed it.
int PlayButton::RedModes() const {
  int red = 0;
  for (std::size_t i = 0; i < mModes.size(); ++i) {
    const MainEntrance& mode = mModes[i]->Entrance();
    if (MainEntrances::IsShown(mode) && MainEntrances::IsRed(mode)) red |= 1 << i;
  }
  return red;
}

void PlayButton::Refresh() {
  for (const auto& mode : mModes) mode->Refresh();
  const int red = RedModes(), before = GamePrefs::GetIntValue(SeenKey()), seen = before & red;
  if (seen != before) GamePrefs::SetIntValue(SeenKey(), seen);
  const MainReturn* way = DirectAction();
  const bool modes = !way || way->modes;
  UpdateActive(mRed, modes && red != seen);
  UpdateLabel(mCaption, L(way ? way->text : "ID_EnterGame"));
  UpdateActive(mMoreModes, modes && Choice().size() > 1);
  if (!modes) CloseModes();
  PointFinger();
}

std::vector<const MainEntrance*> PlayButton::Choice() const {
  std::vector<const MainEntrance*> choice;
  for (const auto& mode : mModes)
    if (MainEntrances::IsShown(mode->Entrance()) && !MainEntrances::IsLocked(mode->Entrance()))
      choice.push_back(&mode->Entrance());
  return choice;
}

void PlayButton::OnClickPlayGame(Ref<Node>) {
  const MainReturn* way = DirectAction();
  if (!way || way->modes) GamePrefs::SetIntValue(SeenKey(), RedModes());
  if (NewVersionComes()) return;
  if (way) {
    CloseModes();
    return way->open();
  }
  const auto choice = Choice();
  if (choice.size() == 1) return MainEntrances::Open(*choice[0]);
  SetOpen(!mOpen);
}

void PlayButton::SetOpen(bool open) {
  if (std::exchange(mOpen, open) == open) return;
  if (open) GamePrefs::SetIntValue(SeenKey(), RedModes());
  UpdateActive(mMask, open);
  if (open) {
    UpdateActive(mMatchType, true);
    engine::ArrangeSoon(*mMatchType);  // for the modes that are visible now
  }
  UICommonUtil::PlayTweenByTarget(mMatchType, kPanelGroup,
                                  {.Forward = open,
                                   .isReset = false,
                                   .OnFinish = {*this, [this] { UpdateActive(mMatchType, mOpen); }},
                                   .isForceCallback = true});
}
