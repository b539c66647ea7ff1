#pragma once

#include "base/Param.h"
#include "ui/uibase.h"

#include <deque>
#include <functional>
#include <optional>
#include <vector>

// The stack of open screens. Changes are queued and carried out one after the other, at the end of a frame: one that
// covers or removes a screen waits for its hide animation.
class UIStack {
public:
  void Push(const Ref<UIBase>& screen, Param param);  // from wherever it is in the stack
  void Pop();                                         // the one that is on top by then; the last one stays
  void Close(const Ref<UIBase>& screen);              // wherever it is in the stack, if it is still there
  void PopAll();                                      // now
  void Replace(const Ref<UIBase>& old, const Ref<UIBase>& screen);
  void Clear();  // the same, and forgets all requests

  void Update();  // each frame
  bool Waiting() const { return step_ && Waits(*step_); }

  Ref<UIBase> Top() const;
  bool Contains(const Ref<UIBase>& screen) const;
  bool Holds(const Ref<UIBase>& screen) const;    // also if it is only about to be shown there
  bool Closing(const Ref<UIBase>& screen) const;  // it is going to close

private:
  struct Request {
    enum Kind { kPush, kPop, kClose } kind;
    Ref<UIBase> screen;
    Param param;
  };
  // A request that has begun.
  struct Step {
    Ref<UIBase> hiding;  // the change ends when this screen's animation has finished
    std::function<void()> finish;
  };
  static bool Waits(const Step& step) { return step.hiding && !step.hiding->AnimationFinished(); }

  bool Waits(Request::Kind kind, const Ref<UIBase>& screen) const;  // such a request
  void Start(const Request& request);
  void Hide(const Ref<UIBase>& screen);  // starts the animation
  void FinishPush(const Ref<UIBase>& screen, const Param& param);
  void FinishPop(const Ref<UIBase>& leaving);
  void ShowNext();
  void ShowBelowTop();
  void TakeOut(const Ref<UIBase>& screen);
  void ForgetDestroyed();

  std::deque<Request> requests_;
  std::optional<Step> step_;
  std::vector<Ref<UIBase>> screens_;  // the top last
  Ref<UIBase> coming_, closing_;      // by the running step
};
