#pragma once

#include "tools/modelling/solid.h"
#include "tools/modelling/source.h"

#include <map>

namespace modelling {

// Converts lines of a source file to solids:
//
//   color hull 7D8F54
//   color lamp FFEFC4 bare                         # not covered by vehicles' paint
//   box hull size=2,0.4,3 at=0,1,0 bevel=0.05      # centre at `at`; the upper edges are bevelled
//   box trim size=7,0.2,0.2 at=0,3.6,5 ledge       # on a wall: has no underside, which would be a dashed line from
//   afar plan hull outline= -1,2 1,2 1,-2 -1,-2 layers= 0 0.4,0 0.5,0.2
//                                                  # seen from above (x,z), raised through layers of height and inset
//   side hull outline= 2,0.5,1 -2,0.5,1 -2,1.2,0.8 # seen from the side (z,y), with half the width at each corner
//   front …                                        # like `side`, but seen from the front
//   tube hull to=0,0,2 radius=0.1,0.08 sides=8     # from `at`
//   turned hull along=z profile= 0,0.1 0.2,0.3     # rotated around an axis: positions on it, and radii
//
// Every shape accepts at=x,y,z, turn=x,y,z in degrees, copies=n with step=x,y,z for a row of copies, the word `mirror`
// for a copy on the other side, and detail=n: shapes with 0 disappear first with distance, those with 2 last.
class Shapes {
public:
  // Higher levels are coarser, and omit details and bevels.
  explicit Shapes(int level = 0) : level_(level) {}

  Solid solid;
  bool Knows(const SourceLine& line) const;
  void Read(const SourceLine& line);
  Color ColorOf(const SourceLine& line, std::string_view name) const;
  int Level() const { return level_; }

private:
  int level_;
  std::map<std::string, Color, std::less<>> colors_;
};

Color ParseColor(std::string_view text, const SourceLine& line);

}  // namespace modelling
