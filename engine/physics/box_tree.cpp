/*
 * Keeps boxes in a binary tree whose nodes live in one vector and refer to each other by index. An
 * inner node has two children and a box that joins theirs. Link and Unlink change the structure,
 * then Refit walks up to the root, renews the boxes and lets Improve swap branches. Only links
 * change, so the index of a leaf stays valid until it is removed.
 */
#include "engine/physics/box_tree.h"

#include <algorithm>

namespace engine::physics {
namespace {

// Half the surface area; the factor doesn't matter, since areas are only compared with each other.
float Area(const Bounds& box) {
  const Vec3 size = box.Size();
  return size.x * size.y + size.y * size.z + size.z * size.x;
}

Bounds Joined(Bounds a, const Bounds& b) {
  a.Add(b);
  return a;
}

}  // namespace

int BoxTree::NewNode() {
  if (free_ < 0) {
    // May move all nodes in memory: don't hold a reference to a node across NewNode.
    nodes_.emplace_back();
    return int(nodes_.size()) - 1;
  }
  const int index = free_;
  // Must be read before the node is reset, as the list of free nodes runs through `parent`.
  free_ = nodes_[index].parent;
  nodes_[index] = {};
  return index;
}

void BoxTree::Free(int index) {
  nodes_[index].parent = free_;
  free_ = index;
}

int BoxTree::Insert(const Bounds& box, Item item) {
  const int leaf = NewNode();
  nodes_[leaf].box = box;
  nodes_[leaf].item = item;
  Link(leaf);
  return leaf;
}

void BoxTree::Remove(int leaf) {
  Unlink(leaf);
  Free(leaf);
}

void BoxTree::Move(int leaf, const Bounds& box) {
  if (nodes_[leaf].box.Touches(box)) {
    // A small move: only the boxes of the ancestors are updated. The tree stays good enough until the box moves
    // farther.
    nodes_[leaf].box = box;
    for (int above = nodes_[leaf].parent; above >= 0; above = nodes_[above].parent) {
      const auto& [first, second] = nodes_[above].children;
      const Bounds joined = Joined(nodes_[first].box, nodes_[second].box);
      // If this box stays the same, so do those of all nodes above it.
      if (joined.min == nodes_[above].box.min && joined.max == nodes_[above].box.max) return;
      nodes_[above].box = joined;
    }
    return;
  }
  // Link sets the parent of the leaf again, so its old value may stay behind here.
  Unlink(leaf);
  nodes_[leaf].box = box;
  Link(leaf);
}

// Descends while inserting the box deeper costs less surface area than making it a sibling of the current node.
int BoxTree::BestSibling(const Bounds& box) const {
  int index = root_;
  while (!nodes_[index].Leaf()) {
    const Node& node = nodes_[index];
    const float joined = Area(Joined(node.box, box)), grown = joined - Area(node.box);
    // What it costs to go on into a child. Say this node grows by 2: a leaf whose joined box has
    // area 5 costs 7, since a new parent of that size is needed. An inner child that grows from 4
    // to 6 costs only 2 + 2 = 4.
    const auto cost = [&](int child) {
      const Bounds& other = nodes_[child].box;
      return grown + Area(Joined(other, box)) - (nodes_[child].Leaf() ? 0 : Area(other));
    };
    const float first = cost(node.children[0]), second = cost(node.children[1]);
    if (joined <= std::min(first, second)) break;
    index = node.children[second < first];
  }
  return index;
}

void BoxTree::Link(int leaf) {
  if (root_ < 0) {
    root_ = leaf;
    nodes_[leaf].parent = -1;
    return;
  }
  const int sibling = BestSibling(nodes_[leaf].box), above = nodes_[sibling].parent, parent = NewNode();
  nodes_[parent].parent = above;
  nodes_[parent].children[0] = sibling;
  nodes_[parent].children[1] = leaf;
  nodes_[sibling].parent = nodes_[leaf].parent = parent;
  if (above < 0)
    root_ = parent;
  else
    nodes_[above].children[nodes_[above].children[1] == sibling] = parent;
  // Only now does the new parent get its box, so both children must be linked before.
  Refit(parent);
}

void BoxTree::Unlink(int leaf) {
  const int parent = nodes_[leaf].parent;
  if (parent < 0) {
    root_ = -1;
    return;
  }
  // The comparison yields 0 or 1 and so picks the other child. A node can't keep a single child,
  // so the sibling takes the place of the parent.
  const int sibling = nodes_[parent].children[nodes_[parent].children[0] == leaf], above = nodes_[parent].parent;
  nodes_[sibling].parent = above;
  if (above < 0)
    root_ = sibling;
  else
    nodes_[above].children[nodes_[above].children[1] == parent] = sibling;
  // Overwrites the parent link of the freed node, which is why `above` was read earlier.
  Free(parent);
  if (above >= 0) Refit(above);
}

void BoxTree::Refit(int index) {
  for (; index >= 0; index = nodes_[index].parent) {
    Node& node = nodes_[index];
    node.box = Joined(nodes_[node.children[0]].box, nodes_[node.children[1]].box);
    Improve(index);
  }
}

void BoxTree::Improve(int index) {
  Node& node = nodes_[index];
  float gain = 0;
  int side = -1, grandchild = -1;
  for (int i = 0; i < 2; ++i) {
    // Tries to swap child i with a child of the other child.
    const Node& other = nodes_[node.children[1 - i]];
    if (other.Leaf()) continue;
    for (int k = 0; k < 2; ++k) {
      const Bounds& stays = nodes_[other.children[1 - k]].box;
      // If `other` has area 10 and the child that stays, joined with child i, has 6, the swap
      // gains 4. Only a real gain counts, so equal trees are left alone.
      const float less = Area(other.box) - Area(Joined(stays, nodes_[node.children[i]].box));
      if (less > gain) {
        gain = less;
        side = i;
        grandchild = k;
      }
    }
  }
  if (side < 0) return;
  const int down = node.children[side], other = node.children[1 - side], up = nodes_[other].children[grandchild];
  node.children[side] = up;
  nodes_[other].children[grandchild] = down;
  nodes_[up].parent = index;
  nodes_[down].parent = other;
  // The box of `node` needs no update: the same leaves are below it as before the swap.
  nodes_[other].box = Joined(nodes_[nodes_[other].children[0]].box, nodes_[nodes_[other].children[1]].box);
}

}  // namespace engine::physics
