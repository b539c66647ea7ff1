#pragma once

#include "engine/ui/widget.h"

#include <vector>

namespace engine {

class ScrollView;

// A list of any length in a scroll view. It creates cells only for visible entries, and reuses them. Cells are as large
// as the template; lines begin at the top left.
class ScrollList : public Widget {
public:
  static constexpr std::string_view kName = "ScrollList";
  static constexpr int kNothing = -1;
  ScrollList() { pivot = {0, 1}; }

  Vec2 gap;                      // between the cells
  int perLine = 1;               // cells side by side
  bool fitsLine = false;         // as many of them as the view is wide
  bool sideways = false;         // lines follow each other to the right instead of downwards
  bool backwards = false;        // to the left, or upwards
  int leastCells = 0;            // that are kept if there are as many entries; there are more when the view needs them
  Ref<class Node> cellTemplate;  // its first child, unless code names another; hidden itself
  static void Describe(auto& v) {
    DescribeWidget(v);
    v("gap", &ScrollList::gap);
    v("perLine", &ScrollList::perLine);
    v("fitsLine", &ScrollList::fitsLine);
    v("sideways", &ScrollList::sideways);
    v("backwards", &ScrollList::backwards);
    v("leastCells", &ScrollList::leastCells);
    v("cellTemplate", &ScrollList::cellTemplate);
  }

  Callback<void(class Node& cell, int number)> onNewCell;
  Callback<void(class Node& cell, int number, int index)> onFill;  // shows entry `index` in that cell

  // Which cells are filled again: all, or only those that get another entry.
  enum class Fill { All, Changed };
  // `from` is the entry at the top of the view, unless the list ends before; kNothing: the view stays, as far as there
  // are entries.
  void SetCount(int count, int from = kNothing, Fill fill = Fill::All);
  int Count() const { return count_; }
  void Refresh(Fill fill = Fill::All);

  Ref<class Node> Template() const;
  int CellCount() const { return int(cells_.size()); }
  Ref<class Node> Cell(int number) const;
  int IndexOf(int number) const;  // kNothing: the cell is hidden
  int FirstIndex() const;         // of the entries that have a cell
  Vec2 CellSize() const { return CellSize(size.x); }

  Ref<ScrollView> View() const;
  Vec2 NaturalSize() const override;
  void OnLateUpdate() override { Refresh(Fill::Changed); }

  // These are its cells from now on. Without a template there will never be others.
  void TakeCells(std::vector<Ref<class Node>> cells);

  void OnAwake() override;

private:
  struct Slot {
    Ref<class Node> node;
    int index = kNothing;
  };
  struct Window {  // the part that can be seen, in units along the list
    float start = 0, length = 0;
  };
  Vec2 CellSize(float width) const;
  float Along(Vec2 v) const { return sideways ? v.x : v.y; }
  int Lines() const { return (count_ + perLine - 1) / perLine; }
  Window Seen() const;
  bool FitLine();
  void FitSize();
  bool FitCells(float length);
  void Show(std::size_t number, int index, bool fill);
  Vec3 PlaceOf(const Widget& cell, int index) const;

  std::vector<Slot> cells_;
  bool taken_ = false;  // the cells come from TakeCells()
  int count_ = 0;
  int first_ = 0;                     // an entry that cell 0 shows, or showed
  int fills_ = 0;                     // calls of Refresh(); detects that a callback has called it again
  mutable Vec2 contentSize_{-1, -1};  // of the template; below 0: not measured yet
  Vec2 laidSize_, laidSlot_;          // list size and cell size at the last placement
};

}  // namespace engine
