#pragma once

#include "base/Guard.h"

#include <cstdio>
#include <string_view>

// While it exists, nodes with components that aren't registered load without a line in the log. For tests that need
// only a part of the game: their screens have no effects, their maps no grass.
struct IgnoreUnknownComponents {
  IgnoreUnknownComponents() {
    SetExceptionReport([](std::string_view context, std::string_view what) {
      if (what.starts_with("unknown component")) return;
      std::fprintf(stderr, "%.*s: %.*s\n", int(context.size()), context.data(), int(what.size()), what.data());
    });
  }
  ~IgnoreUnknownComponents() { SetExceptionReport(nullptr); }
  IgnoreUnknownComponents(const IgnoreUnknownComponents&) = delete;
};
