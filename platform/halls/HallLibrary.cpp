#include "platform/halls/HallLibrary.h"

#include <dlfcn.h>

void* HallLibraries::Load(const std::string& library, const char* function) {
  const std::string file = library.find('/') == library.npos ? "lib" + library + ".so" : library + ".so";
  // Never unloaded, since its threads may still call the game.
  void* const loaded = dlopen(file.c_str(), RTLD_NOW | RTLD_NODELETE);
  return loaded ? dlsym(loaded, function) : nullptr;
}
