#pragma once

#include "core/state/RunDatas.h"

#include <functional>
#include <string>

// Functions of the game halls' libraries. Null if a library or function is missing. Tests use their own.
//
//   if (auto* pay = HallLibraries::Function<int(const char*)>("SomeHall", "Pay")) pay("7");
struct HallLibraries : RunDatas<HallLibraries> {
  static void* Load(const std::string& library, const char* function);  // a path, or a name that the system finds
  std::function<void*(const std::string& library, const char* function)> find = Load;

  template <class F> static F* Function(const std::string& library, const char* function) {
    return reinterpret_cast<F*>(Ins().find(library, function));
  }
};
