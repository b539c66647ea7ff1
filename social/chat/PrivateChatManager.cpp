/*
 * Lets the player pick whom to write to. The list opens with the recent names; a typed name goes
 * to the server as an exact search, and the players found come back through AddPrivatePlayers. A
 * tapped cell and a single hit both end in Choose, which closes the panel and then reports the
 * role through onChoceChatPerson.
 */
#include "social/chat/PrivateChatManager.h"

#include "base/Split.h"
#include "engine/ui/controls/input_field.h"
#include "state/social/chat/ChatMsgDataManager.h"
#include "state/social/people/PeopleRequests.h"

void PrivateChatManager::LoadResource() {
  OnCloseUI = {*this, [this](const Ref<engine::Node>&) { NamedUI::Close(this); }};  // the Back key
  need("PersonMask").click(this, &PrivateChatManager::OnClickMask);
  need("NameInput", mNameInput);
  mNameInput->onSubmit += {this, &PrivateChatManager::Search};
  mPersonList.OnNew([this](PersonCell& person) {
    person.OnTap = {*this, [this](PersonCell& tapped) { Choose(tapped.ItemDatas()); }};
  });
  need("SelectPersonView", mPersonList);
}

void PrivateChatManager::ShowUI(const Param& param) {
  Screen::ShowUI(param);
  mNameInput->SetValue("");
  // Forgets the name of the last opening, so that typing it again searches instead of closing the
  // panel.
  mSearched.clear();
  ShowPeople(ChatMsgDataManager::Ins().PrivateChatNameList);
}

void PrivateChatManager::ShowPeople(const std::vector<std::string>& roles) {
  UpdateActive("NobodyLabel", roles.empty());
  mPersonList.Show(roles, &PersonCell::ReloadDatas);
}

// A tap beside the list searches for the typed name. If nobody has it, the next tap closes the list.
void PrivateChatManager::OnClickMask() {
  const std::string name(Trimmed(mNameInput->Value()));
  if (name.empty() || name == mSearched)
    NamedUI::Close(this);
  else
    Search(name);
}
void PrivateChatManager::Search(const std::string& name) {
  mSearched = Trimmed(name);
  if (!mSearched.empty())
    DepotStageEvent::SendFindRoleNamePlayersToServer(mSearched, FindPlayerSource::Chat, FindPlayerType::Exact);
}

void PrivateChatManager::AddPrivatePlayers(const std::vector<std::string>& roles) {
  // The answer can come after the panel was closed, and must not choose anybody then.
  if (!IsVisible()) return;
  // With the field empty, the next tap on the mask closes the panel.
  mNameInput->SetValue("");
  if (roles.size() == 1)
    Choose(roles[0]);
  else
    ShowPeople(roles);
}
void PrivateChatManager::Choose(const std::string& role) {
  NamedUI::Close(this);
  onChoceChatPerson(role);
}
