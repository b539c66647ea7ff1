#pragma once

#include "engine/ui/arrange.h"
#include "engine/ui/layout_file.h"
#include "engine/ui/widget.h"

#include <filesystem>
#include <functional>
#include <map>
#include <span>
#include <string>
#include <string_view>
#include <vector>

// Creates widgets from the layout files below data/ui. A file is identified by its name alone, in whatever folder it
// is.
namespace engine {

class Layouts;

// An object while it is made. Kinds and words work on it.
struct LayoutObject {
  Layouts& layouts;
  const LayoutLine& line;
  engine::Node& node;
  Place& place;
  std::string text;  // localised

  // The widget class that the object gets; a kind names it first of all.
  template <class W> W& Be() { return *node.GetOrAdd<W>(); }
  void Problem(std::string_view what) const;
};

// One kind of layout files: what it adds to the node, and words that come before those of the line.
struct LayoutKind {
  std::string_view name, words;
  void (*make)(LayoutObject& object);  // may be null: a box
  // Runs when the line's words are done and everything below exists.
  void (*finish)(LayoutObject& object) = nullptr;
};

// "key" or "key=value". False when it means nothing for this object or the value can't be read.
struct LayoutWord {
  std::string_view key;
  bool (*apply)(LayoutObject& object, std::string_view value);
};

class Layouts {
public:
  Layouts();

  // Creates the widgets of a file, below `parent`. On a canvas they fill the screen. Null, and a problem, if there is
  // no such file.
  Ref<Node> Make(std::string_view name, Ref<Node> parent);
  bool Exists(std::string_view name) const { return files_.contains(name); }
  std::vector<std::string> Names() const;
  std::string PlaceOf(std::string_view name) const;  // "data/ui/social/EmailFrame.ui"

  void Put(std::string name, std::string_view text);  // a layout without a file, for tools and tests

  // Loads changed files of the folder, including the looks of sprites. True if there were any. Existing widgets stay as
  // they are: their owner must create them again.
  bool Refresh();
  // For developers: refreshes every half a second and reports changes.
  void Watch();
  VoidFunctionCallback onChange;

  // Widget classes add their words for layout files here.
  void Add(std::span<const LayoutKind> kinds) { kinds_.insert(kinds_.end(), kinds.begin(), kinds.end()); }
  void Add(std::span<const LayoutWord> words) { words_.insert(words_.end(), words.begin(), words.end()); }
  void (*addTween)(LayoutObject& object, std::string_view words) = nullptr;

  // Gives the text of a text id; the game fills it.
  std::function<std::string(std::string_view id)> localise = [](std::string_view id) { return std::string(id); };

  // For kinds that contain other objects: adds those of the text, in the language of layout files, and returns the
  // root.
  Ref<Node> AddInside(LayoutObject& object, std::string_view text);
  void Apply(LayoutObject& object, std::string_view words);
  void ApplyStyle(LayoutObject& object, std::string_view name);  // nothing when there is none of that name

private:
  struct Entry {
    std::filesystem::path path;
    std::optional<LayoutLine> root;       // read when it is first needed
    bool whole = false, reading = false;  // with the parts from other files
  };
  const LayoutLine* Find(std::string_view name);
  const LayoutKind* FindKind(std::string_view name) const;
  LayoutLine Whole(LayoutLine line);  // merged with the layout file that is its kind, if any
  void Change(LayoutLine& part, const LayoutLine& changes);
  Ref<Node> MakeObject(const LayoutLine& line, Ref<Node> parent);
  void ApplyWord(LayoutObject& object, std::string_view word, int depth);
  void ReadStyles();

  std::map<std::filesystem::path, std::filesystem::file_time_type> times_;
  std::map<std::string, Entry, std::less<>> files_;
  std::vector<LayoutKind> kinds_;
  std::vector<LayoutWord> words_;
  std::map<std::string, std::string, std::less<>> styles_;  // words that stand for several others
};

void AddBasicKinds(Layouts& layouts);    // boxes, texts and pictures
void AddControlKinds(Layouts& layouts);  // what the player presses, drags or types into
void AddScrollKinds(Layouts& layouts);   // what is larger than its place
void AddDrawnKinds(Layouts& layouts);    // charts and flags
void AddEffects(Layouts& layouts);       // particles
void AddTweens(Layouts& layouts);        // what moves

}  // namespace engine
