#pragma once

#include "core/state/RunDatas.h"
#include "engine/ui/label.h"

#include <map>
#include <string>
#include <string_view>

// Sizes, places and settings that a label has in one language only, where its texts are longer than in others. A label
// that names a layout (`id=` in layout files) takes it over each time it is shown.
//
// The file of a language, "Datas/Languages/MultiLanguage/Russian", has a line for each layout:
//
//   ShopPrice:width=240;height=30;fontSize=18;
class UILabelLayout {
public:
  void Reload(std::string_view content);    // one line's settings
  void Reload(const engine::Label& label);  // as the label has them now
  void FillTo(engine::Label& label) const;  // a setting that isn't there changes nothing
  std::string GetContent() const;

private:
  std::string_view Value(std::string_view key) const;
  template <class T> void Read(std::string_view key, T& value) const;  // 0 for what is no number
  std::map<std::string, std::string, std::less<>> textStreams_;
};

struct UILabelLayoutDataSet : RunDatas<UILabelLayoutDataSet> {
  std::map<std::string, UILabelLayout, std::less<>> DataSet;

  static UILabelLayoutDataSet& LayoutDataSet();  // of the game's language, read when it is first needed

  void Load(std::string_view content);
  void FillTo(std::string_view id, engine::Label& label) const;  // nothing for an unknown id
  std::string GetContent() const;

private:
  bool loaded_ = false;
};
