#pragma once

#include "engine/component.h"

namespace engine {

// On a screen's root: plays what its layout file marks with `show`, forwards when the screen comes and backwards when it
// goes.
class UIPlayTween : public Component {
public:
  // One action, called once the last of them has ended. Whoever plays them sets it.
  VoidFunctionCallback onFinished;
  virtual void Play(bool forward) = 0;  // from where they stand
};

}  // namespace engine
