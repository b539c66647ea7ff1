#pragma once

#include "base/Callback.h"
#include "core/event/MessageObject.h"
#include "engine/component.h"
#include "net/session/NetSubsystem.h"

#include <utility>
#include <vector>

// Prevents duplicate requests. From a request until its answer, its refusal or the next login, taps on its buttons do
// nothing; after a while the buttons also look disabled. Changes that the screen makes to them meanwhile take effect
// afterwards.
//
//   AnswerWait mBuying;
//
//   need("BuyButton", mBuyButton).click(this, &MineUILogic::OnBuy);
//   mBuying.Holds(mBuyButton);                                         // as many as you like
//
//   void MineUILogic::OnBuy() {
//     mBuying.Send<TSM_BUY_RESULT>(TCM_SHOP_COMMON_BUY{.item_id = id});  // nothing while it waits
//   }
//
// Where another function sends the request: `mBuying.For<TSM_BUY_RESULT>()`.
class AnswerWait : public Tracked {
public:
  AnswerWait() = default;
  AnswerWait(const AnswerWait&) = delete;
  AnswerWait& operator=(const AnswerWait&) = delete;
  ~AnswerWait() override {
    changed = {};  // its screen may be half gone
    End();
  }

  void Holds(const Ref<engine::Node>& button);
  template <class T> void Holds(const Ref<T>& button) {
    if (button) Holds(Ref<engine::Node>(&button->Node()));
  }

  // The records of which any one is the answer. So is a refusal in their area, or in the request's. False: it still
  // waits for the last one.
  template <class Answer, class... Others, class Request> bool Send(Request request) {
    if (mWaits) return false;
    For<Answer, Others...>();
    EndOnRefusal(Request::kRecord);
    NetSubsystem::Send(std::move(request));
    return true;
  }
  // For a request without fields.
  template <class Answer, class... Others, class Type, class Command> bool Send(Type type, Command command) {
    return Send<Answer, Others...>(MessageObject::New(type, command));
  }
  template <class Answer, class... Others> void For() { Begin({{&Answer::kRecord, &Others::kRecord...}}); }
  void End();

  bool Waits() const { return mWaits; }
  VoidFunctionCallback changed;  // the state of Waits() has changed; called after the answer's other listeners

private:
  void Begin(const std::vector<const proto::Record*>& answers);
  void EndOn(std::uint32_t type, std::uint32_t command);
  void EndOnRefusal(const proto::Record& record);  // in its area
  void OnAnswer(const MessageObject&) { End(); }

  std::vector<Ref<engine::Node>> mButtons;
  std::vector<std::pair<std::uint32_t, std::uint32_t>> mAnswers;  // command types and commands
  bool mWaits = false;
};

// On a button that an AnswerWait holds.
class HeldButton : public engine::Component {
public:
  static constexpr std::string_view kName = "HeldButton";
  int waits = 0;  // a copy has none

  static bool Is(const engine::Node& button);
  void Hold();
  void Release();
  void OnStart() override;
  void OnUpdate() override;

private:
  void Look(bool disabled);
  float mSeconds = 0;
};
