#pragma once

#include "social/people/PersonCell.h"
#include "ui/Screen.h"
#include "ui/lists/CellList.h"

#include <string>
#include <vector>

// To whom a private line goes: somebody with whom they have lately written, or whose name they type. A panel of the
// chat.
class PrivateChatManager : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void AddPrivatePlayers(const std::vector<std::string>& roles);  // who has the typed name

  TFunctionCallback<const std::string&> onChoceChatPerson;

private:
  void OnClickMask();
  void Search(const std::string& name);
  void Choose(const std::string& role);
  void ShowPeople(const std::vector<std::string>& roles);

  CellList<PersonCell> mPersonList;
  Ref<engine::InputField> mNameInput;
};
