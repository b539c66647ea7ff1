/*
 * Handlers are registered under a message type and a command, and these tests check how queued
 * messages reach them. ProcessMessage puts messages in line, and game.Step() delivers them. The
 * handlers append to one shared log, so its text shows both which of them ran and in what order.
 */
#include "core/event/EventSubsystem.h"

#include "tests/core/TestGame.h"

#include <gtest/gtest.h>

namespace {

struct EventTest : testing::Test {
  TestGame game{{Subsystem<EventSubsystem>("EventSubsystem")}};
  std::string log;
  MessageObjectFunctionCallback Write(std::string text) {
    return [this, text](const MessageObject&) { log += text; };
  }
};

TEST_F(EventTest, KeysHoldBothNumbers) {
  EXPECT_EQ(EventSubsystem::Getkey(MsgType_Fun_Guide, MsgCmd_Fun_Step_Update), 100050017);
  // The type is multiplied by 10000 and the command added: 150 * 10000 + 2.
  EXPECT_EQ(EventSubsystem::Getkey(150, 2u), 1500002);
}

TEST_F(EventTest, RunsHandlersInOrderAndDropsTheLaterOfTwoEqualOnes) {
  const auto a = Write("a"), b = Write("b");
  for (const auto& func : {a, b, a}) EventSubsystem::RegisterEventFunc(102, 7, func);
  EventSubsystem::ProcessMessage(MessageObject::New(102, 7));
  EventSubsystem::ProcessMessage(MessageObject::New(102, 8));  // has no handler
  game.Step();
  EXPECT_EQ(log, "aba");
  // The handlers are now a, b, a. Removing a takes the last one, so the next message adds "ab" to
  // "aba".
  EventSubsystem::UnRegisterEventFunc(102, 7, a);
  EventSubsystem::ProcessMessage(MessageObject::New(102, 7));
  game.Step();
  EXPECT_EQ(log, "abaab");
}

TEST_F(EventTest, AThrowingHandlerDoesntAffectTheOthers) {
  EventSubsystem::RegisterEventFunc(1, 1, [](const MessageObject& msg) {
    if (msg.Obj.Int() == 1) throw std::runtime_error("broken");
  });
  EventSubsystem::RegisterEventFunc(1, 1, Write("after "));
  // The first payload makes the first handler throw, yet "after " must be written for both
  // messages.
  for (int payload : {1, 2}) EventSubsystem::ProcessMessage(MessageObject::New(1, 1, payload));
  game.Step();
  EXPECT_EQ(log, "after after ");
}

TEST_F(EventTest, DeliversMessagesOfHandlersInTheSameStep) {
  EventSubsystem::RegisterEventFunc(MsgType_UI, 1, [this](const MessageObject&) {
    log += "first ";
    // These line up behind the waiting message 2, so "second " comes before the dots.
    for (int i = 0; i < 100; ++i) EventSubsystem::ProcessMessage(MessageObject::New(MsgType_UI, 3));
    // Registered for the very message being delivered, so it must not run for this one.
    EventSubsystem::RegisterEventFunc(MsgType_UI, 1, Write("too early "));
  });
  EventSubsystem::RegisterEventFunc(MsgType_UI, 2, Write("second "));
  EventSubsystem::RegisterEventFunc(MsgType_UI, 3, Write("."));
  EventSubsystem::ProcessMessage(MessageObject::New(MsgType_UI, 1));
  EventSubsystem::ProcessMessage(MessageObject::New(MsgType_UI, 2));
  game.Step();
  EXPECT_EQ(log, "first second " + std::string(100, '.'));
}

}  // namespace
