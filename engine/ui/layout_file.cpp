/*
 * Reads an indented text into a tree of LayoutLine. Read turns the indent of each line into a
 * level, and Add puts the line on open_, a stack with one unfinished line per level. Close takes
 * lines off that stack from the deepest up and hands each to its parent, or to root_ when none is
 * left. A line that breaks the rules of indents is reported and skipped, and reading goes on. A
 * Parser serves one text, since its state is never reset.
 */
#include "engine/ui/layout_file.h"

#include "base/Number.h"
#include "engine/engine.h"
#include "engine/ui/problems.h"
#include "engine/ui/words.h"

#include <utility>

namespace engine {
namespace {

std::string Unquoted(std::string_view word) {
  if (word.size() >= 2 && word.front() == '"' && word.back() == '"') word = word.substr(1, word.size() - 2);
  return std::string(word);
}

// "Op{1..6}" gives Op1 … Op6; other names stay as they are.
std::vector<std::string> Expand(const std::string& name) {
  // Each search starts where the one before ended, and a failed one makes the next fail too. In
  // "Op{1..6}" they give 2, 4 and 7, which leaves "1" and "6" as the numbers.
  const std::size_t open = name.find('{'), dots = name.find("..", open), close = name.find('}', dots);
  if (open == std::string::npos || dots == std::string::npos || close == std::string::npos) return {name};
  const auto first = ReadNumber<int>(std::string_view(name).substr(open + 1, dots - open - 1));
  const auto last = ReadNumber<int>(std::string_view(name).substr(dots + 2, close - dots - 2));
  // {1..201} still gives 201 names; {1..202} and {3..1} are left as plain names.
  if (!first || !last || *last < *first || *last - *first > 200) return {name};
  std::vector<std::string> names;
  for (int i = *first; i <= *last; ++i)
    names.push_back(name.substr(0, open) + std::to_string(i) + name.substr(close + 1));
  return names;
}

class Parser {
public:
  explicit Parser(std::string file) : file_(std::make_shared<std::string>(std::move(file))) {}

  std::optional<LayoutLine> Read(std::string_view text) {
    for (std::string_view line : SplitLines(text)) {
      ++number_;
      const std::size_t indent = line.find_first_not_of(' ');
      if (indent == std::string_view::npos) continue;
      if (line[indent] == '\t')
        Problem("indents are blanks, not tabs");
      else if (indent % 2)
        Problem("an indent is two blanks a level");
      else
        Add(indent / 2, line.substr(indent));
    }
    // The root reaches root_ only by being closed, so this must come before the test below.
    Close(0);
    if (root_.name.empty()) Module<UiProblems>().Add("{0}: the file holds nothing", *file_);
    return root_.name.empty() ? std::nullopt : std::optional(std::move(root_));
  }

private:
  void Problem(std::string_view what) { Module<UiProblems>().Add("{0}:{1}: {2}", *file_, number_, what); }

  void Add(std::size_t level, std::string_view line) {
    if (line.front() == '~') {
      if (level == 0 || level > open_.size()) return Problem("a tween stands below its object");
      // Leaves exactly `level` open lines, so the last one is the tween's object: at level 2 that
      // is open_[1].
      Close(level);
      open_.back().tweens.emplace_back(line.substr(std::min(line.find_first_not_of("~ "), line.size())));
      return;
    }
    if (level > open_.size()) return Problem("the indent is deeper than one level below the line above");
    // Checked before Close, which would otherwise let a second root replace the first in root_.
    if (level == 0 && hasRoot_) return Problem("a file has one root");
    hasRoot_ = true;
    Close(level);
    open_.push_back(Read(SplitWords(line)));
  }

  LayoutLine Read(const std::vector<std::string_view>& words) {
    LayoutLine line;
    line.file = file_;
    line.number = number_;
    line.name = Unquoted(words[0]);
    if (words.size() < 2 || words[1].front() == '"') {
      Problem("\"" + line.name + "\" needs a kind");
      line.kinds = {"box"};
    }
    for (std::size_t i = 1; i < words.size(); ++i) {
      if (words[i].front() == '"')
        line.text = Unquoted(words[i]);
      else if (i > 1)
        line.words.emplace_back(words[i]);
      else
        AddKinds(line, words[i]);
    }
    return line;
  }

  static void AddKinds(LayoutLine& line, std::string_view kinds) {
    // "cell+toggle" gives cell from 0 to 4, then toggle from 5. Even an empty text adds one kind,
    // so kinds[0] exists for Layouts.
    for (std::size_t start = 0; start <= kinds.size();) {
      const std::size_t end = std::min(kinds.find('+', start), kinds.size());
      line.kinds.emplace_back(kinds.substr(start, end - start));
      start = end + 1;
    }
  }

  // Objects deeper than `level` are complete: adds them to their parents.
  void Close(std::size_t level) {
    while (open_.size() > level) {
      LayoutLine done = std::move(open_.back());
      open_.pop_back();
      if (open_.empty()) {
        root_ = std::move(done);
        return;
      }
      // Each name gets a copy of the whole subtree. The root returns above and isn't expanded.
      for (const std::string& name : Expand(done.name)) {
        open_.back().children.push_back(done);
        open_.back().children.back().name = name;
      }
    }
  }

  std::shared_ptr<const std::string> file_;
  LayoutLine root_;
  int number_ = 0;
  bool hasRoot_ = false;
  std::vector<LayoutLine> open_;  // the last line of each level
};

}  // namespace

std::optional<LayoutLine> ParseLayout(std::string_view text, std::string place) {
  return Parser(std::move(place)).Read(text);
}

}  // namespace engine
