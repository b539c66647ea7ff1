/*
 * Checks that a property set keeps a single value for each name and returns it only as the kind
 * that was set, and that a copied material can change without its source.
 */
#include "engine/assets/asset.h"

#include <gtest/gtest.h>

namespace engine {
namespace {

TEST(Properties, KeepOneValueANameAndTheKindThatWasSet) {
  Properties all;
  const auto white = std::make_shared<const Texture>();
  all.Set("_Gloss", 0.5f);
  all.Set("_MainTex", white);
  all.Set("_Color", Color{1, 0.5f, 0, 1});
  // Replaces the 0.5, so four calls leave three entries.
  all.Set("_Gloss", 0.7f);
  EXPECT_EQ(std::distance(all.begin(), all.end()), 3);
  EXPECT_EQ(all.Float("_Gloss"), 0.7f);
  EXPECT_EQ(all.Vector("_Color"), (Vec4{1, 0.5f, 0, 1}));
  EXPECT_EQ(all.Picture("_MainTex"), white);
  // The name exists but holds a colour, so a float query gets its fallback of 9.
  EXPECT_EQ(all.Float("_Color", 9), 9);
  EXPECT_EQ(all.Picture("_Bump"), nullptr);
  EXPECT_EQ(PropertyId("_Gloss").Name(), "_Gloss");
}

TEST(Material, CopiesAreIndependent) {
  Material paint;
  paint.name = "Paint";
  paint.properties.Set("_Gloss", 1.0f);
  const auto copy = paint.Copy();
  copy->properties.Set("_Gloss", 0.0f);
  EXPECT_EQ(copy->name, "Paint (Instance)");
  EXPECT_EQ(paint.properties.Float("_Gloss"), 1);
}

}  // namespace
}  // namespace engine
