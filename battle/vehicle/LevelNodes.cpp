/*
 * Defines a graph node that adds up the counters of the level's graph, and registers it under its
 * class so that graphs can use it. It reaches the counters through the subsystem's main node.
 */
#include "battle/nodegraph/CommonNodes.h"
#include "battle/nodegraph/NodeBase.h"
#include "battle/vehicle/KismitSubsystem.h"
#include "core/app/GameManager.h"

// The sums over the counters of the level's graph.
struct NodeCollectCounterValue final : OpBase {
  static constexpr Ports kPorts{.vars = {"A", "B"}};
  bool bCollectA = false, bCollectB = false;
  static void Describe(auto& v) {
    v("bCollectA", &NodeCollectCounterValue::bCollectA);
    v("bCollectB", &NodeCollectCounterValue::bCollectB);
  }
  void Activated() override;
};

void NodeCollectCounterValue::Activated() {
  const auto* kismit = GameManager::GetSubsystem<KismitSubsystem>();
  if (!kismit || !kismit->MainNode()) return;
  int a = 0, b = 0;
  for (const NodeCounter* counter : kismit->MainNode()->GetTypeNodes<NodeCounter>()) {
    // Both this node and the counter must have the flag set. With counters of 2 and 3, of which
    // only the first is collected, the sum is 2.
    if (bCollectA && counter->bCollectA) a += counter->A;
    if (bCollectB && counter->bCollectB) b += counter->B;
  }
  SetVarValueI(0, a);
  SetVarValueI(1, b);
}

void LevelNodes(OpClasses& classes) { classes.Add<NodeCollectCounterValue>(); }
