#include "social/chat/ChatMainUILogic.h"
#include "ui/ScreenType.h"

namespace {
constexpr ScreenRow kChatScreens[] = {Add<ChatMainUILogic>()};
}  // namespace

std::span<const ScreenRow> ChatScreens() { return kChatScreens; }
