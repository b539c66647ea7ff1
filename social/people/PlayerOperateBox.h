#pragma once

#include "ui/Screen.h"

#include <string>

// Whom a player has tapped in a list, and what he can do about him. A screen has one, hidden until it is opened:
//
//   std::shared_ptr<PlayerOperateBox> mOperateBox;       need("OperateBox", mOperateBox);
//   mOperateBox->onReport += {*this, &Mine::Complain};
//   mOperateBox->Open(role, name, ai, row);
class PlayerOperateBox : public Cell<> {
public:
  using Cell<>::Cell;
  void LoadUI() override;
  void Open(const std::string& role, const std::string& name, bool ai, const Ref<engine::Node>& beside);
  void Close() { SetActive(false); }

  VoidFunctionCallback onReport, onCaptain;  // their buttons are only there when somebody listens
  TFunctionCallback<const std::string&> onPrivateChat;  // else the chat opens
  bool deletes = false;                      // friendships can be ended here

private:
  void Ask(const char* question, const char* yes, void (*deed)(const std::string& role)) const;
  void Place(const Ref<engine::Node>& beside);
  std::string mRoleId, mName;
};
