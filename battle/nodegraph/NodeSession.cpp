/*
 * Turns the text of a node graph into records, one for each statement that defines an object.
 * FormatNodes() cuts at semicolons, GetLineWords() splits a statement into words, and ParasNode()
 * hands a word to the reader for the keyword found in it. Ports are read flat, while values can
 * nest, so ValueReader starts another reader for the text inside brackets. What the readers can't
 * accept ends in Refuse(), which throws and gives up the whole text. The records are copies and
 * don't refer to the text.
 */
#include "battle/nodegraph/NodeSession.h"

#include "base/Format.h"
#include "base/Number.h"
#include "base/Split.h"
#include "engine/assets/files.h"

#include <optional>
#include <stdexcept>

namespace {

[[noreturn]] void Refuse(std::string_view word) {
  throw std::runtime_error(Format("A node graph has a malformed \"{0}\"", word));
}

void RemoveAll(std::string& text, std::string_view part) {
  for (std::size_t at; (at = text.find(part)) != text.npos;) text.erase(at, part.size());
}
void RemoveEach(std::string& text, std::string_view characters) {
  std::erase_if(text, [&](char c) { return characters.find(c) != characters.npos; });
}

int ReadInt(std::string_view text, std::string_view word) {
  const auto number = ReadNumber<int>(Trimmed(text));
  if (!number) Refuse(word);
  return *number;
}

// Splits a statement at spaces. A word with a bracket ends at the closing one. Single characters are skipped.
std::vector<std::string_view> GetLineWords(std::string_view statement) {
  std::vector<std::string_view> words;
  while (!statement.empty()) {
    std::size_t end = statement.find(' '), next = end + 1;
    if (const std::size_t open = statement.find('('); end != statement.npos && open < end) {
      // In "output_0(Move1 index 0) var_0(Delay)" the first space is at 14 and the bracket at 8,
      // so the word runs through the ")" at 22 and `end` is 23. With no ")", npos + 1 wraps to 0.
      end = next = statement.find(')', open) + 1;
      if (end == 0) Refuse(statement);
    }
    const std::string_view word = statement.substr(0, end);
    if (word.size() > 1) words.push_back(word);
    if (end == statement.npos) break;
    statement.remove_prefix(next);
  }
  return words;
}

// For "output_2(move1 index 0, aim index 0)": returns 2, and writes the text in the brackets, without underscores, to
// `links`.
int ReadPort(std::string_view word, std::string& links) {
  const std::size_t underscore = word.find('_'), open = word.find('(');
  if (underscore == word.npos || open == word.npos || open < underscore) Refuse(word);
  links = engine::LowerCase(word.substr(open));
  RemoveEach(links, "()_");
  // In "output_2(" the underscore is at 6 and the bracket at 8, which leaves one character, "2".
  const int port = ReadInt(word.substr(underscore + 1, open - underscore - 1), word);
  constexpr int kMostPorts = 100;
  // Store() grows its vector to this number, so it is limited to 0 to 100 here. Whether the
  // operation has such a port is checked when the graph is built.
  if (port < 0 || port > kMostPorts) Refuse(word);
  return port;
}

template <class T> void Store(std::vector<std::vector<T>>& ports, int port, std::vector<T> links) {
  if (links.empty()) return;
  // Port 2 in an empty vector makes three entries; 0 and 1 stay empty, which stands for no links.
  // A second word for the same port replaces the first.
  if (std::ssize(ports) <= port) ports.resize(std::size_t(port) + 1);
  ports[std::size_t(port)] = std::move(links);
}

void ReadOutputs(std::string_view word, NodeSession& node) {
  std::string text;
  const int port = ReadPort(word, text);
  std::vector<OutputSession> links;
  ForEachPart(text, ",", [&](std::string_view part) {
    std::vector<std::string_view> words;
    ForEachPart(part, " ", [&](std::string_view word) {
      if (!word.empty()) words.push_back(word);
    });
    if (part.empty()) return;
    if (words.size() != 3) Refuse(word);
    links.push_back({std::string(words[0]), ReadInt(words[2], word)});
  });
  Store(node.OutSessions, port, std::move(links));
}

void ReadVariables(std::string_view word, NodeSession& node) {
  std::string text;
  const int port = ReadPort(word, text);
  RemoveEach(text, " \r\n");
  std::vector<VarSession> links;
  ForEachPart(text, ",", [&](std::string_view name) {
    if (!name.empty()) links.push_back({std::string(name)});
  });
  Store(node.VarSessions, port, std::move(links));
}

// Reads "name=text,name=Class<…>,name=Class[<…><…>]", or the "<…><…>" of such a list into `elements`.
class ValueReader {
public:
  static std::vector<ValueSession> ReadFields(std::string_view text) {
    ValueReader reader(text, nullptr);
    return std::move(reader.values_);
  }

private:
  // All reading happens here, character by character. Without `elements`, the text is a list of
  // named values; with it, a row of <…> that go there.
  ValueReader(std::string_view text, std::vector<ValueClass>* elements) : text_(text), elements_(elements) {
    for (at_ = 0; at_ < text.size(); ++at_) Take(text[at_]);
    if (pending_) Finish(Trimmed(text_.substr(cut_)));
  }

  void Take(char c) {
    if (c == '[' && angles_ == 0) return OpenList();
    if (c == ']' && angles_ == 0) return CloseList();
    if (c == '<' && squares_ == 0) return OpenClass();
    if (c == '>' && squares_ == 0) return CloseClass();
    // Text inside brackets is left alone; the closing one cuts it out whole for a reader of its
    // own.
    if (angles_ || squares_) return;
    // A second "=" is part of the text: "a=b=c" is "a" with "b=c".
    if (c == '=' && !hasName_) {
      if (elements_) Refuse(text_);
      pending_.emplace().VirableName = Cut();
      hasName_ = true;
    } else if (c == ',' && hasName_) {
      // A class has been finished by its ">", so for "b=C<x=2>,c=3" nothing is pending at the
      // comma, which only moves the cut past it and lets the next name begin.
      if (pending_)
        Finish(Cut());
      else
        Cut();
      hasName_ = false;
    }
  }

  void OpenList() {
    if (squares_++ > 0) return;
    Cut();
    if (pending_) pending_->VariableList = std::make_shared<std::vector<ValueClass>>();
  }
  void CloseList() {
    if (squares_-- != 1) return;
    std::vector<ValueClass> elements;
    ValueReader(Cut(), &elements);
    // Unlike a class, a list stays pending until the next comma or the end of the text finishes
    // it.
    if (pending_) pending_->VariableList = std::make_shared<std::vector<ValueClass>>(std::move(elements));
  }
  void OpenClass() {
    if (angles_++ == 0) Cut();
  }
  void CloseClass() {
    if (angles_-- != 1) return;
    ValueClass value{ReadFields(Cut())};
    if (elements_) {
      elements_->push_back(std::move(value));
    } else if (pending_) {
      pending_->VariableClass = std::make_shared<ValueClass>(std::move(value));
      Finish({});
    }
  }

  std::string_view Cut() {  // the text since the last cut
    const std::string_view part = Trimmed(text_.substr(cut_, at_ - cut_));
    cut_ = at_ + 1;
    return part;
  }
  void Finish(std::string_view value) {
    pending_->VirableValue = value;
    values_.push_back(std::move(*pending_));
    pending_.reset();
  }

  std::string_view text_;
  std::vector<ValueClass>* elements_;
  std::vector<ValueSession> values_;
  std::size_t at_ = 0, cut_ = 0;
  int angles_ = 0, squares_ = 0;  // nesting depth in <> and []
  bool hasName_ = false;
  std::optional<ValueSession> pending_;
};

void ReadValues(std::string_view word, NodeSession& node) {
  std::string text = engine::LowerCase(word);
  // This removes "value" and the round brackets wherever they are, so names and texts of fields
  // can't contain them.
  RemoveAll(text, "value");
  RemoveEach(text, "()");
  node.ValueSessions = ValueReader::ReadFields(text);
}

void ReadDefinition(std::string_view word, NodeSession& node) {
  // The first underscore divides: "AITimer_Wait_2" has the type "AITimer" and the name "Wait_2".
  const std::size_t underscore = word.find('_');
  if (underscore == word.npos) Refuse(word);
  node.NodeType = word.substr(0, underscore);
  node.NodeName = word.substr(underscore + 1);
}

// False for a statement that defines nothing.
bool ParasNode(std::string_view statement, NodeSession& node) {
  if (statement.find("new NodeGroup") != statement.npos) return false;  // only a frame in the authoring tool
  const auto has = [](std::string_view word, std::string_view part) { return word.find(part) != word.npos; };
  bool isDefinition = false;
  for (std::string_view word : GetLineWords(statement)) {
    // Before the flag is set again, so that it is the word after "new" that is read.
    if (isDefinition) ReadDefinition(word, node);
    isDefinition = word == "new";
    if (has(word, "output")) ReadOutputs(word, node);
    if (has(word, "var")) ReadVariables(word, node);
    if (has(word, "value")) ReadValues(word, node);
  }
  return !node.NodeType.empty();
}

}  // namespace

std::vector<NodeSession> FormatNodes(std::string_view text) {
  std::vector<NodeSession> nodes;
  // Text after the last semicolon is ignored.
  for (std::size_t end; (end = text.find(';')) != text.npos; text.remove_prefix(end + 1)) {
    std::string statement(text.substr(0, end));
    // A statement can span lines, but a line break alone doesn't separate words: it vanishes.
    RemoveEach(statement, "\r\n");
    if (NodeSession node; ParasNode(statement, node)) nodes.push_back(std::move(node));
  }
  return nodes;
}
