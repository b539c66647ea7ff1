#include "tools/vehiclegen/textures.h"

#include "tools/modelling/output.h"
#include "tools/modelling/picture.h"
#include "tools/vehiclegen/track.h"

namespace vehiclegen {
namespace {

using namespace modelling;
using engine::Clamp01;
using engine::Lerp;

Color Grey(float bright, float alpha = 1) { return {bright, bright, bright, alpha}; }

// Almost white: the vertices bring the colour. Worn a little, with dust and a few dull spots.
Color Skin(float u, float v) {
  const float dust = Clouds(u * 8, v * 8, 8, 4, 1), spots = Clouds(u * 32, v * 32, 32, 2, 2);
  const float scratch = Smooth(0.02f, 0.0f, std::fabs(Noise(u * 6, v * 40, 40, 3) - 0.5f)) * Smooth(0.62f, 0.8f, spots);
  return Grey(0.86f + 0.16f * (dust - 0.5f) + 0.06f * (spots - 0.5f) + 0.1f * scratch);
}

// Links across the belt. Left half: the pads that meet the ground; right half: what the wheels run on.
Color Track(float u, float v) {
  const float along = v * kLinksInTile, link = along - std::floor(along);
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

// What a track leaves behind: the marks of two links.
Color Trail(float u, float v) {
  const float link = v * 2 - std::floor(v * 2), side = Smooth(0, 0.14f, std::min(u, 1 - u));
  const float bar = Smooth(0.12f, 0.2f, link) * Smooth(0.62f, 0.5f, link), worn = Clouds(u * 4, v * 4, 4, 3, 17);
  const Color soil = Lerp(Rgb(0x57452F), Rgb(0x6E5A40), worn);
  return {soil.r, soil.g, soil.b, side * (0.28f + 0.4f * bar) * (0.65f + 0.6f * worn)};
}

// Large soft-edged patches of three colours.
Color Camouflage(float u, float v, Color ground, Color dark, Color light) {
  const float wobbleU = u + 0.05f * (Clouds(u * 4, v * 4, 4, 2, 21) - 0.5f),
              wobbleV = v + 0.05f * (Clouds(u * 4, v * 4, 4, 2, 22) - 0.5f);
  const float a = Clouds(wobbleU * 3, wobbleV * 3, 3, 2, 23), b = Clouds(wobbleU * 3, wobbleV * 3, 3, 2, 29);
  Color c = Lerp(ground, dark, Smooth(0.54f, 0.56f, a));
  return Lerp(c, light, Smooth(0.62f, 0.64f, b));
}

Color Damage(float u, float v) {
  const float soot = Clouds(u * 6, v * 6, 6, 4, 31), burst = Cells(u * 5, v * 5, 5, 32).nearest;
  return Bright(Lerp(Rgb(0x2B2622), Rgb(0xC9A98A), Smooth(0.3f, 0.7f, soot * 0.7f + burst * 0.5f)), 1);
}

// A ball seen from above: meadow at its rim, sky in the middle, a few clouds.
Color Mirrored(float u, float v) {
  const float out = Length(engine::Vec2{u - 0.5f, v - 0.5f}) * 2;
  const float cloud = Smooth(0.5f, 0.75f, Clouds(u * 5, v * 5, 5, 3, 41));
  return Lerp(Lerp(Grey(0.92f), Grey(1.0f), cloud), Rgb(0xB9B89A), Smooth(0.62f, 0.75f, out));
}

// ---- small pictures that effects are made of; white, for the particle brings its colour

float Out(float u, float v) { return Length(engine::Vec2{u - 0.5f, v - 0.5f}) * 2; }

Color Puff(float u, float v) {
  const float lumps = Clouds(u * 5, v * 5, 64, 4, 101), edge = Out(u, v) + 0.55f * (lumps - 0.5f);
  return Grey(0.82f + 0.18f * Clouds(u * 5 + 0.5f, v * 5 - 0.6f, 64, 3, 101), 0.9f * Smooth(0.95f, 0.25f, edge));
}
Color Glow(float u, float v) {
  const float near = Clamp01(1 - Out(u, v));
  return Bright({1, 1, 1, 1}, near * near * (0.75f + 0.5f * Clouds(u * 6, v * 6, 64, 3, 103)));
}
Color Spark(float u, float v) { return Grey(Smooth(1, 0.2f, Out(u, v))); }
Color Crumb(float u, float v) {
  const float edge = Out(u, v) + 0.8f * (Noise(u * 4, v * 4, 64, 105) - 0.5f);
  return Grey(0.75f + 0.5f * (u + v - 1), Smooth(0.75f, 0.66f, edge));
}
Color Leaf(float u, float v) {
  const float half = 0.34f * std::sin(v * 3.14159f), beside = std::fabs(u - 0.5f);
  return Grey(beside < 0.03f ? 0.8f : u < 0.5f ? 0.92f : 1.0f, Smooth(half, half - 0.05f, beside));
}

Color Ring(float u, float v) {  // sharp outside, fading inwards
  const float out = Out(u, v);
  return Grey(1, Smooth(0.98f, 0.93f, out) * std::pow(Clamp01(out / 0.93f), 9.0f));
}
Color Star(float u, float v) {  // four long rays
  const float x = std::fabs(u - 0.5f) * 2, y = std::fabs(v - 0.5f) * 2, near = Clamp01(1 - Out(u, v));
  return Grey(1, Clamp01(near * near * (0.02f / (x * y + 0.02f) + 0.6f * near)));
}

Color Streak(float u, float v) {  // a tracer: bright at its head on the right
  const float beside = Clamp01(1 - std::fabs(v - 0.5f) * 2);
  return Grey(1, u * u * beside * beside * Smooth(1, 0.97f, u));
}

}  // namespace

void WriteVehicleTextures(const Output& out) {
  out.Picture("Vehicles/Common/Skin", MakePicture(512, 512, Skin));
  out.Picture("Vehicles/Common/Track", MakePicture(64, 1024, Track));
  out.Picture("Vehicles/Common/Trail", MakePicture(64, 64, Trail));
  out.Picture("Vehicles/Common/DamageTex", MakePicture(256, 256, Damage));
  out.Picture("Vehicles/Common/CB_ComRef", MakePicture(128, 128, Mirrored));
  constexpr std::pair<const char*, Color (*)(float, float)> kEffects[] = {
      {"Smoke", Puff}, {"Glow", Glow}, {"Spark", Spark}, {"Crumb", Crumb},
      {"Leaf", Leaf},  {"Ring", Ring}, {"Star", Star}, {"Streak", Streak}};
  for (const auto& [name, color] : kEffects) {
    out.Picture(std::string("Particles/Common/") + name, MakePicture(128, 128, color));
    out.Data(std::string("Particles/Common/") + name + ".png.json", {{"clamp", true}});
  }
  const auto camouflage = [&](const char* name, int ground, int dark, int light) {
    out.Picture(std::string("GUI/Decal/") + name, MakePicture(512, 512, [=](float u, float v) {
                  return Camouflage(u, v, Rgb(ground), Rgb(dark), Rgb(light));
                }));
  };
  camouflage("camo_forest", 0x7F8C93, 0x545F67, 0xBDBDAF);
  camouflage("camo_steppe", 0xB1956B, 0x826649, 0xD6C6A0);
}

}  // namespace vehiclegen
