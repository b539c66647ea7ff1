#pragma once

#include "ui/Screen.h"
#include "ui/lists/CellList.h"
#include "widgets/people/PersonCell.h"

#include <string>
#include <vector>

// The recipient of private lines: a recent one, or a name that the player types. A panel of the chat.
class PrivateChatManager : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void AddPrivatePlayers(const std::vector<std::string>& roles);  // players with the typed name

  TFunctionCallback<const std::string&> onChoceChatPerson;

private:
  void OnClickMask();
  void Search(const std::string& name);
  void Choose(const std::string& role);
  void ShowPeople(const std::vector<std::string>& roles);

  CellList<PersonCell> mPersonList;
  Ref<engine::InputField> mNameInput;
  std::string mSearched;  // the last name
};
