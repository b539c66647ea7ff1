#pragma once

#include "base/Tracked.h"
#include "engine/engine.h"

// Base of state that lives for the whole run: one object, made on first use.
//
//   struct GlobalConfig : RunDatas<GlobalConfig> { bool EnableChat = true; };
//   GlobalConfig::Ins().EnableChat
//
// It hangs on the engine, so a test that makes a new engine starts clean.
template <class S> struct RunDatas : Tracked {
  static S& Ins() { return engine::Module<S>(); }
};
