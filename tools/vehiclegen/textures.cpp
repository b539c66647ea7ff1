/*
 * Computes the shared vehicle textures, the camouflage and the particle pictures from noise and
 * simple formulas, without source images. A picture is a function of u and v that returns a
 * colour; WriteVehicleTextures hands these functions to MakePicture and stores the results under
 * fixed paths. Camouflage takes a detour: a pattern returns only the shares of dark and light, and
 * a table of colours turns one pattern into several paints. The functions keep no state between
 * pixels. Smooth rises from 0 at its first number to 1 at its second, and falls where the first is
 * the larger.
 */
#include "tools/vehiclegen/textures.h"

#include "engine/math/trig.h"
#include "tools/modelling/output.h"
#include "tools/modelling/picture.h"
#include "tools/vehiclegen/decals.h"
#include "tools/vehiclegen/track.h"

#include <numbers>

namespace vehiclegen {
namespace {

using namespace modelling;
using engine::Clamp01;
using engine::Lerp;

Color Grey(float bright, float alpha = 1) { return {bright, bright, bright, alpha}; }

// Almost white, since the vertices have the colours. Slightly worn, with dust and a few dull spots.
Color Skin(float u, float v) {
  const float dust = Clouds(u * 8, v * 8, 8, 4, 1), spots = Clouds(u * 32, v * 32, 32, 2, 2);
  // A scratch is the thin line where the noise passes 0.5, within 0.02 of it. The larger factor on
  // v stretches the lines along u, and the second Smooth keeps them to places where spots exceeds
  // 0.62.
  const float scratch = Smooth(0.02f, 0.0f, std::fabs(Noise(u * 6, v * 40, 40, 3) - 0.5f)) * Smooth(0.62f, 0.8f, spots);
  return Grey(0.86f + 0.16f * (dust - 0.5f) + 0.06f * (spots - 0.5f) + 0.1f * scratch);
}

// The links of a track. Left half: the pads that touch the ground; right half: the side on which the wheels run.
Color Track(float u, float v) {
  const float along = v * kLinksInTile, link = along - std::floor(along);
  // Dark at both ends of a link. v = 0 and v = 1 both fall on such a seam, so the tile's ends meet
  // there; this needs a whole number of links.
  const float gap = Smooth(0.0f, 0.10f, std::min(link, 1 - link));
  const bool outside = u < 0.5f;
  const float across = outside ? u * 2 : (u - 0.5f) * 2;
  const float middle = std::fabs(across - 0.5f) * 2;
  float bright = 0.50f;
  if (outside) {
    const float bar = Smooth(0.26f, 0.32f, link) * Smooth(0.74f, 0.68f, link);  // the raised bar of each link
    const float split = Smooth(0.06f, 0.12f, middle) * Smooth(1.0f, 0.93f, middle);
    bright = Lerp(0.42f, 0.82f, bar * split);
  } else {
    bright = Lerp(0.45f, 0.66f, Smooth(0.25f, 0.4f, std::fabs(link - 0.5f) * 2));
  }
  const float dirt = Clouds(u * 8, v * 256, 256, 2, 7);
  const Color mud = Rgb(0x8A7355);
  return Lerp(Grey(bright * Lerp(0.35f, 1.0f, gap)), Bright(mud, bright * 1.1f), 0.35f * Smooth(0.45f, 0.75f, dirt));
}

// Track marks on the ground: those of two links.
Color Trail(float u, float v) {
  const float link = v * 2 - std::floor(v * 2), side = Smooth(0, 0.14f, std::min(u, 1 - u));
  const float bar = Smooth(0.12f, 0.2f, link) * Smooth(0.62f, 0.5f, link), worn = Clouds(u * 4, v * 4, 4, 3, 17);
  const Color soil = Lerp(Rgb(0x57452F), Rgb(0x6E5A40), worn);
  return {soil.r, soil.g, soil.b, side * (0.28f + 0.4f * bar) * (0.65f + 0.6f * worn)};
}

// ---- camouflage: the dark and light parts of each pattern. All patterns repeat seamlessly.

struct Spots {
  // Dark is mixed into the ground first and light over the result, so where light is 1 the dark
  // share no longer matters.
  float dark, light;  // 0 … 1
};

Spots Patches(float u, float v) {  // large and soft-edged
  // Shifts the coordinates a little to make the outlines less regular. The shift itself repeats
  // with the tile, so the shifted pattern does too.
  const float wobbleU = u + 0.05f * (Clouds(u * 4, v * 4, 4, 2, 21) - 0.5f),
              wobbleV = v + 0.05f * (Clouds(u * 4, v * 4, 4, 2, 22) - 0.5f);
  // The two calls differ only in the last number; with the same one, light would lie inside dark
  // and hide its middle.
  const float a = Clouds(wobbleU * 6, wobbleV * 6, 6, 2, 23), b = Clouds(wobbleU * 6, wobbleV * 6, 6, 2, 29);
  return {Smooth(0.54f, 0.56f, a), Smooth(0.62f, 0.64f, b)};
}
Spots Pixels(float u, float v) {
  constexpr float kSide = 40;
  // Samples Patches at the middle of one of 40 × 40 squares, so that a whole square gets one
  // colour: u = 0.51 gives 20.4, which is square 20, read at 20.5 / 40 = 0.5125.
  return Patches((std::floor(u * kSide) + 0.5f) / kSide, (std::floor(v * kSide) + 0.5f) / kSide);
}
Spots Stripes(float u, float v) {  // tiger stripes
  // Five waves from v = 0 to 1: a whole number, or the stripes would break at the tile's border.
  // The noise moves them along v, which bends them.
  const float wave = trig::Sin(2 * std::numbers::pi_v<float> * (v * 5 + 0.9f * Clouds(u * 4, v * 4, 4, 2, 51)));
  const float thick = Clouds(u * 6, v * 3, 3, 2, 52);
  // Dark sits on the crests and light in the troughs, hence -wave. The noise in thick moves both
  // limits, so that the stripes swell and taper.
  return {Smooth(0.62f, 0.68f, wave + 0.7f * (thick - 0.5f)), Smooth(0.9f, 0.95f, -wave + 0.4f * (thick - 0.5f))};
}
Spots Splinters(float u, float v) {  // shapes with straight edges
  // A zigzag that is 1 at whole numbers and 0 halfway between them. Its straight slopes give the
  // sums below straight edges.
  const auto fold = [](float x) { return std::fabs(x - std::floor(x) - 0.5f) * 2; };
  // The factors of u and v are whole numbers, so a step of 1 in either adds whole periods and the
  // tile closes. Constants such as 0.3 only shift a fold.
  const float a = fold(2 * u + v) + fold(3 * v - u) + fold(u - 2 * v + 0.3f);
  const float b = fold(2 * v + 3 * u) + fold(2 * u - v + 0.2f) + fold(u + v);
  return {a > 1.72f ? 1.f : 0.f, b > 1.95f ? 1.f : 0.f};
}
Spots Strokes(float u, float v) {  // long strokes of a dry brush
  const float a = Clouds(u * 3, v * 14, {3, 14}, 2, 61), b = Clouds(u * 3, v * 14, {3, 14}, 2, 62);
  return {Smooth(0.56f, 0.6f, a), Smooth(0.64f, 0.68f, b)};
}

Spots Rosettes(float u, float v) {  // leopard spots: broken rings around a darker middle
  const float out = Cells(u * 9, v * 9, 9, 81).nearest + 0.12f * (Noise(u * 36, v * 36, 36, 82) - 0.5f);
  const float ring = Smooth(0.2f, 0.23f, out) * Smooth(0.38f, 0.35f, out);
  return {ring * Smooth(0.36f, 0.42f, Noise(u * 27, v * 27, 27, 83)), Smooth(0.22f, 0.2f, out)};
}
// Fields of stripes in different directions, which obscure the vehicle's outline.
Spots Dazzle(float u, float v) {
  // Compares with 0 and not with 1, because % gives -1 for odd negative numbers, and some of the
  // sums here fall below 0.
  const auto odd = [](float x) { return int(std::floor(x)) % 2 != 0; };
  const bool across = odd(2 * u + 2 * v), steep = odd(2 * u - 2 * v + 0.4f);
  // The factors are even, so crossing the tile's border skips an even number of stripes and odd()
  // gives the same answer on both sides.
  const float along = across ? (steep ? 8 * u + 2 * v : 2 * u - 8 * v) : (steep ? 6 * u - 6 * v : 4 * u + 10 * v);
  return {odd(along) ? 1.f : 0.f, !odd(along) && across ? 1.f : 0.f};
}
Spots Honeycomb(float u, float v) {
  // Twelve cells across and seven pairs of rows: 7 × 1.732 = 12.1, close enough to 12 for the
  // hexagons to look regular in a square picture.
  constexpr int kAcross = 12, kRows = 7;
  constexpr float kRow = std::numbers::sqrt3_v<float>;  // two rows of cells, for cells of width 1
  float edge = 0, chance = 0;
  for (const float shift : {0.f, 0.5f}) {  // every second row is shifted by half a cell
    const float x = u * kAcross + shift, y = v * kRows + shift;
    const float left = std::floor(x), low = std::floor(y);
    const Vec2 at{std::fabs(x - left - 0.5f), std::fabs(y - low - 0.5f) * kRow};
    // The depth inside the hexagon, in cell widths: 0.5 at its centre, 0 on its border and
    // negative outside.
    const float inside = 0.5f - std::max(at.x, 0.5f * at.x + 0.5f * kRow * at.y);
    // The hexagons of the two grids cover the plane together, so the grid in which the point lies
    // deeper is the one that owns it.
    if (inside < edge) continue;
    edge = inside;
    // The remainder gives a cell cut by the right border the same chance as its other half on the
    // left.
    chance = Noise(float(int(left) % kAcross) * 1.7f + shift, float(int(low) % kRows) * 1.7f + shift, 64, 84);
  }
  return {Smooth(0.07f, 0.045f, edge), Smooth(0.07f, 0.09f, edge) * (chance > 0.55f ? 1.f : 0.f)};
}
Spots Contours(float u, float v) {  // contour lines of a map, and its high ground
  const float height = Clouds(u * 4, v * 4, 4, 2, 85), line = height * 14 - std::floor(height * 14);
  return {Smooth(0.16f, 0.1f, std::min(line, 1 - line)), 0.8f * Smooth(0.54f, 0.56f, height)};
}
Spots Cracks(float u, float v) {  // glowing lava between cooled plates
  const float bentU = u * 7 + 0.3f * (Noise(u * 21, v * 21, 21, 86) - 0.5f),
              bentV = v * 7 + 0.3f * (Noise(u * 21, v * 21, 21, 87) - 0.5f);
  const auto plate = Cells(bentU, bentV, 7, 88);
  // On the border between two plates the two nearest cell points are equally far away, so a small
  // difference marks a crack.
  return {Smooth(0.5f, 0.56f, Clouds(u * 8, v * 8, 8, 3, 89)), Smooth(0.07f, 0.03f, plate.second - plate.nearest)};
}
Spots Tartan(float u, float v) {
  const auto bands = [](float x) {
    const float at = x * 4 - std::floor(x * 4);
    return Spots{at < 0.45f ? 0.5f : 0.f, std::fabs(at - 0.72f) < 0.03f || std::fabs(at - 0.22f) < 0.015f ? 0.6f : 0.f};
  };
  const Spots down = bands(u), across = bands(v);
  // Crossing dark bands add up to 1, as in woven cloth, while crossing light lines stay at 0.6.
  return {down.dark + across.dark, std::max(down.light, across.light)};
}

// ---- paints for single parts, and themes

Color Brass(float u, float v) {  // polished brass, with brown stains
  const float rubbed = Clouds(u * 3, v * 12, {3, 12}, 3, 71), old = Clouds(u * 8, v * 8, 8, 3, 72);
  return Lerp(Lerp(Rgb(0xC99B45), Rgb(0xECCB7E), Smooth(0.45f, 0.75f, rubbed)), Rgb(0x80592C),
              0.8f * Smooth(0.6f, 0.75f, old));
}
Color Tempered(float u, float v) {  // the colours of heated steel
  constexpr int kHeats[] = {0xD8B36A, 0xB0713F, 0x7A4470, 0x3C5C9C, 0x6FA3B8, 0xD8B36A};
  const float heat = 5 * (u + 0.12f * (Clouds(u * 4, v * 4, 4, 3, 73) - 0.5f));
  const int step = int(std::floor(heat));
  // The noise can push heat below 0 or above 5, and the remainder brings the step back to 0 … 4.
  // Heat -0.2 gives step -1, so colours 4 and 5 are mixed by 0.8. The list ends with its first
  // colour, so this leaves no seam.
  return Lerp(Rgb(kHeats[(step + 5) % 5]), Rgb(kHeats[(step + 5) % 5 + 1]), heat - float(step));
}
Color Scales(float u, float v) {  // grey, to be tinted by the part's own colour
  constexpr float kRows = 16;
  // Every second row is shifted by half a scale. Eight scales fit across and 16 rows are an even
  // number, so the shifted rows also meet at the tile's border.
  const float row = std::floor(v * kRows), x = u * kRows / 2 + 0.5f * float(int(row) % 2);
  const float beside = (x - std::floor(x) - 0.5f) * 2, up = v * kRows - row, round = Length(Vec2{beside, 1 - up});
  return Grey(round < 1 ? Lerp(1.1f, 0.62f, round * round) : 0.5f);
}
Color ScalesRelief(float u, float v) {  // their normal map: bright parts are higher
  // Half a pixel of a picture 512 wide, so the two samples of a slope lie one pixel apart.
  constexpr float kStep = 1 / 1024.f, kHeight = 0.015f;
  const auto height = [](float x, float y) { return kHeight * Scales(x, y).r; };
  // x is the lower side minus the upper one but y is the reverse, so the normal's y points against
  // v. z is the distance between the samples, which makes the other two true slopes.
  const engine::Vec3 normal = Normalize(engine::Vec3{height(u - kStep, v) - height(u + kStep, v),
                                                     height(u, v + kStep) - height(u, v - kStep), 2 * kStep});
  return {normal.x / 2 + 0.5f, normal.y / 2 + 0.5f, normal.z / 2 + 0.5f, 1};
}
Color SignalRed(float u, float v) { return Lerp(Rgb(0xC23A28), Rgb(0xA22C20), Clouds(u * 6, v * 6, 6, 3, 74)); }

// Northern lights in a night sky. The brighter they are, the more they glow.
float Curtain(float u, float v) {
  const float wave =
      v * 3 + 0.5f * Clouds(u * 4, v * 2, {4, 2}, 2, 75) + 0.35f * trig::Sin(2 * std::numbers::pi_v<float> * u);
  const float up = wave - std::floor(wave);
  // A sharp edge where up is 0, then a long fade. up stays below 1, so the power gets no negative
  // base. The last factor can exceed 1, hence the clamp in Aurora.
  return Smooth(0, 0.08f, up) * trig::Pow(1 - up, 1.8f) * (0.7f + 0.5f * Noise(u * 48, v * 3, {48, 3}, 76));
}
Color Aurora(float u, float v) {
  const float light = Clamp01(Curtain(u, v)), stars = Smooth(0.1f, 0.05f, Cells(u * 24, v * 24, 24, 77).nearest);
  const Color night = Lerp(Rgb(0x16203F), Rgb(0x243463), Clouds(u * 4, v * 4, 4, 2, 78));
  const Color curtain = Lerp(Rgb(0x7B55C8), Rgb(0x49E0A4), Smooth(0.25f, 0.7f, light));
  return Lerp(Lerp(night, Rgb(0xDDE8FF), 0.7f * stars), curtain, Smooth(0.05f, 0.6f, light));
}
Color AuroraGlow(float u, float v) { return Grey(Smooth(0.35f, 0.75f, Clouds(u * 3, v * 3, 3, 2, 79))); }
// The light share of the pattern behind camo_lava, so the glow lies exactly on its cracks.
Color LavaGlow(float u, float v) { return Grey(Cracks(u, v).light); }
Color AuroraNight(float u, float v) { return Lerp(Rgb(0x1A2548), Rgb(0x2C3F74), Clouds(u * 6, v * 6, 6, 3, 80)); }

Color Damage(float u, float v) {
  const float soot = Clouds(u * 6, v * 6, 6, 4, 31), burst = Cells(u * 5, v * 5, 5, 32).nearest;
  return Bright(Lerp(Rgb(0x2B2622), Rgb(0xC9A98A), Smooth(0.3f, 0.7f, soot * 0.7f + burst * 0.5f)), 1);
}

// A reflection map, as a sphere seen from above: meadow at the rim, sky in the middle, a few clouds.
Color Mirrored(float u, float v) {
  const float out = Length(engine::Vec2{u - 0.5f, v - 0.5f}) * 2;
  const float cloud = Smooth(0.5f, 0.75f, Clouds(u * 5, v * 5, 5, 3, 41));
  return Lerp(Lerp(Grey(0.92f), Grey(1.0f), cloud), Rgb(0xB9B89A), Smooth(0.62f, 0.75f, out));
}

// The reflection map for polished surfaces: the bright horizon above a dark wood, and long clouds.
Color MirroredSharply(float u, float v) {
  const float out = Length(engine::Vec2{u - 0.5f, v - 0.5f}) * 2;
  const float cloud = Smooth(0.52f, 0.6f, Clouds(u * 3, v * 9, 9, 3, 42)),
              ridge = 0.7f + 0.05f * Noise(u * 24, v * 24, 24, 43);
  const Color sky = Lerp(Lerp(Grey(0.6f), Grey(1.0f), Smooth(0.2f, 0.65f, out)), Grey(1.0f), 0.7f * cloud);
  return Lerp(sky, Lerp(Rgb(0x4A4F40), Rgb(0xA39C7C), Smooth(0.78f, 0.95f, out)), Smooth(ridge - 0.01f, ridge, out));
}

// A fast rotor: faint rings, a little darker where a blade has just been.
Color Rotor(float u, float v) {
  const Vec2 at{u - 0.5f, v - 0.5f};
  // The cosine of twice the angle reaches 1 or -1 four times in a turn, so there are four blades;
  // the power narrows them.
  const float out = Length(at) * 2, blade = trig::Pow(std::fabs(trig::Cos(2 * trig::Atan2(at.y, at.x))), 6.0f);
  return {0.16f, 0.17f, 0.16f, Smooth(1, 0.97f, out) * (0.12f + 0.2f * blade + 0.15f * Smooth(0.93f, 0.96f, out))};
}

// ---- particle textures; white, since particles have their own colours

float Out(float u, float v) { return Length(engine::Vec2{u - 0.5f, v - 0.5f}) * 2; }

Color Puff(float u, float v) {
  const float lumps = Clouds(u * 5, v * 5, 64, 4, 101), edge = Out(u, v) + 0.55f * (lumps - 0.5f);
  return Grey(0.82f + 0.18f * Clouds(u * 5 + 0.5f, v * 5 - 0.6f, 64, 3, 101), 0.9f * Smooth(0.95f, 0.25f, edge));
}
Color Glow(float u, float v) {
  // Clamped because Out reaches 1.41 in the corners: squaring -0.41 would make them glow again.
  const float near = Clamp01(1 - Out(u, v));
  return Bright({1, 1, 1, 1}, near * near * (0.75f + 0.5f * Clouds(u * 6, v * 6, 64, 3, 103)));
}
Color Spark(float u, float v) { return Grey(Smooth(1, 0.2f, Out(u, v))); }
Color Crumb(float u, float v) {
  const float edge = Out(u, v) + 0.8f * (Noise(u * 4, v * 4, 64, 105) - 0.5f);
  return Grey(0.75f + 0.5f * (u + v - 1), Smooth(0.75f, 0.66f, edge));
}
Color Leaf(float u, float v) {
  const float half = 0.34f * trig::Sin(v * 3.14159f), beside = std::fabs(u - 0.5f);
  return Grey(beside < 0.03f ? 0.8f : u < 0.5f ? 0.92f : 1.0f, Smooth(half, half - 0.05f, beside));
}

Color Ring(float u, float v) {  // sharp outside, fading inwards
  const float out = Out(u, v);
  return Grey(1, Smooth(0.98f, 0.93f, out) * trig::Pow(Clamp01(out / 0.93f), 9.0f));
}
Color Star(float u, float v) {  // four long rays
  const float x = std::fabs(u - 0.5f) * 2, y = std::fabs(v - 0.5f) * 2, near = Clamp01(1 - Out(u, v));
  // x * y is 0 on both axes, so the quotient is 1 along them and drops quickly beside them: at x =
  // y = 0.2 it is 0.02 / 0.06 = 0.33. That draws the rays, and 0.6 * near adds a round core.
  return Grey(1, Clamp01(near * near * (0.02f / (x * y + 0.02f) + 0.6f * near)));
}

Color Streak(float u, float v) {  // a tracer: bright at its head on the right
  const float beside = Clamp01(1 - std::fabs(v - 0.5f) * 2);
  return Grey(1, u * u * beside * beside * Smooth(1, 0.97f, u));
}

Color Dash(float u, float v) {  // a dash of a dotted line
  const float beside = std::fabs(v - 0.5f) * 2;
  // The dash fills about 60 % of the length, and the clear rest becomes the gap when the picture
  // repeats.
  return Grey(1, Smooth(0.95f, 0.7f, beside) * Smooth(0.62f, 0.57f, std::fabs(u - 0.5f) * 2));
}

}  // namespace

void WriteVehicleTextures(const Output& out) {
  out.Picture("Vehicles/Common/Skin", MakePicture(512, 512, Skin));
  out.Picture("Vehicles/Common/Track", MakePicture(64, 1024, Track));
  out.Picture("Vehicles/Common/Trail", MakePicture(64, 64, Trail));
  out.Picture("Vehicles/Common/Dash", MakePicture(64, 32, Dash));
  out.Picture("Vehicles/Common/Rotor", MakePicture(256, 256, Rotor));
  out.Picture("Vehicles/Common/DamageTex", MakePicture(256, 256, Damage));
  out.Picture("Vehicles/Common/CB_ComRef", MakePicture(128, 128, Mirrored));
  out.Picture("Vehicles/Common/CB_Parade", MakePicture(256, 256, MirroredSharply));
  constexpr std::pair<const char*, Color (*)(float, float)> kEffects[] = {
      {"Smoke", Puff}, {"Glow", Glow}, {"Spark", Spark}, {"Crumb", Crumb},
      {"Leaf", Leaf},  {"Ring", Ring}, {"Star", Star},   {"Streak", Streak}};
  for (const auto& [name, color] : kEffects) {
    out.Picture(std::string("Particles/Common/") + name, MakePicture(128, 128, color));
    out.Data(std::string("Particles/Common/") + name + ".png.json", {{"clamp", true}});
  }
  constexpr struct {
    const char* name;
    Spots (*pattern)(float, float);
    int ground, dark, light;
  } kCamouflage[] = {
      {"forest", Patches, 0x7F8C93, 0x545F67, 0xBDBDAF},    {"steppe", Patches, 0xB1956B, 0x826649, 0xD6C6A0},
      {"meadow", Strokes, 0x8E9557, 0x5D6B3B, 0xC2BC7E},    {"pines", Splinters, 0x5F7A4E, 0x3D5038, 0x93A271},
      {"dunes", Strokes, 0xC9BC99, 0xA08C66, 0xE4DCC4},     {"moor", Patches, 0x7E6B61, 0x53453F, 0xA8988A},
      {"reeds", Stripes, 0x8A9A63, 0x4F5E3D, 0xC3C592},     {"tiger", Stripes, 0xBE9F63, 0x6E5133, 0xDDCB98},
      {"pixels", Pixels, 0x7C8671, 0x4F5A4D, 0xB0B59C},     {"storm", Splinters, 0x5E7880, 0x3A4D56, 0x9DB0B3},
      {"clay", Splinters, 0x9A8B62, 0x6B5C40, 0xC4B78E},    {"ferns", Patches, 0x66806F, 0x3F5548, 0x9DB39B},
      {"stubble", Pixels, 0x9C9558, 0x6E693A, 0xC8BF82},    {"rust", Strokes, 0xA3603F, 0x70402B, 0xCF9A72},
      {"lichen", Pixels, 0x808B6C, 0x58614C, 0xB7BD9C},     {"night", Patches, 0x55624F, 0x343D33, 0x7D8871},
      {"polar", Splinters, 0xDCE3E4, 0xA3B3BB, 0xF6F9F8},   {"leopard", Rosettes, 0xC99A56, 0x3F2E20, 0xA8672E},
      {"dazzle", Dazzle, 0x8FA3AC, 0x27323B, 0xEEF0EA},     {"honeycomb", Honeycomb, 0xC98F2E, 0x4A3417, 0xEDBF5A},
      {"contours", Contours, 0xA9B07C, 0x6B5236, 0xCFCB9E}, {"lava", Cracks, 0x3B3532, 0x25211F, 0xF0812E},
      {"tartan", Tartan, 0x35603F, 0x1D2F4A, 0xD8C45A},
  };
  // The names are paths below GUI/Decal and may contain a folder. camo_lava_glow belongs to the
  // camouflage "lava" in the table above, so a change to Cracks alters both pictures together.
  constexpr std::pair<const char*, Color (*)(float, float)> kPaints[] = {{"gun_brass", Brass},
                                                                         {"gun_tempered", Tempered},
                                                                         {"Weapons/gun_scales_d", Scales},
                                                                         {"Weapons/gun_scales_n", ScalesRelief},
                                                                         {"shells_signal", SignalRed},
                                                                         {"theme_aurora", Aurora},
                                                                         {"theme_aurora_equip", AuroraNight},
                                                                         {"theme_aurora_glow", AuroraGlow},
                                                                         {"camo_lava_glow", LavaGlow}};
  for (const auto& [name, color] : kPaints) out.Picture(std::string("GUI/Decal/") + name, MakePicture(512, 512, color));
  for (const auto& camo : kCamouflage)
    out.Picture(std::string("GUI/Decal/camo_") + camo.name, MakePicture(512, 512, [&](float u, float v) {
                  const Spots spots = camo.pattern(u, v);
                  return Lerp(Lerp(Rgb(camo.ground), Rgb(camo.dark), spots.dark), Rgb(camo.light), spots.light);
                }));
  WriteDecals(out);
}

}  // namespace vehiclegen
