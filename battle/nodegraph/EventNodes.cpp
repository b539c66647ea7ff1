/*
 * Registers the event classes and decides when an event fires: a firing marks its outputs and puts
 * it into its graph's queue, and the graph carries the impulses on when it runs that queue.
 */
#include "battle/nodegraph/Events.h"
#include "battle/nodegraph/NodeBase.h"
#include "core/app/GameManager.h"

void EventNodes(OpClasses& classes) { classes.Add<EventBase, EventLevelBegin, EventTrigPerFrame>(); }

bool EventBase::CheckActivate(std::initializer_list<int> outputs) {
  const auto now = float(GameManager::RealtimeSinceStartup());
  if (ParentNode && !ParentNode->IsEnabled()) return false;
  if (MaxTriggerCount && TriggerCount >= MaxTriggerCount) return false;
  // With a delay of 2 after firing at 10, 12 is still refused.
  if (ReTriggerDelay != 0 && TriggerCount && now - ActivationTime <= ReTriggerDelay) return false;
  if (!bEnabled) return true;
  ActivationTime = now;
  ++TriggerCount;
  unsigned bits = 0;
  for (const int output : outputs) bits |= 1u << output;
  if (ParentNode) ActivateEvent(bits);
  return true;
}

void EventBase::ActivateEvent(unsigned outputs) {
  if (bActive) return ParentNode->QueueActivation([this, outputs] { ActivateEvent(outputs); });
  // Set before queueing: Run() then skips Activated() and goes on to UpdateOp() and the outputs
  // marked here.
  bActive = true;
  for (int i = 0; i < GetPorts().out.size(); ++i)
    if (outputs >> i & 1) ActiveOutputLink(i);
  ParentNode->QueueOp(*this);
}

void EventBase::Activated() {
  if (HasImpulse(0)) bEnabled = true;
  if (HasImpulse(1)) bEnabled = false;
}
