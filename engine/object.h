#pragma once

#include "base/Tracked.h"

#include <string>

namespace engine {

// Base of nodes and components. Others hold it by `Ref`; the engine owns the memory and frees it at the frame's end.
class Object : public Tracked {
public:
  std::string name;

protected:
  friend class Engine;
  friend class Node;
  Object() = default;
};

class Node;

// Ends an object: its hooks run and every `Ref` to it is empty afterwards.
void DestroyNow(Ref<Object> object);  // within this call
void Destroy(Ref<Object> object);     // at the end of the frame

}  // namespace engine
