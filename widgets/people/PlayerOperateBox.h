#pragma once

#include "ui/Screen.h"
#include "ui/lists/CellList.h"

#include <string>
#include <vector>

class PlayerOperateButton;

// The menu for a player who was tapped in a list. A screen has one, hidden until it is opened:
//
//   std::shared_ptr<PlayerOperateBox> mOperateBox;       need("OperateBox", mOperateBox);
//   mOperateBox->Open(role, name, row, {{"ID_MakeCaptain", &DepotStageEvent::SendToServerTeamChangeCaptain}});
class PlayerOperateBox : public Cell<> {
public:
  using Cell<>::Cell;
  void LoadUI() override;
  struct Further {  // what only this screen offers
    const char* text;
    Callback<void(const std::string& role)> work;
  };
  void Open(const std::string& role, const std::string& name, const Ref<engine::Node>& beside,
            std::vector<Further> further = {});
  void Close() { SetActive(false); }
  static Ref<PlayerOperateBox> InFront();  // the open one, which the Back key closes; null if there is none

  TFunctionCallback<const std::string&> onPrivateChat;  // else the chat opens
  bool deletes = false;                                 // friendships can be ended here

private:
  void Ask(const char* question, const char* yes, void (*action)(const std::string& role)) const;
  bool IsBesideChat() const;
  void Place(const Ref<engine::Node>& beside, std::size_t buttons);
  std::string mRoleId, mName;
  CellList<PlayerOperateButton> mFurther;
};
