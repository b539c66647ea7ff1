/*
 * Gives operations one interface to variables of different types. Each setter and getter converts
 * between the caller's type and the stored one, so a link needs no knowledge of what the variable
 * holds. The defaults of the base ignore writes and read as zero; a type overrides what it
 * supports. The conversions to bool differ between integers and floats.
 */
#pragma once

#include "battle/nodegraph/OpBase.h"

// Named variables of a node graph, which operations read and write through their links. Numbers and booleans are
// converted to each other; a vector reads as 0 and can only be set to vectors.
struct VariableBase : OPObject {
  enum class VariableType : std::int32_t { Var_Int, Var_Float, Var_Bool, Var_Vector };

  virtual void SetValuei(int /*v*/) {}
  virtual void SetValuef(float /*v*/) {}
  virtual void SetValueb(bool /*v*/) {}
  virtual int GetValuei() const { return 0; }
  virtual float GetValuef() const { return 0; }
  virtual bool GetValueb() const { return false; }
};

struct VariableBool final : VariableBase {
  bool b = false;
  static void Describe(auto& v) { v("b", &VariableBool::b); }
  // Only 1 becomes true; 2 and -1 become false.
  void SetValuei(int v) override { b = v == 1; }
  // Cuts off the fraction first: 1.9 becomes true, 0.5 false.
  void SetValuef(float v) override { b = int(v) == 1; }
  void SetValueb(bool v) override { b = v; }
  int GetValuei() const override { return b; }
  float GetValuef() const override { return b; }
  bool GetValueb() const override { return b; }
};

struct VariableInt final : VariableBase {
  int i = 0;
  static void Describe(auto& v) { v("i", &VariableInt::i); }
  void SetValuei(int v) override { i = v; }
  void SetValuef(float v) override { i = int(v); }
  void SetValueb(bool v) override { i = v; }
  int GetValuei() const override { return i; }
  float GetValuef() const override { return float(i); }
  // Only 1 reads as true, as when a VariableBool is set from a number.
  bool GetValueb() const override { return i == 1; }
};

struct VariableFloat final : VariableBase {
  float f = 0;
  static void Describe(auto& v) { v("f", &VariableFloat::f); }
  void SetValuei(int v) override { f = float(v); }
  void SetValuef(float v) override { f = v; }
  void SetValueb(bool v) override { f = v; }
  int GetValuei() const override { return int(f); }
  float GetValuef() const override { return f; }
  // Values within 0.0001 of zero read as false, so small rounding errors don't count. Unlike in
  // VariableInt, 2 reads as true.
  bool GetValueb() const override { return f > 0.0001f || f < -0.0001f; }
};

struct VariableVector final : VariableBase {
  float x = 0, y = 0, z = 0;
  static void Describe(auto& v) {
    v("x", &VariableVector::x);
    v("y", &VariableVector::y);
    v("z", &VariableVector::z);
  }
};
