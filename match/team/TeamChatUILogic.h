#pragma once

#include "io/voice/RealTimeVoiceButton.h"
#include "state/social/chat/ChatMsgDataManager.h"
#include "state/social/people/OtherRoles.h"
#include "ui/Screen.h"
#include "ui/lists/CellList.h"

#include <cstdint>
#include <memory>
#include <string>

namespace engine {
class InputField;
}
class ChatEmojiManager;
class TeamRecord;

// A chat line of the team.
class TeamChatItem : public Cell<ChatMsgDataManager::Message> {
public:
  using Cell<ChatMsgDataManager::Message>::Cell;
  void ReloadDatas(ChatMsgDataManager::Message message) override;

private:
  void ShowLine(const OtherRoleInfo& sender);
};

// The members of a team write to each other, or talk. A panel of the teams' rooms.
class TeamChatUILogic : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void HideUI() override;
  void ReloadDatas() override;
  void OnUpdate(float DeltaTime) override;

  const TeamRecord* Team = nullptr;  // whose channel is for talking
  void SpeaksToSides();              // rooms have separate lines for the own side and for all players

protected:
  void OnDestory() override;
  bool IsNeedSyncServerFunctionSwitch() const override { return true; }
  void OnSyncFunctionSwitchState() override;

private:
  void UpdateItemData(const MsgDataWithRoleInfo& message);
  bool SpeaksToNobody() const;
  void OnClickSendButton();
  void OnRefused(std::uint32_t line);
  void OnChannel();
  void OnSubmit(const std::string&);
  void OnClickVoice(RealTimeVoiceWidgetButton& button);
  void EnabledRealTimeCallback();
  void UpdateRealTimeButtonState();

  CellList<TeamChatItem> chatWrap_;
  Ref<engine::ScrollView> chatScrollView_;
  Ref<engine::InputField> normalInput_;
  std::string sent_;              // the newest line, as it was typed
  std::uint32_t sentNumber_ = 0;  // its number in the ChatOutbox
  std::string writesTo_;          // the id of the team
  bool open_ = false;             // the room shows it now, and not its offers instead
  bool toAll_ = false;            // in a room: both sides read the player's lines
  std::shared_ptr<ChatEmojiManager> emojis_;
  bool picksEmoji_ = false;  // the emojis are open
  std::unique_ptr<RealTimeVoiceWidgetButton> micButton_, voiceButton_;
};
