#pragma once

#include "base/Param.h"
#include "ui/uibase.h"

#include <deque>
#include <functional>
#include <optional>
#include <vector>

// The screens that lie over each other. Changes are asked for and carried out one after the other, at the end of a
// frame: one that covers or removes a screen waits for its hide animation.
class UIStack {
public:
  void Push(const Ref<UIBase>& screen, Param param);  // from wherever it lies in the stack
  void Pop();                                         // the one that is on top by then; the last one stays
  void Close(const Ref<UIBase>& screen);              // this one wherever it lies, if it is there by then
  void PopAll();                                      // now
  void Replace(const Ref<UIBase>& old, const Ref<UIBase>& screen);
  void Clear();  // forgets all, without a word to them

  void Update();  // each frame
  bool Waiting() const { return step_ && Waits(*step_); }

  Ref<UIBase> Top() const;
  bool Contains(const Ref<UIBase>& screen) const;
  bool Holds(const Ref<UIBase>& screen) const;    // also while it is being shown there
  bool Closing(const Ref<UIBase>& screen) const;  // somebody asked for that

private:
  struct Request {
    enum { kPush, kPop, kClose } kind;
    Ref<UIBase> screen;
    Param param;
  };
  // A request that has begun.
  struct Step {
    Ref<UIBase> hiding;  // it ends once this one's animation has
    std::function<void()> finish;
  };
  static bool Waits(const Step& step) { return step.hiding && !step.hiding->AnimationFinished(); }

  void Start(const Request& request);
  void Hide(const Ref<UIBase>& screen);  // begins to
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
