#pragma once

#include <functional>

namespace engine {

class Node;

// For what is switched off right after the call: it is still seen leaving, while nothing but the picture knows of it.
// `pose` puts it where it is after so many seconds.
void ShowLeaving(const Node& root, float seconds, const std::function<void(float passed)>& pose);

}  // namespace engine
