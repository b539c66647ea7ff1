#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

// The file format of a node graph, one record per statement:
//
//   new AITimer_Timer1 value(GateTime=2500) output_0(Move1 index 0, Aim index 1) var_0(Delay);
//
// Don't write it by hand, because errors aren't reported; tools/graphpack generates it. A name that contains "output",
// "var" or "value" is taken for that keyword, and links lose all underscores.

struct OutputSession {
  std::string LinkNodeName;  // small letters
  int LinkPortIndex = 0;     // the target's input
};

struct VarSession {
  std::string VarName;  // small letters
};

struct ValueClass;

// name=text, name=Class<name=text,…> or name=Class[<name=text,…><…>]. Names and texts are in small letters.
struct ValueSession {
  std::string VirableName, VirableValue;
  std::shared_ptr<const ValueClass> VariableClass;              // null for other values
  std::shared_ptr<const std::vector<ValueClass>> VariableList;  // the same
};

struct ValueClass {
  std::vector<ValueSession> ClassValueList;
};

struct NodeSession {
  std::string NodeType, NodeName;
  std::vector<std::vector<OutputSession>> OutSessions;  // by output
  std::vector<std::vector<VarSession>> VarSessions;     // by variable link
  std::vector<ValueSession> ValueSessions;
};

// The statements of a text, in their order. Throws std::runtime_error at the first that is malformed.
std::vector<NodeSession> FormatNodes(std::string_view text);
