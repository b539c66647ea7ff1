#pragma once

#include "base/Callback.h"
#include "core/event/MessageObject.h"
#include "engine/component.h"
#include "net/session/NetSubsystem.h"
#include "net/wait/OpenRequests.h"

#include <functional>
#include <memory>
#include <utility>
#include <vector>

// Waiting for the server: `NetSubsystem::Send` doesn't repeat a request to the lobby before its answer, so a second tap
// does no harm. Where it would request something else, such as the next level, an AnswerWait blocks the buttons from
// the request until its answer, its refusal or the next login; after a while they also look disabled. Changes that the
// screen makes to them meanwhile take effect afterwards. What answers a request stands in protocol/schema/commands.tsv.
// Without an answer every wait ends after ten seconds.
//
//   AnswerWait mBuying;
//
//   need("BuyButton", mBuyButton).click(this, &MineUILogic::OnBuy);
//   mBuying.Holds(mBuyButton);                         // as many as you like
//
//   void MineUILogic::OnBuy() {
//     mBuying.Send(TCM_SHOP_COMMON_BUY{.item_id = id});  // nothing while it waits
//   }
//
// Where another function sends the request: `mBuying.Around([&] { Shop::Buy(id); })`.
class AnswerWait : public Tracked {
public:
  static constexpr double kLongest = 10;  // s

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

  // False: it still waits for the last one.
  template <class Request> bool Send(Request request) {
    return SendMessage(NetProtocolManager::MessageOf(std::move(request)));
  }
  // For a request without fields.
  template <class Type, class Command> bool Send(Type type, Command command) {
    return SendMessage(MessageObject::New(type, command));
  }
  // Waits until everything that `send` requests is answered; not at all if it requests nothing.
  void Around(const std::function<void()>& send);
  void End();

  bool Waits() const;
  // Whether a choice of the last three seconds, such as another page (OpenRequests.cpp lists them), has no answer yet.
  // The screen may still show what was chosen before, so buttons that spend something for it do nothing.
  static bool Any() { return OpenRequests::Ins().Any(3); }
  VoidFunctionCallback changed;  // the state of Waits() has changed; called after the answer's other listeners

private:
  bool SendMessage(const MessageObject& request);

  std::vector<Ref<engine::Node>> mButtons;
  std::shared_ptr<OpenRequests::Wait> mRunning;  // null: it doesn't wait
  double mSince = 0;                             // of Clock::Now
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
