/*
 * Tells the renderer how to draw a material, given the name of its shader. A fixed table maps each
 * known name to a shader text, the defines that switch on parts of it, a blend mode and flags.
 * Many names share one shader text and differ only in defines or state. Lookup is a plain search
 * from the top and always yields a row, so callers needn't handle a missing one.
 */
#include "engine_gl/looks.h"

#include "engine/log.h"

#include <algorithm>
#include <string>

namespace engine::gl {
namespace {

// Fields left out at the end of a row keep the defaults of Look: no blending, no flags, no second
// look. Fields go by position, so a row with a second look must spell out blend and flags before
// it, as in Blend::None, 0, "Outline". Flags are bits: kBothSides | kHidesNothing | kOnGround is 1
// + 8 + 16 = 25. The first row must stay plain scenery, because FindLook falls back to it by
// position.
constexpr Look kLooks[] = {
    {"Scenery", "scenery", ""},
    {"Scenery/Cutout", "scenery", "CUTOUT", Blend::None, kBothSides},
    {"Room", "room", ""},
    {"Terrain", "terrain", ""},
    {"Water", "water", "", Blend::Alpha},

    {"TarskWar/VehicleDecal", "vehicle", ""},
    {"TarskWar/VehicleDecalAgent", "vehicle", ""},
    {"TarskWar/VehicleDecalPBR", "vehicle", ""},
    {"TarskWar/VehicleMetal", "vehicle", ""},
    {"TarskWar/VehicleTrack", "vehicle", ""},
    {"TarskWar/VehicleTrackAgent", "vehicle", ""},
    {"TarskWar/VehicleDecalAlpha", "vehicle", "SEE_THROUGH", Blend::Alpha},
    {"TarskWar/VehicleDecalOutline", "vehicle", "", Blend::None, 0, "Outline"},
    {"TarskWar/VehicleDecalOutlineEX", "vehicle", "", Blend::None, 0, "Outline"},
    {"TarskWar/VehicleDecalKeepOutline", "vehicle", "", Blend::None, 0, "Outline"},
    {"TarskWar/VehicleDecalOutlineFill", "vehicle", "", Blend::None, 0, "OutlineFill"},
    {"Outline", "outline", "", Blend::Alpha, kBackSides},
    {"OutlineFill", "outline", "FILL", Blend::Alpha, kOnGround},

    {"TarskWar/Grass", "grass", "", Blend::None, kBothSides},
    {"Grass/Scattered", "grass", "SCATTERED", Blend::None, kBothSides},
    {"TarskWar/TreeLeaf", "leaves", "CUTOUT", Blend::None, kBothSides},
    {"TarskWar/TreeTransparent", "leaves", "CUTOUT", Blend::Unseen, kBothSides, "TreeSkin"},
    {"TreeSkin", "leaves", "CUTOUT SEE_THROUGH", Blend::Alpha, kBothSides},  // without the branches behind it

    {"TarskWar/Decal", "scenery", "SEE_THROUGH", Blend::Alpha,
     kBothSides | kHidesNothing | kOnGround},  // tracks also leave marks backwards
    {"TarskWar/Transparent/DoubleSideTransparent", "scenery", "SEE_THROUGH", Blend::Alpha, kBothSides | kHidesNothing},
    {"TarskWar/AlphaRenderShadow", "shadow", "CATCHER", Blend::Alpha, kHidesNothing},
    {"FakeShadow", "shadow", "BLOB", Blend::Alpha, kBothSides | kHidesNothing | kOnGround},

    {"Unlit/Color", "scenery", "UNLIT SEE_THROUGH", Blend::Alpha, kBothSides},
    {"Unlit/ColorNoDepth", "scenery", "UNLIT SEE_THROUGH", Blend::Alpha, kBothSides | kOverAll},
    {"TarskWar/FlatNoDepth", "scenery", "UNLIT SEE_THROUGH", Blend::Alpha, kBothSides | kOverAll},

    {"TarskWar/Particles/Additive", "particle", "", Blend::Add, kBothSides | kHidesNothing},
    {"TarskWar/Particles/AlphaBlend", "particle", "LIT", Blend::Alpha, kBothSides | kHidesNothing},
    {"Particles/Additive", "particle", "", Blend::Add, kBothSides | kHidesNothing},
    {"Particles/Blend", "particle", "LIT", Blend::Alpha, kBothSides | kHidesNothing},
    {"TarskWar/Particles/DistortionParticles", "heat", "", Blend::Alpha, kBothSides | kHidesNothing | kBends},
    {"Particles/Distortion", "heat", "", Blend::Alpha, kBothSides | kHidesNothing | kBends},

    {"Depth", "depth", "", Blend::None, kBothSides},
    {"Depth/Cutout", "depth", "CUTOUT", Blend::None, kBothSides},
};

}  // namespace

// The span points into the constant table, so it stays valid as long as the program runs.
std::span<const Look> AllLooks() { return kLooks; }

const Look& FindLook(std::string_view name) {
  // Compares whole names, including case and any path before a slash. If a name stood in two rows,
  // the upper one would win.
  const auto found = std::ranges::find(kLooks, name, &Look::name);
  if (found != std::end(kLooks)) return *found;
  LogWarning("There is no shader \"{0}\": what has it is drawn as plain scenery.", name);
  return kLooks[0];
}

}  // namespace engine::gl
