#pragma once

struct StdScience;

// The ground that a strike hits: an ellipse, or a box, around the place that its caller aimed at.
struct StrikeArea {
  bool box = false;
  float along = 0, across = 0;  // half its size as the caller sees it, metres
  float x = 0, z = 0;           // its middle
  float wayX = 0, wayZ = 1;     // from the caller to there; of length 1

  void Lay(float atX, float atZ, float fromX, float fromZ);
  bool Holds(float atX, float atZ, float margin = 0) const;  // margin: metres that it is wider
};

// With the size in the skill's row.
StrikeArea AreaOf(const StdScience& row);
