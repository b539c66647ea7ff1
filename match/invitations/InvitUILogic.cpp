#include "match/invitations/InvitUILogic.h"

#include "base/Clock.h"
#include "base/Format.h"
#include "engine/engine.h"
#include "engine/render/screen.h"
#include "engine/ui/arrange.h"
#include "engine/ui/shown.h"
#include "state/lobby/GuideDatas.h"
#include "state/lobby/unlock/FunctionUnlockManager.h"
#include "ui/ScreenTable.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/motion/TweenPlayback.h"

#include <algorithm>

class ChatMainUILogic;
class DepotMainUILogic;

namespace {

constexpr double kFoldDelay = 12;  // s until an invitation folds up
constexpr int kUnfoldTween = 1;    // tween group that unfolds it

bool MustWait() {
  // Between two new ranks, it would come and go.
  if (UISubsystem::IsVisible<DepotMainUILogic>() && FunctionUnlockManager::CelebratesRanks()) return true;
  return !GuideDatas::IsFinished() || std::ranges::any_of(ScreenTable::Ins().All(), [](const ScreenTable::Entry& one) {
    const Ref<UIBase> screen = one.invitationsWait ? UISubsystem::GetUI(*one.row.type) : nullptr;
    return screen && screen->IsVisible();
  });
}

bool IsWindow(const Ref<UIBase>& ui) {
  const auto ground = ui && ui->GetGameObject() ? ui->GetGameObject()->Get<engine::Sprite>() : nullptr;
  return ground && ground->sprite == "dim";
}

}  // namespace

void InvitUILogic::LoadResource() {
  need("SureButton").click({*this, [this](const Ref<engine::Node>&) { AcceptInvitation(std::string(mShown)); }});
  need("CancleButton").click({*this, [this](const Ref<engine::Node>&) {
                                InvitManager::Ins().DelInvitMessage(std::string(mShown));
                              }});
  need("AllButton").click(this, &InvitUILogic::ShowList);
  need("TeamFlag").click(this, &InvitUILogic::OnFlag);
  mInvitExpendUI = AddSubUI<InvitExpendUILogic>("TeamInvit");
}

void InvitUILogic::ShowUI(const Param& param) {
  Listen(InvitManager::Ins().OnChange, &InvitUILogic::ReloadDatas);
  Screen::ShowUI(param);
}
void InvitUILogic::HideUI() {
  PopAllUI();
  mShown.clear();
  Screen::HideUI();
}

void InvitUILogic::ReloadDatas() {
  const auto& all = InvitManager::Ins().ListTeamInvit();
  mListed = all.size();
  if (all.empty()) return HideUI();
  mWaits = MustWait();
  if (mWaits) {
    PopAllUI();
    for (const char* part : {"RightInvitItem", "TeamFlag", "AllButton"}) UpdateActive(part, false);
    mShown.clear();
    return;
  }
  // Shows the next invitation after the player's answer, and a new one as soon as the current one has folded up.
  const auto shown = std::ranges::find(all, mShown, &TsTeamInvitation::InvitationRoleID);
  if (shown == all.end() || (!mOpen && all.front().End > mNewest)) {
    mShown = all.front().InvitationRoleID;
    mNewest = std::max(mNewest, all.front().End);
    Unfold(UISubsystem::IsVisible<DepotMainUILogic>());  // elsewhere it would cover what the player is doing
  }
  const TsTeamInvitation& one = *std::ranges::find(all, mShown, &TsTeamInvitation::InvitationRoleID);
  UpdateLabel("ModeLabel", InvitedTo(one));
  UpdateLabel("AllButton", Format(L("ID_InvitAll"), all.size() - 1));
  UpdateActive("AllButton", mOpen && all.size() > 1);
  OtherRoles::Ins().GetOtherRoleInfo(one.InvitationRoleID, {this, &InvitUILogic::UpdateUserInfo});
}

void InvitUILogic::UpdateUserInfo(const OtherRoleInfo& who) {
  if (who.roleId != mShown) return;
  for (const char* name : {"UserName", "Captain"}) UpdateLabel(name, who.about.RoleName);
}

void InvitUILogic::Unfold(bool open) {
  mOpen = open;
  mFoldAt = Clock::Now() + kFoldDelay;
  UpdateActive("RightInvitItem", false);  // it may be folding up with the last one, whose buttons the player has read
  UpdateActive("RightInvitItem", open);
  UpdateActive("TeamFlag", !open);
  if (open) UICommonUtil::PlayTweenByTarget(Find<engine::Node>("RightInvitItem"), kUnfoldTween);
}

// Its time is over: it slides away, while the flag appears.
void InvitUILogic::Fold() {
  mOpen = false;
  UpdateActive("TeamFlag", true);
  const auto hide = [this] {
    if (!mOpen) UpdateActive("RightInvitItem", false);
  };
  UICommonUtil::PlayTweenByTarget(Find<engine::Node>("RightInvitItem"), kUnfoldTween,
                                  {.Forward = false, .isReset = false, .OnFinish = {*this, hide}});
}

// The flag stands between a title and the balances, where wide screens have room. On narrow ones it is smaller, and
// below the balances; there, bulletins run beside it on other screens than the main one. Windows leave the left corner
// free, and the chat the right one.
void InvitUILogic::PlaceFlag(bool inHall) {
  using engine::Side, engine::Vec2;
  constexpr float kWide = 1.7f;             // aspect ratio
  constexpr float kGap = 8, kFurthest = 4;  // units from the balances, and to the right of the screen's middle
  const auto anchor = Find<engine::UIAnchor>("TeamFlag");
  const auto place = Find<engine::Place>("TeamFlag");
  const Ref<UIBase> top = UISubsystem::GetTopUI();
  if (!anchor || !place || !top || !top->GetGameObject()) return;
  const bool wide = engine::Module<engine::Screen>().Aspect() >= kWide;
  const bool window = IsWindow(top) || IsWindow(top->GetSubTopUI()), chat = UISubsystem::IsTop<ChatMainUILogic>();
  const Side side = window ? Side::TopLeft : chat ? Side::TopRight : Side::Top;
  Vec2 at{14, 11}, size = wide ? Vec2{190, 50} : Vec2{150, 38};
  if (side == Side::Top && wide) {
    float end = kFurthest;
    if (const auto balances = engine::FindBelow(*top->GetGameObject(), "RoleCurrencyGrid", engine::Include::Active)) {
      const engine::Vec3 start{balances->Get<engine::Widget>()->Area().x, 0, 0};
      end = std::min(end, TransformPoint(ToCanvas(*engine::Canvas::Of(*balances), *balances), start).x - kGap);
    }
    if (end < kFurthest) size = {150, 38};  // beside many balances, a long title leaves less room
    at.x = end - size.x / 2;
  } else if (side == Side::Top) {
    at = {inHall ? -71.f : 84.f, 60};
  }
  if (anchor->side == side && anchor->offset == at && place->size == size) return;
  anchor->side = side;
  anchor->offset = at;
  place->size = size;
  engine::ArrangeSoon(*mRoot);
}

void InvitUILogic::OnUpdate(float) {
  const bool inHall = UISubsystem::IsVisible<DepotMainUILogic>();
  PlaceFlag(inHall);
  const bool leaves = std::exchange(mInHall, inHall) && !inHall;  // such as for the room of the team that they joined
  InvitManager& invitations = InvitManager::Ins();
  if (invitations.ListTeamInvit().size() != mListed) return invitations.OnChange();  // one has expired
  if (MustWait() != mWaits) return ReloadDatas();
  if (!mOpen || mWaits) return;
  UpdateFillAmount(Find<engine::Sprite>("TimeSprite"), float((mFoldAt - Clock::Now()) / kFoldDelay));
  if (Clock::Now() < mFoldAt && !leaves) return;
  Fold();
  ReloadDatas();
}

void InvitUILogic::OnFlag() {
  if (InvitManager::Ins().ListTeamInvit().size() > 1) return ShowList();
  Unfold(true);
  ReloadDatas();
}
void InvitUILogic::ShowList() { PushUIBase(mInvitExpendUI); }
