/*
 * Lists the friends a player can exchange medals with and opens the amount dialog for one of them.
 * ShowUI subscribes to the gift, person and item events before the base class shows the list, and
 * these events all end in Follow. Nothing is sent from here: Give and Receive pass the first id of
 * their list and a direction to MedalExchangeSelectUI, which does the rest.
 */
#include "activities/medals/MedalExchangeGiveSubUI.h"

#include "activities/medals/MedalExchangeRecordUI.h"
#include "activities/medals/MedalExchangeSelectUI.h"
#include "activities/medals/MedalStrip.h"
#include "base/Format.h"
#include "state/garage/items/ItemPackMessages.h"
#include "state/lobby/unlock/FunctionUnlockManager.h"
#include "ui/language/StringMessageLoc.h"

void MedalExchangeGiveSubUI::LoadResource() {
  TakeRows("FriendView");
  need("ActivityTime", mLeft);
  // The panel also follows its own deadline, so the end of the gifts shows without one of the
  // events from ShowUI.
  mLeft->OnEnd = {this, &MedalExchangeGiveSubUI::Follow};
  need("RecordButton").click({*this, [](const Ref<engine::Node>&) {
                                UISubsystem::PushUIPlugin<MedalExchangeRecordUI>();
                              }});
}

void MedalExchangeGiveSubUI::ShowUI(const Param& param) {
  Listen(MedalExchangeDataManager::Ins().OnReceiveGiveCallBack, &MedalExchangeGiveSubUI::Follow);
  Listen(OtherRoles::Ins().changed, &MedalExchangeGiveSubUI::OnPerson);
  Listen(ItemPackEvents::Ins().changed, &MedalExchangeGiveSubUI::Follow);  // without medals nothing can be given
  FriendUILogic::ShowUI(param);
}

MedalExchangeGiveSubUI::Roles MedalExchangeGiveSubUI::GetFriendDataList() const {
  Roles roles = FriendUILogic::GetFriendDataList();
  // A friend is dropped only when their loaded data show a level that is too low. Those whose data
  // are still missing stay in the list, and OnPerson brings them here again when the data arrive.
  std::erase_if(roles, [](const std::string& role) {
    const auto who = OtherRoles::Ins().GetOtherRoleInfo(role);
    return who && who->IsGetRoleInfo &&
           !FunctionUnlockManager::FunctionSatisfyUnlockLevel(int(FunctionType::MedalExchange), who->about.Level);
  });
  return roles;
}

void MedalExchangeGiveSubUI::FillRow(PersonCell& row, const std::string& role) {
  const auto& medals = MedalExchangeDataManager::Ins();
  row.ReloadDatas(role);
  row.ShowButton("SendButton", "ID_Give", medals.CanGive());
  row.ShowButton("ReceiveButton", "ID_Receive", medals.CanReceive(role));
  const auto who = OtherRoles::Ins().GetOtherRoleInfo(role);
  // The buttons above don't need the friend's data, so they are set even while the medals can't be
  // shown yet.
  if (!who) return;
  const auto& of = who->about;
  ShowMedals(engine::FindBelow(*row.GetItemObj(), "FriendMedals"),
             {of.honor1, of.honor2, of.honor3, of.honor4, of.honor5, of.honor6, of.honor7});
}

void MedalExchangeGiveSubUI::ShowRest(const Roles&) {
  // The unfiltered list of the base class tells a player without friends from one whose friends
  // were all filtered out by level.
  UpdateLabel("NoPeople", L(FriendUILogic::GetFriendDataList().empty() ? "ID_NoFriend" : "ID_MedalExchange_Juniors"));
  const auto& medals = MedalExchangeDataManager::Ins();
  const bool runs = medals.Runs();
  mLeft->Until(runs ? medals.GiftsEnd() : 0);
  // With 3 left of 10 this gives the translated text and "3/10"; a maximum of 0 gives an empty
  // line.
  const auto rest = [runs](const char* text, std::uint32_t left, std::uint32_t most) {
    return runs && most ? Format("{0} {1}/{2}", L(text), left, most) : "";
  };
  UpdateLabel("CanSendCountContent",
              runs ? rest("MedalExchangeTodayCanSend", medals.GiveSurplusCount(), medals.GiveMaxCount)
                   : L("ID_ActivityClosed"));
  UpdateLabel("CanReceiveCountContent",
              rest("ID_MedalExchangeTodayCanReceive", medals.ReceiveSurplusCount(), medals.ReceiveMaxCount));
}

void MedalExchangeGiveSubUI::AskHowMany(const std::string& role, bool gives) {
  UISubsystem::PushUIPlugin<MedalExchangeSelectUI>({}, SelectSubUIParam{.RoleId = role, .gives = gives});
}
