/*
 * Runs a popup menu of actions on one player. LoadUI binds the buttons once; Open then stores the
 * role, decides which buttons apply, and places the box beside the tapped object. A click closes
 * the box first and then does its work with the stored role, in some cases after a confirming
 * dialog. The box opened last is kept in shared state, through which InFront finds it without
 * knowing the screen that owns it.
 */
#include "widgets/people/PlayerOperateBox.h"

#include "base/Format.h"
#include "core/stage/StageSubsystem.h"
#include "core/state/GlobalConfig.h"
#include "core/state/RunDatas.h"
#include "engine/ui/touch.h"
#include "state/match/FightInfo.h"
#include "state/social/people/FriendDataManager.h"
#include "state/social/people/OtherRoles.h"
#include "state/social/people/PeopleRequests.h"
#include "state/social/people/PersonName.h"
#include "tables/rows_social.h"
#include "tables/store.h"
#include "ui/ScreenTable.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/motion/TweenPlayback.h"
#include "widgets/UIHelper.h"
#include "widgets/people/TitleHeadControl.h"

#include <algorithm>

class ChatMainUILogic;
class UserInfoUILogic;

namespace {

// Null if the role has no friend entry, the entry has no fight, or CanBeWatched refuses it. The
// result points into the friend's data, so use it at once, as both callers do, and don't store it.
const PROTO_FRIEND::TFightInfo* FightOf(const std::string& role) {  // a battle that can be watched
  const PROTO_FRIEND::TFriendInfo* one = FriendDataManager::Ins().GetFriendData(role);
  return one && one->fightInfo && CanBeWatched(*one->fightInfo) ? &*one->fightInfo : nullptr;
}

// Shared by the boxes of all screens: Open writes it and InFront reads it. Close leaves it set, so
// a value here doesn't mean that a menu is visible.
struct OpenMenu : RunDatas<OpenMenu> {
  Ref<PlayerOperateBox> menu;
};

// Looks the fight up anew instead of relying on the check that made WatchButton visible in Open.
void Watch(const std::string& role) {
  if (const auto* fight = FightOf(role))
    PeopleEvents::Ins().watch(role, *fight);
  else
    UIHelper::ShowToast({L("ID_FightIsOver")});  // it has ended while the dialog was open
}

}  // namespace

// The click is bound once, in LoadUI, and passes on whichever entry ReloadDatas stored last, so a
// cell can be refilled without binding it again.
class PlayerOperateButton : public Cell<PlayerOperateBox::Further> {
public:
  using Cell<PlayerOperateBox::Further>::Cell;
  void LoadUI() override {
    need("FurtherButton").click({*this, [this](const Ref<engine::Node>&) { OnTap(mTData); }});
  }
  void ReloadDatas(PlayerOperateBox::Further shown) override {
    mTData = std::move(shown);
    UpdateLabel(Find<engine::Button>("FurtherButton"), L(mTData.text));
  }
  Callback<void(const PlayerOperateBox::Further& chosen)> OnTap;
};

void PlayerOperateBox::LoadUI() {
  // Closes before it works, so that a screen or dialog opened by the work doesn't have the menu
  // still open beneath it. The work reads mRoleId at the click, which is why binding once is
  // enough for all later players.
  const auto button = [this](const char* name, auto&& work) {
    need(name).click({*this, [this, work](const Ref<engine::Node>&) {
                        Close();
                        work();
                      }});
  };
  // A tap on the mask does nothing but close the box.
  button("Mask", [] {});
  button("AddFriendButton", [this] { DepotStageEvent::SendToServerAddFriend(mRoleId); });
  button("DetailButton", [this] { UISubsystem::PushUIPlugin<UserInfoUILogic>({}, mRoleId); });
  button("PrivateChatButton", [this] {
    if (onPrivateChat)
      onPrivateChat(mRoleId);
    else if (IsBesideChat())
      UISubsystem::GetTopUI()->ShowUI(mRoleId);  // only changes the partner
    else
      UISubsystem::PushUIPlugin<ChatMainUILogic>({}, mRoleId);
  });
  button("BlockButton", [this] { Ask("ID_BlackListTip", "ID_Block", &DepotStageEvent::SendToServerMoveToBlackList); });
  button("DeleteButton",
         [this] { Ask("ID_SureDelete", "ID_DeleteFriend", &DepotStageEvent::SendToServerRemoveFriend); });
  button("WatchButton", [this] { Ask("ID_SureLookBattle", "ID_LookBattle", &Watch); });
  mFurther.OnNew([this](PlayerOperateButton& cell) {
    cell.OnTap = {*this, [this](const Further& chosen) {
                    Close();
                    chosen.work(mRoleId);
                  }};
  });
  need("Further", mFurther);
  // Hides the box even if the layout has it active; Open is what shows it.
  Close();
}

// Stores the player's id, since the box may show another player by the time of the answer.
void PlayerOperateBox::Ask(const char* question, const char* yes, void (*action)(const std::string& role)) const {
  // Name and question are put together now, so the dialog keeps naming the player it was opened
  // for.
  UIHelper::PushDialog({.Desc = Format(L(question), mName),
                        .OKStr = L(yes),
                        .OKCallback = [action, role = mRoleId] { action(role); },
                        .CancelStr = L("ID_Cancel")});
}

void PlayerOperateBox::Open(const std::string& role, const std::string& name, const Ref<engine::Node>& beside,
                            std::vector<Further> further) {
  // Has to be set before the request below, whose callback compares its own role with it.
  mRoleId = role;
  const auto show = [this](const std::string& shown) { UpdateLabel("NameLabel", mName = shown); };
  show(name);
  // Clears the previous player's title until the answer brings the new one. The caller's name
  // serves in the same way, and is replaced only by a name that isn't empty.
  TitleHeadControl(RootObj).ReloadTitleData(nullptr);
  OtherRoles::Ins().GetOtherRoleInfo(
      role, {*this, [this, role, show](const OtherRoleInfo& who) {
               // An answer for a player whom the box no longer shows is dropped.
               if (role != mRoleId) return;
               if (const std::string known = PersonName(who); !known.empty()) show(known);
               TitleHeadControl(RootObj).ReloadTitleData(GetMetaData<StdTitle>(who.about.title));
             }});
  const FriendDataManager& friends = FriendDataManager::Ins();
  const bool known = friends.IsFriend(role), blocked = friends.IsBlocked(role);
  const bool inLobby = StageSubsystem::CurStateType() == StageType_Depot;
  const std::pair<const char*, bool> buttons[] = {
      {"AddFriendButton", !known && !blocked},
      {"DetailButton", ScreenTable::Ins().Find(kScreenType<UserInfoUILogic>) != nullptr},
      {"PrivateChatButton", !blocked && GlobalConfig::Ins().EnableChat && inLobby},
      {"WatchButton", inLobby && FightOf(role)},
      {"BlockButton", !blocked},
      {"DeleteButton", known && deletes}};
  for (const auto& [name, shown] : buttons) UpdateActive(name, shown);
  // Counted before `further` is moved away below. A stranger in the lobby, with chat enabled and
  // the detail screen available, has add, detail, chat and block: 4, and one further entry makes
  // it 5.
  const std::size_t count =
      further.size() + std::size_t(std::ranges::count(buttons, true, &std::pair<const char*, bool>::second));
  UpdateActive("Further", !further.empty());
  mFurther.Show(std::move(further), &PlayerOperateButton::ReloadDatas);
  SetActive(count > 0);  // an empty box stays hidden
  OpenMenu::Ins().menu = this;
  Place(beside, count);
  UICommonUtil::PlayAnimation(Find<engine::Node>("Box"));
}

Ref<PlayerOperateBox> PlayerOperateBox::InFront() {
  const Ref<PlayerOperateBox>& menu = OpenMenu::Ins().menu;
  // Close only deactivates the box, so the stored reference alone isn't enough: its object must
  // exist and be active.
  return menu && menu->RootObj && menu->RootObj->Active() ? menu : nullptr;
}

// The chat leaves the right side of a list in sight, whose players can still be tapped.
bool PlayerOperateBox::IsBesideChat() const { return !onPrivateChat && UISubsystem::IsTop<ChatMainUILogic>(); }

// Places the box level with the tapped object, but in the middle of the visible width, so that no finger covers it.
void PlayerOperateBox::Place(const Ref<engine::Node>& beside, std::size_t buttons) {
  const Ref<engine::Node> box = Find<engine::Node>("Box");
  if (!beside || !box) return;
  constexpr float kFree = 365, kHead = 86, kButton = 54;  // units: from the middle to the screen's edge; heights
  constexpr float kChat = 612;                            // units that the chat covers at the left
  // Half the box's height is kept free at the top and bottom. With 4 buttons it is 86 + 54 * 4 =
  // 302 high, so its middle may be at most 365 - 151 = 214 from the centre. From 12 buttons on the
  // difference is negative; the 0 then centres the box and keeps the bounds of std::clamp in
  // order.
  const float highest = std::max(0.f, kFree - (kHead + kButton * float(buttons)) / 2);
  const float y = engine::FromScreen(*RootObj, engine::ToScreen(*beside)).y;
  box->SetLocalPosition({IsBesideChat() ? kChat / 2 : 0, std::clamp(y, -highest, highest), 0});
}
