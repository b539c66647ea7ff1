/*
 * Builds a graph from parsed statements, runs it and writes it back as text. Links hold numbers,
 * which are positions in nodeObjects_. In each frame UpdateOp() empties the queue with
 * ExcuteActiveOps(), which hands one operation after the other to Run(); Run() passes impulses on
 * by setting input bits of the targets and queueing them. After that the per-frame events fire, to
 * be run in the next frame. BeginPlay() only queues, so its impulses wait for UpdateOp() too.
 */
#include "battle/nodegraph/NodeBase.h"

#include "base/Format.h"
#include "battle/nodegraph/Events.h"
#include "battle/nodegraph/Variables.h"
#include "engine/assets/files.h"
#include "engine/log.h"

#include <algorithm>
#include <stdexcept>

namespace {

constexpr int MAX_CYCLE_COUNT = 50;  // runs of one operation in one frame; more are an endless loop

void SetValues(OPObject& object, const std::vector<ValueSession>& values) {
  object.Class->read(object, values);
  for (const ValueSession& value : values) {
    if (value.VirableName == "bsync") graph::ReadValue(object.bSync, value);
    if (value.VirableName == "opname") graph::ReadValue(object.OpName, value);
  }
}

// Calls `take(index, links)` for each port that has links. Throws if the operation doesn't have this port.
void ForEachPort(const auto& links, int ports, std::string_view kind, const std::string& op, const auto& take) {
  for (int i = 0; i < std::ssize(links); ++i) {
    if (links[std::size_t(i)].empty()) continue;
    if (i >= ports) throw std::runtime_error(Format("{0} has no {1} {2}", op, kind, i));
    take(i, links[std::size_t(i)]);
  }
}

}  // namespace

NodeBase::NodeBase(const std::vector<NodeSession>& nodes) {
  Class = &kOpClass<NodeBase>;
  for (const NodeSession& node : nodes) {
    const OpClass* type = FindOpClass(node.NodeType);
    if (!type) throw std::runtime_error(Format("{0}: there is no {1}", node.NodeName, node.NodeType));
    auto object = type->create();
    object->OpName = node.NodeName;
    // Before AddNode(), which registers the object under its OpName: an "opname" value replaces
    // the statement's name.
    SetValues(*object, node.ValueSessions);
    AddNode(std::move(object));
  }
  // Links can refer to later objects, so all objects are created first. Links to missing objects are skipped.
  for (std::size_t i = 0; i < nodes.size(); ++i) {
    // Object i belongs to statement i, since the loop above adds exactly one for each.
    auto* op = dynamic_cast<OpBase*>(nodeObjects_[i].get());
    if (!op) continue;
    const Ports& ports = op->GetPorts();
    ForEachPort(nodes[i].OutSessions, ports.out.size(), "output", op->OpName, [&](int output, const auto& links) {
      for (const OutputSession& link : links)
        if (const OPObject* target = GetOpByName(link.LinkNodeName)) Link(*op, output, *target, link.LinkPortIndex);
    });
    ForEachPort(nodes[i].VarSessions, ports.vars.size(), "variable", op->OpName, [&](int port, const auto& links) {
      for (const VarSession& link : links)
        if (const OPObject* variable = GetOpByName(link.VarName)) LinkVar(*op, port, *variable);
    });
  }
}

// Links and nodesMap_ hold positions, which stay right because the objects are copied in the same
// order. The queues aren't copied, since they point to the original's objects.
NodeBase::NodeBase(const NodeBase& from)
    : OpBase(from), bEnabled(from.bEnabled), FileName(from.FileName), nodesMap_(from.nodesMap_) {
  for (const auto& object : from.nodeObjects_)
    nodeObjects_.emplace_back(object->Class->copy(*object))->ParentNode = this;
}

OPObject& NodeBase::AddNode(std::unique_ptr<OPObject> op) {
  if (!nodesMap_.try_emplace(engine::LowerCase(op->OpName), int(nodeObjects_.size())).second)
    throw std::runtime_error(Format("There are two objects called {0}", op->OpName));
  op->ParentNode = this;
  // A slot for each port, so that Link() and LinkVar() can index them; their at() throws for other
  // ports.
  if (auto* operation = dynamic_cast<OpBase*>(op.get())) {
    operation->Outputs.resize(std::size_t(operation->GetPorts().out.size()));
    operation->VarLinks.resize(std::size_t(operation->GetPorts().vars.size()));
  }
  return *nodeObjects_.emplace_back(std::move(op));
}

int NodeBase::NumberOf(const OPObject& op) const { return nodesMap_.at(engine::LowerCase(op.OpName)); }

void NodeBase::Link(OpBase& from, int output, const OPObject& to, int input) {
  // Run() casts its targets to OpBase unchecked and relies on this.
  if (!dynamic_cast<const OpBase*>(&to))
    throw std::runtime_error(Format("{0} leads to the variable {1}", from.OpName, to.OpName));
  from.Outputs.at(std::size_t(output)).push_back({NumberOf(to), input});
}

void NodeBase::LinkVar(OpBase& op, int link, const OPObject& variable) {
  if (!dynamic_cast<const VariableBase*>(&variable))
    throw std::runtime_error(Format("{0} uses {1}, which is no variable", op.OpName, variable.OpName));
  auto& linked = op.VarLinks.at(std::size_t(link));
  const int number = NumberOf(variable);
  // Once only: SetVarValueBReverse() would flip a variable listed twice back to where it was.
  if (std::ranges::find(linked, number) == linked.end()) linked.push_back(number);
}

OPObject* NodeBase::GetOpByName(std::string_view name) const {
  const auto found = nodesMap_.find(engine::LowerCase(name));
  return found == nodesMap_.end() ? nullptr : nodeObjects_[std::size_t(found->second)].get();
}

void NodeBase::SetOpObject(std::string_view statement) {
  const std::vector<NodeSession> nodes = FormatNodes(statement);
  // Without a closing semicolon there is no statement, and nothing happens. Of several, only the
  // first counts, and of that only the values.
  if (nodes.empty()) return;
  OPObject* object = GetOpByName(nodes.front().NodeName);
  if (!object) throw std::runtime_error(Format("There is no {0}", nodes.front().NodeName));
  SetValues(*object, nodes.front().ValueSessions);
}

void NodeBase::QueueOp(OpBase& op) {
  if (std::ranges::find(activeOps_, &op) == activeOps_.end()) activeOps_.push_back(&op);
}

void NodeBase::ExcuteActiveOps() {
  ++frame_;
  while (!activeOps_.empty() && !deadCycle_) {
    OpBase& op = *activeOps_.back();
    activeOps_.pop_back();
    Run(op);
    if (!activeOps_.empty() || queuedActivations_.empty()) continue;
    // Taken out first, since activate() can add to this vector: if its event is still active, it
    // queues itself again. activeOps_ is then still empty, so the loop ends instead of trying
    // forever.
    const auto activate = std::move(queuedActivations_.back());
    queuedActivations_.pop_back();
    activate();
  }
}

void NodeBase::Run(OpBase& op) {
  // Already active is an event that ActivateEvent() has queued, or an operation that hasn't
  // finished: both go straight to UpdateOp().
  if (!op.bActive) {
    op.bActive = true;
    if (op.mCurFrameNum != frame_) op.mCycleCount = 0;
    op.mCurFrameNum = frame_;
    // Runs 1 to 49 in a frame pass. The 50th is logged and still finishes, then the loop in
    // ExcuteActiveOps() stops for good, even if operations are queued.
    if (++op.mCycleCount == MAX_CYCLE_COUNT) {
      deadCycle_ = true;
      engine::LogError("The graph {0} runs in a circle at {1} and stops", FileName, op.OpName);
    }
    op.Activated();
  }
  if (op.bActive) op.bActive = !op.UpdateOp();
  unsigned outputs = op.mOutputs;
  // An unfinished operation passes nothing on, and its marked outputs are cleared below. They must
  // be marked in the run in which it finishes.
  if (op.bActive)
    outputs = 0;
  else if (op.GetPorts().bAutoActivateOuputLinks)
    outputs = ~0u;
  // Cleared before the targets are marked, because an operation can lead to itself and would lose
  // that impulse.
  op.mInputs = op.mOutputs = 0;

  // In reverse order, since the last operation in the queue runs first.
  for (std::size_t output = op.Outputs.size(); output-- > 0;) {
    if (!(outputs >> output & 1)) continue;
    // If output 0 leads to A and B and output 1 to C, they are queued as C, B, A. A runs first,
    // and what it starts runs before B.
    for (std::size_t i = op.Outputs[output].size(); i-- > 0;) {
      const auto [number, input] = op.Outputs[output][i];
      auto& target = static_cast<OpBase&>(*nodeObjects_[std::size_t(number)]);
      // Link() doesn't check the input, so an index the target doesn't have is dropped here.
      if (input < 0 || input >= target.GetPorts().in.size()) continue;
      target.mInputs |= std::uint16_t(1 << input);
      QueueOp(target);
    }
  }
}

bool NodeBase::UpdateOp() {
  if (!IsEnabled()) return false;
  ExcuteActiveOps();
  for (EventTrigPerFrame* event : GetTypeNodes<EventTrigPerFrame>()) event->CheckActivate({0});
  return false;
}

void NodeBase::BeginPlay() {
  // CheckActivate() refuses while the graph is disabled, so bEnabled has to be set before this;
  // the events aren't kept for later.
  for (EventLevelBegin* event : GetTypeNodes<EventLevelBegin>()) event->CheckActivate({0});
}

std::string NodeBase::SerializeToString() const {
  std::string text;
  // "output_0(Move1 index 0, Aim1 index 1) "
  const auto writePorts = [&](std::string_view kind, const auto& ports, const auto& write) {
    for (std::size_t i = 0; i < ports.size(); ++i) {
      if (ports[i].empty()) continue;
      text += Format("{0}_{1}(", kind, i);
      for (std::string_view comma; const auto& link : ports[i]) {
        text += comma;
        write(link);
        comma = ", ";
      }
      text += ") ";
    }
  };
  // Files link by name, as numbers hold only within a graph.
  const auto nameOf = [&](int number) { return nodeObjects_[std::size_t(number)]->OpName; };
  for (const auto& object : nodeObjects_) {
    const std::string fields = object->Class->write(*object);
    text += Format("new {0}_{1} value({2}{3}bSync={4}) ", object->Class->name, object->OpName, fields,
                   fields.empty() ? "" : ",", object->bSync);
    if (const auto* op = dynamic_cast<const OpBase*>(object.get())) {
      writePorts("output", op->Outputs, [&](const OutputInputLink& link) {
        text += Format("{0} index {1}", nameOf(link.LinkedOp), link.InputLinkIdx);
      });
      writePorts("var", op->VarLinks, [&](int variable) { text += nameOf(variable); });
    }
    text += "; \r\n";
  }
  return text;
}
