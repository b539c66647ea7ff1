#pragma once

#include "battle/nodegraph/Ports.h"
#include "engine/math/types.h"

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

class NodeBase;
struct OpClass;

// Any part of a node graph: an operation or a variable.
struct OPObject {
  virtual ~OPObject() = default;

  const OpClass* Class = nullptr;
  NodeBase* ParentNode = nullptr;  // the graph that holds it
  std::string OpName = "None";
  bool bSync = false;  // stored in files; nothing reads it
};

// An operation of a node graph. An impulse on one of its inputs runs it; it returns which of its outputs to activate,
// and the impulse continues from there. A class consists of its ports, its fields and one function:
//
//   struct AIIsTargetInDistance final : AINodeBase {
//     static constexpr Ports kPorts{.in = {"In"}, .out = {"Yes", "No"}, .vars = {"TargetPos"}};
//     bool bUseMinDistance = false;
//     static void Describe(auto& v) { v("bUseMinDistance", &AIIsTargetInDistance::bUseMinDistance); }
//     void Activated() override;
//   };
//
// Operations are values: a vehicle's graph is a copy of the one that was read from the file, so they hold no pointers
// to each other and nothing that a copy may not share.
struct OpBase : OPObject {
  struct OutputInputLink {
    int LinkedOp;  // its number in the graph
    int InputLinkIdx;
  };

  virtual void Activated() {}
  virtual bool UpdateOp() { return true; }  // false: it hasn't finished, and answers nothing yet

  bool bActive = false;                               // it runs, or is queued
  std::vector<std::vector<OutputInputLink>> Outputs;  // by output
  std::vector<std::vector<int>> VarLinks;             // numbers of variables, by variable link

  const Ports& GetPorts() const;

protected:
  bool HasImpulse(int input) const { return mInputs >> input & 1; }
  void ActiveOutputLink(int output) { mOutputs |= std::uint16_t(1 << output); }

  // The first variable of a link, or 0 if there is none. Numbers and booleans are converted to each other.
  bool IsVarValid(int link) const { return !VarLinks[std::size_t(link)].empty(); }
  float GetVarValueF(int link) const;
  int GetVarValueI(int link) const;
  bool GetVarValueB(int link) const;
  engine::Vec3 GetVarValueVec(int link) const;
  // All variables of a link.
  void SetVarValueF(int link, float value);
  void SetVarValueI(int link, int value);
  void SetVarValueB(int link, bool value);
  void SetVarValueBReverse(int link);
  void SetVarValueVec(int link, engine::Vec3 value);

private:
  friend class NodeBase;
  std::uint16_t mInputs = 0, mOutputs = 0;  // a bit each port: has an impulse
  int mCycleCount = 0, mCurFrameNum = 0;    // how often it ran in that frame
};

// Base of an operation with the option to act only once, until an impulse on its second input, "ResetNoOut":
//
//   struct AIGetPos final : UseOnce<AINodeBase> {
//     static void Describe(auto& v) { …; v("bUseOnce", &AIGetPos::bUseOnce); }
//     …
//   void AIGetPos::Activated() {
//     if (!Use()) return;
template <class Base> struct UseOnce : Base {
  bool bUseOnce = false;

protected:
  bool CanUse() {  // for those that set `bUsed` themselves, when they have succeeded
    if (this->HasImpulse(1)) bUsed = false;
    return !this->HasImpulse(1) && !(bUseOnce && bUsed);
  }
  bool Use() {
    if (!CanUse()) return false;
    bUsed = true;
    return true;
  }
  bool bUsed = false;
};
