#include "battle/visual/Rotors.h"

using engine::Node;

namespace {

constexpr const char *kBlades = "_normal", *kDisc = "_dynamic";

}  // namespace

Rotors FindRotors(const Node& root) {
  Rotors rotors;
  engine::FindAllBelow(root, "rotate", rotors);
  std::erase_if(rotors, [](const auto& node) { return node->name.ends_with(kBlades) || node->name.ends_with(kDisc); });
  return rotors;
}

void ShowRotors(const Rotors& rotors, bool fast) {
  for (const auto& rotor : rotors)
    for (const auto& [look, shown] : {std::pair(kBlades, !fast), std::pair(kDisc, fast)})
      if (const Ref<Node> part = engine::FindBelow(*rotor, rotor->name + look)) part->SetActive(shown);
}

void TurnRotors(const Rotors& rotors, float degrees) {
  for (const auto& rotor : rotors)
    rotor->SetLocalRotation(rotor->LocalRotation() * engine::AngleAxis(degrees, engine::kUp));
}
