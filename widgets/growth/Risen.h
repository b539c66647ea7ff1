#pragma once

#include "engine/node.h"

#include <string>
#include <vector>

// The effect of an upgrade: plays an `fx` of the layout when what is shown beside it has risen. `what` identifies that
// thing, `height` is how far it has come: its rank, or rank and level. Call it whenever the thing is shown; the effect
// plays only if the same thing was lower before, and its place has stayed visible since.
//
//   RisenLight  fx look=razi_ui_pinjie_shengji hidden       in the layout, over what rises
//   ShowRisen(Find<engine::Node>("RisenLight"), skill.name, {skill.level});
//
// A `GrowthPanel` does so by itself. A cell of a list needs nothing else, whatever it shows next.
void ShowRisen(const Ref<engine::Node>& effect, const std::string& what, std::vector<int> height);

// Shows the label that says "highest level", which shrinks into its place, or hides it.
void ShowFinished(const Ref<engine::Node>& label, bool finished);
