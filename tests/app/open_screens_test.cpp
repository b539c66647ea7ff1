// A screen that is open follows the server: when other numbers and states arrive, it shows what a newly opened one
// does.
#include "platform/SDKChannelManager.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_ROOM_MAIN.h"
#include "protocol/access.h"
#include "protocol/codec.h"
#include "protocol/tables.h"
#include "tests/rig/ScreenLooks.h"

#include <algorithm>
#include <array>
#include <cctype>
#include <cstring>
#include <memory>
#include <set>
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace {

// Stands between the server and the player. When asked, it sends the data of the login again, in which all amounts are
// greater by 1, the elements of lists have each other's states, and the last number of a list is missing. From then on
// that is so in every message; the next time everything is as before.
struct OtherNumbers {
  static constexpr std::uint32_t kFuel = 2003;

  std::vector<MessageObject> Says(MessageObject message) {
    using namespace PROTO_ROOM_MAIN;
    const bool begins = message.Is(PROTO_CMD_TYPE::CMD_TYPE_ROOM_MAIN, SM_DATA_BEGIN);
    const bool ends = message.Is(PROTO_CMD_TYPE::CMD_TYPE_ROOM_MAIN, SM_DATA_END);
    if (begins) login.clear();
    if (begins || ends)
      during = begins;
    else if (during)
      login.push_back(message);
    std::vector<MessageObject> said{Changed(std::move(message))};
    if (std::exchange(again, false))
      for (const MessageObject& one : login) said.push_back(Changed(one));
    return said;
  }

  MessageObject Changed(MessageObject message) const {
    const proto::Command* row = proto::FindCommand(proto::Sender::Server, {message.CmdType, message.Cmd});
    const bool changes =
        more && row && row->record && row->comes != proto::Comes::Asked;  // nobody tells changes of those
    const void* record = changes ? message.Obj.Record(row->record) : nullptr;
    if (!record) return message;
    static std::vector<std::uint8_t> buffer(4 << 20);
    const auto copy = proto::MakeRecord(*row->record);
    proto::Decode(*row->record, copy.get(), proto::Encode(*row->record, record, buffer).bytes);
    Change({row->record, copy.get()}, std::ranges::count(kChosen, message.CmdType) == 0);
    message.Obj = Param(copy, row->record);
    return message;
  }
  static void Change(proto::AnyRecord record, bool states) {
    for (const proto::Field& field : record.type->fields) {
      const proto::Value value = proto::GetValue(record, field.number);
      if (const auto* list = std::get_if<proto::AnyList>(&value)) {
        std::vector<void*> elements;
        for (std::size_t i = 0; field.kind == proto::Kind::Record && i < list->size(); ++i) {
          const auto element = std::get<proto::AnyRecord>((*list)[i]);
          Change(element, states);
          elements.push_back(element.data);
        }
        if (states && elements.size() > 1) SwapStates(*static_cast<const proto::Record*>(field.type), elements);
        if (states && field.kind == proto::Kind::Uint32 && list->size() > 0) DropLast(record, field, *list);
      } else if (const auto* inner = std::get_if<proto::AnyRecord>(&value)) {
        Change(*inner, states);
      } else if (const auto* number = std::get_if<std::uint32_t>(&value); number && *number && IsAmount(field)) {
        proto::SetValue(record, *number + 1, field.number);
      }
    }
  }
  // Such as what the player has claimed or bought.
  static void DropLast(proto::AnyRecord record, const proto::Field& field, const proto::AnyList& list) {
    std::vector<std::uint32_t> numbers;
    for (std::size_t i = 0; i + 1 < list.size(); ++i) numbers.push_back(std::get<std::uint32_t>(list[i]));
    field.nested->clear(list.list);
    for (const std::uint32_t number : numbers) proto::SetValue(record, number, field.number);
  }
  // Each gets the state of its neighbour, so that all are valid. Whatever has few values is one: kinds and ids don't.
  static void SwapStates(const proto::Record& type, std::span<void* const> elements) {
    constexpr std::size_t kMostStates = 4;
    for (const proto::Field& field : type.fields) {
      const std::size_t size = field.kind == proto::Kind::Bool     ? sizeof(bool)
                               : field.kind == proto::Kind::Enum   ? sizeof(std::int32_t)
                               : field.kind == proto::Kind::Uint32 ? sizeof(std::uint32_t)
                                                                   : 0;
      if (!size || field.rule == proto::Rule::Repeated || &field == &type.fields[0]) continue;
      std::vector<std::uint32_t> states;
      for (void* element : elements) {
        std::uint32_t state = 0;
        std::memcpy(&state, static_cast<std::byte*>(element) + field.offset, size);
        states.push_back(state);
      }
      const std::set<std::uint32_t> values(states.begin(), states.end());
      if (values.size() > kMostStates || *values.rbegin() > kMostStates) continue;
      std::ranges::rotate(states, states.begin() + 1);
      for (std::size_t i = 0; i < elements.size(); ++i)
        std::memcpy(static_cast<std::byte*>(elements[i]) + field.offset, &states[i], size);
    }
  }
  // How much there is of something, by the field's name: others may be a kind or a state, which greater numbers make
  // invalid.
  static bool IsAmount(const proto::Field& field) {
    std::string name = field.name;
    std::ranges::transform(name, name.begin(), [](unsigned char c) { return char(std::tolower(c)); });
    return std::ranges::any_of(std::array{"count", "num", "exp", "score", "progress", "progressval", "money"},
                               [&](std::string_view amount) { return name.ends_with(amount); });
  }

  // Their states decide what a screen has chosen when it opens.
  static constexpr std::array kChosen{PROTO_CMD_TYPE::CMD_TYPE_VEHICLE, PROTO_CMD_TYPE::CMD_TYPE_ACTIVITY,
                                      PROTO_CMD_TYPE::CMD_TYPE_RICHMAN};

  std::vector<MessageObject> login;
  bool during = false, again = false, more = false;
};

// Each test opens a part of the screens.
constexpr std::size_t kOpenShares = 16;

struct OpenScreens : testing::TestWithParam<std::size_t> {
  OpenScreens() {
    rig.filter = [numbers = numbers] {
      return [numbers](MessageObject message, bool sent) -> std::vector<MessageObject> {
        if (!sent) return {std::move(message)};
        return numbers->Says(std::move(message));
      };
    };
    SDKChannelManager::Logout();
    EXPECT_TRUE(rig.Until([] { return StageSubsystem::CurStateType() == StageType_Login; }));
    rig.Leave();
    rig.Step(3);
    NetTap::Ins().received = {};  // doesn't check what messages mean any more
  }
  void ChangeNumbers() {
    numbers->more = !numbers->more;
    numbers->again = true;
    rig.Player().Give({OtherNumbers::kFuel, 1}, {.show = PROTO_ITEMPACK::emItemShowType_None});
    rig.Step(1);
    for (int wait = 0; wait < 10 && !screen_looks::Rests(rig); ++wait) rig.Step(0.2);
  }

  const std::shared_ptr<OtherNumbers> numbers = std::make_shared<OtherNumbers>();
  AllScreens rig;
};

TEST_P(OpenScreens, FollowTheServer) {
  for (const ScreenType* type : AllScreens::Part(GetParam(), kOpenShares)) {
    if (WayTo(type->name)) continue;  // it is about something that the test has made
    if (screen_looks::OpenFirst(rig, *type).empty()) continue;
    ChangeNumbers();
    const ScreenLook followed = screen_looks::Now(*type);
    if (followed.empty()) continue;  // it has closed
    const ScreenLook anew = screen_looks::OpenFirst(rig, *type);
    LookDifferences differences;
    if (anew.empty() || differences.Same(anew, followed)) continue;
    rig.Step(61);  // until then all clocks have changed
    differences.Learn(anew, screen_looks::Now(*type));
    for (int time = 0; time < 2; ++time) differences.Learn(anew, screen_looks::OpenFirst(rig, *type));
    EXPECT_EQ(differences.Report(anew, followed), "")
        << type->name << " still shows + instead of - after the server has sent other numbers and states";
  }
}
INSTANTIATE_TEST_SUITE_P(, OpenScreens, testing::Range(std::size_t(0), kOpenShares));

}  // namespace
