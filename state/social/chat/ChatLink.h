#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

// A chat line can have a link: into a team, to somebody's vehicle. Each kind belongs to a feature, which has a file
// that ends with "ChatLinks.cpp", with one function of its name:
//
//   // match/team/TeamChatLinks.cpp
//   std::span<const ChatLink> TeamChatLinks() {
//     static constexpr ChatLink kLinks[] = {
//         {"ZDYQ", 3, [](const ChatLink::Click& at) { Join(at.Text(2), at.Number(1)); }}};
//     return kLinks;
//   }
//   DepotStageEvent::SendWorldChatMsgToServer(ChatLink::Write("", "ID_AddTeam", {"ZDYQ", token, uid}),
//                                             WorldChatMsgType::TeamInvite);
//
// Words that begin with "ID_" are text ids. Those that every game knows (see ChatLink.cpp) are shown in the reader's
// language, others in the writer's. Without its feature a link is plain text. The server accepts only the kinds in
// localserver/social/Chat.cpp, and writes the text that stands there.
struct ChatLink {
  using Fields = std::vector<std::string>;  // where it leads, the kind first
  struct Click {
    const Fields& fields;
    const std::string& Text(std::size_t field) const { return fields[field]; }
    std::uint32_t Number(std::size_t field) const;
  };

  std::string_view kind;
  std::size_t fields;  // that it needs, with the kind
  void (*follow)(const Click& at);
  std::string_view intro = "";  // a text that readers see before a link that stands alone
  bool colored = false;         // each line says the colour of its link; all others are gold
  std::string_view text = "";   // what readers see instead of the line's own text

  static constexpr std::string_view kGold = "ffc850";

  static std::string Write(std::string_view before, std::string_view text, Fields fields,
                           std::string_view color = kGold);
  static Fields Read(std::string& line);  // also makes the line what this player reads
  static void Follow(const Fields& fields);
};

// Gathered by the build.
using ChatLinkRows = std::span<const ChatLink>();
std::span<ChatLinkRows* const> AllChatLinks();
