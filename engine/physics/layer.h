#pragma once

namespace engine {

class Node;

// Physics keeps colliders by layer. Once they are awake, the layer of their node changes through this.
void SetLayer(Node& node, int layer);

}  // namespace engine
