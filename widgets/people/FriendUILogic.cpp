/*
 * Lists friends with buttons to give and to receive, for one or for all of them. The states and
 * requests go through virtual methods, so a derived class changes the gift while the rows, filters
 * and effects here stay the same. FillRow compares each friend's state with what mShown remembers
 * for that row, and plays an effect only for a change.
 */
#include "widgets/people/FriendUILogic.h"

#include "base/Format.h"
#include "state/social/people/PeopleRequests.h"
#include "ui/WidgetHelper.h"
#include "ui/binding.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/motion/Effects.h"

void FriendUILogic::LoadResource() {
  TakeRows("FriendView");
  need("OneKeySendButton").click({*this, [this](const Ref<engine::Node>&) { Give(GetFriendNoSendList()); }});
  need("OneKeyGetButton").click({*this, [this](const Ref<engine::Node>&) { Receive(GetFriendNoReceiveList()); }});
}

void FriendUILogic::Give(const Roles& roles) { DepotStageEvent::SendToServerSendFriend(roles); }
void FriendUILogic::Receive(const Roles& roles) { DepotStageEvent::SendToServerReceiveFriend(roles); }

FriendUILogic::Roles FriendUILogic::GetFriendNoSendList() const {
  Roles roles = GetFriendDataList();
  std::erase_if(roles, [this](const std::string& role) { return SendState(role); });
  return roles;
}
FriendUILogic::Roles FriendUILogic::GetFriendNoReceiveList() const {
  Roles roles = GetFriendDataList();
  // Drops both those who have sent nothing and those whose gift is already taken.
  std::erase_if(roles, [this](const std::string& role) { return ReceiveState(role) != Gift::Waits; });
  return roles;
}

void FriendUILogic::NewRow(PersonCell& row) {
  row.Does("SendButton", {*this, [this](const std::string& role) { Give({role}); }});
  row.Does("ReceiveButton", {*this, [this, &row](const std::string& role) {
                               // Set before the request, so that FillRow finds it even if the row
                               // is filled again during the call.
                               mShown[&row].asked = true;
                               Receive({role});
                             }});
}

// Celebrates what happens while the friend is in sight, not what the player finds when they scroll. After the day's
// last gift there are none any more, so only the one that was asked for is known to be taken.
void FriendUILogic::FillRow(PersonCell& row, const std::string& role) {
  row.ReloadDatas(role);
  const bool given = SendState(role);
  const Gift gift = ReceiveState(role);
  Shown& shown = mShown[&row];
  // A row can be filled with another friend; the remembered state then says nothing about this
  // one, and no effect plays.
  const bool same = shown.role == role, asked = same && shown.asked && shown.gift == Gift::Waits;
  // The wish lasts only while the gift still waits. From Waits to Taken the effect plays in any
  // case; from Waits to None it plays only for the friend whose button was tapped, and the wish is
  // cleared.
  const Shown before = std::exchange(shown, {role, given, gift, asked && gift == Gift::Waits});
  const auto celebrate = [&row](const char* effect) {
    constexpr double kSeconds = 2;
    UIHelper::PlayParticleFor(UIBinding::GetUIGameObject(row.GetItemObj(), effect), kSeconds);
  };
  if (same && given && !before.given) celebrate("razi_fx_ui_pengyou_zengsong");
  if (same && before.gift == Gift::Waits && (gift == Gift::Taken || (gift == Gift::None && asked)))
    celebrate("razi_ui_FriendFrame_lingqu");
  row.ShowButton("SendButton", given ? "ID_AlreadyGive" : "ID_Give", !given);
  row.ShowButton("ReceiveButton", gift == Gift::Taken ? "ID_AlreadyReceive" : "ID_Receive", gift == Gift::Waits);
}

void FriendUILogic::ShowRest(const Roles& roles) {
  UpdateActive("Foot", !roles.empty());
  UpdateLabel("CanReceiveCountContent", Format(L("ID_LastRecieveCount"), CurrentReceiveCount(), GetMaxReceiveCount()));
  // Uses the same lists that the buttons send, so neither can be pressed for an empty request.
  UIHelper::SetButtonEnabled(Find<engine::Button>("OneKeySendButton"), !GetFriendNoSendList().empty());
  UIHelper::SetButtonEnabled(Find<engine::Button>("OneKeyGetButton"), !GetFriendNoReceiveList().empty());
}
