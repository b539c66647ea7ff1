#pragma once

#include "engine/node.h"

#include <span>
#include <vector>

// What turns on a model: its nodes "…rotate…". One may have two looks: "…_normal…" are blades, "…_dynamic…" is the disc
// that they become when they run fast.
using Rotors = std::vector<Ref<engine::Node>>;

Rotors FindRotors(const engine::Node& root);
Rotors FindDroneRotors(const engine::Node& root);            // of a drone without such nodes: all that is below it
Ref<engine::Node> BladesOf(const Ref<engine::Node>& rotor);  // empty: it has only one look
void ShowRotors(const Rotors& rotors, bool fast);
void TurnRotors(const Rotors& rotors, float degrees);
