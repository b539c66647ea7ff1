/*
 * Finds the turning nodes of a model by pieces of their names, then turns them or swaps their two
 * looks. Nothing is remembered here: the caller keeps the list that a search returns and passes it
 * to the other functions.
 */
#include "battle/visual/Rotors.h"

#include <algorithm>

using engine::Node;

namespace {

constexpr std::string_view kBlades = "_normal", kDisc = "_dynamic";

bool Has(const Ref<Node>& node, std::string_view look) { return node->name.find(look) != std::string::npos; }

// A rotor may be a look itself.
Ref<Node> PartOf(const Ref<Node>& rotor, std::string_view look) {
  if (Has(rotor, look)) return rotor;
  Rotors parts;
  engine::FindAllBelow(*rotor, look, parts);
  return parts.empty() ? nullptr : parts.front();
}

}  // namespace

Rotors FindRotors(const Node& root) {
  Rotors rotors;
  engine::FindAllBelow(root, "rotate", rotors);
  // The filter needs this copy, because erase_if shifts elements of `rotors` while it still looks
  // for parents. A look left in the list beside its rotor would be turned twice.
  const Rotors all = rotors;
  std::erase_if(rotors, [&](const auto& node) {  // these turn with their rotor
    return (Has(node, kBlades) || Has(node, kDisc)) && std::ranges::find(all, node->Parent()) != all.end();
  });
  return rotors;
}

Rotors FindDroneRotors(const Node& root) {
  Rotors rotors = FindRotors(root);
  if (rotors.empty()) engine::FindAllBelow(root, "", rotors);
  return rotors;
}

Ref<Node> BladesOf(const Ref<Node>& rotor) { return PartOf(rotor, kBlades); }

void ShowRotors(const Rotors& rotors, bool fast) {
  for (const auto& rotor : rotors)
    for (const auto& [look, shown] : {std::pair(kBlades, !fast), std::pair(kDisc, fast)})
      if (const Ref<Node> part = PartOf(rotor, look)) part->SetActive(shown);
}

void TurnRotors(const Rotors& rotors, float degrees) {
  // Adds to the present rotation, so callers pass the angle of this step and not a total.
  for (const auto& rotor : rotors)
    rotor->SetLocalRotation(rotor->LocalRotation() * engine::AngleAxis(degrees, engine::kUp));
}
