#pragma once

#include "lobby/login/LoginNoticeUILogic.h"

// The privacy terms. Where they name the list of outside services, that is a link.
class OptionPrivateProtoUILogic : public LoginNoticeUILogic {
protected:
  void LoadResourceEx() override;
  std::string NoticeDes() const override;

private:
  void OnRichTextClick(Ref<engine::Node>, int finger, engine::Vec2 pixel);
};
