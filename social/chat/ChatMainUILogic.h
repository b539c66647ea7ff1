#pragma once

#include "social/chat/ChatItem.h"
#include "social/chat/PrivateChatManager.h"
#include "ui/ChoiceCell.h"
#include "ui/Screen.h"
#include "ui/lists/CellList.h"

#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <utility>
#include <vector>

class ChatEmojiManager;
class ChatReportUI;
class PlayerOperateBox;

// A channel: one whose lines are shown, or into which they write.
class ChatChannelItem : public ChoiceCell<ChatChannel> {
public:
  using ChoiceCell::ChoiceCell;
  void ReloadDatas(ChatChannel channel) override;
  void Mark(bool chosen, bool waits);  // of those that are shown
};

// The lobby's chat, beside the tank. With a role as parameter it begins a private chat with that player.
class ChatMainUILogic final : public Screen {
public:
  bool IsHidePreUI() const override { return false; }
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void HideUI() override;
  void ReloadDatas() override;

  void AddPrivatePlayers(const std::vector<std::string>& roles);  // the answer to a search

private:
  using Message = ChatMsgDataManager::Message;

  // ---- lines
  void UpdateItemData(const MsgDataWithRoleInfo& message);
  void OnDelete(ChatChannel channel);
  void ReloadChatData();
  void ShowInPlace();
  void ShowTabs();
  void OnReceiveLegionId();
  bool LeaveLostGuild();
  void LeaveLostTeam();
  void OnClickTopChannelItem(ChatChannel channel);
  void OnClickChatRoleName(const Message& message, const Ref<engine::Node>& line);

  // ---- writing
  void OnClickChannelButton();
  void OnClickSelectChannelItem(ChatChannel channel);
  void OnChatInputChannelChanged();
  void OnClickPrivateNameButton();
  void OnChoicePrivateChatPerson(const std::string& role);
  void OnClickOperatePrivateChat(const std::string& role);
  void ShowPartner(const OtherRoleInfo& who);
  void OnSubmit(const std::string&);
  void OnClickSendButton();
  bool SendChatMsg(const std::string& text);  // false: refused, the typed text stays
  bool SendPrivately(const std::string& text);
  bool MaySayToAll(const std::string& text);
  void OnRefused(std::uint32_t line);

  ChatChannel mMsgChannel = ChatChannel::Complex, mInputChannel = ChatChannel::World;
  std::string mChoicedPerson;            // a role; empty: none
  bool mWritesPrivately = false;         // whose text the input has
  std::string mOtherText;                // the public one meanwhile, or else the private one
  std::string mTeam;                     // the player's, when they last opened the chat; empty: none
  std::map<ChatChannel, double> mReady;  // when the player can write there again
  // Times of public lines. The same one is refused in the same channel: perhaps nobody has read it in the other one.
  std::map<std::pair<ChatChannel, std::string>, double> mSaid;
  struct Sent {
    ChatChannel channel{};
    std::string partner, typed;
    std::uint32_t number = 0;  // in the ChatOutbox
  } mSent;                     // the newest line
  std::vector<Message> mRead;  // the lines that are shown
  Message mTapped;

  CellList<ChatChannelItem> mTopChannels, mSelectChannels;
  CellList<ChatItem> mLines;
  Ref<engine::ScrollView> mView;
  Ref<engine::InputField> mInput;
  Ref<PrivateChatManager> mPartners;
  Ref<ChatReportUI> mReport;
  std::shared_ptr<ChatEmojiManager> mEmojis;
  std::shared_ptr<PlayerOperateBox> mOperateBox;
};
