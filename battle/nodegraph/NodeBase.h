#pragma once

#include "battle/nodegraph/NodeSession.h"
#include "battle/nodegraph/OpClass.h"

#include <functional>
#include <map>

// A node graph: its operations and variables, and the impulses between them. Depth first: everything after the first
// output runs before the second one's turn. If several impulses reach an operation before it runs, it runs once with
// all of them. Copies are independent graphs.
class NodeBase : public OpBase {
public:
  NodeBase() = default;
  explicit NodeBase(const std::vector<NodeSession>& nodes);  // throws std::runtime_error for an invalid graph
  NodeBase(const NodeBase& from);
  NodeBase& operator=(const NodeBase&) = delete;

  // Refuses a second object of a name; capitals don't count.
  OPObject& AddNode(std::unique_ptr<OPObject> op);
  template <class T> T& Add(std::string name) {
    auto made = kOpClass<T>.create();
    made->OpName = std::move(name);
    return static_cast<T&>(AddNode(std::move(made)));
  }
  void Link(OpBase& from, int output, const OPObject& to, int input = 0);
  void LinkVar(OpBase& op, int link, const OPObject& variable);

  const std::vector<std::unique_ptr<OPObject>>& NodeObjects() const { return nodeObjects_; }
  OPObject* GetOpByName(std::string_view name) const;  // null when there is none
  // All of exactly this class.
  template <class T> std::vector<T*> GetTypeNodes() const {
    std::vector<T*> found;
    for (const auto& object : nodeObjects_)
      if (object->Class == &kOpClass<T>) found.push_back(static_cast<T*>(object.get()));
    return found;
  }

  // Gives an object of the running graph the values of a file's statement, "new AITimer_Wait value(GateTime=500);".
  // Its links stay. Throws std::runtime_error when there is none of that name.
  void SetOpObject(std::string_view statement);

  void QueueOp(OpBase& op);  // runs it next; ignored if it is already queued
  void ExcuteActiveOps();    // until the queue is empty
  // Queues an event that fired while it was still queued: it runs when the queue is empty.
  void QueueActivation(std::function<void()> activate) { queuedActivations_.push_back(std::move(activate)); }

  void BeginPlay();          // the level begins: runs its event nodes
  bool UpdateOp() override;  // one frame
  bool IsEnabled() const { return bEnabled && (!ParentNode || ParentNode->IsEnabled()); }

  std::string SerializeToString() const;  // as files hold it

  bool bEnabled = false;
  std::string FileName;

private:
  void Run(OpBase& op);
  int NumberOf(const OPObject& op) const;

  std::vector<std::unique_ptr<OPObject>> nodeObjects_;  // in the file's order
  std::map<std::string, int> nodesMap_;                 // by name in small letters: its number
  std::vector<OpBase*> activeOps_;                      // the last one runs first
  std::vector<std::function<void()>> queuedActivations_;
  int frame_ = 0;
  bool deadCycle_ = false;  // it contained an endless loop and has been stopped permanently
};
