/*
 * Turns the short texts of designers into the text of one node graph. PackDesign has a Reader go
 * through a design and, at each `use`, through the file named there: ReadFile fills in the
 * placeholders of a line and creates its objects in the shared graph, but only queues the links.
 * Connect resolves these queues, so it must run once, after the outermost ReadFile and before the
 * graph is serialized. Objects are found by scope (the chain of used files that led to them) and
 * name. FindDesigns tells which files are worth packing.
 */
#include "tools/graphpack/Designer.h"

#include "base/Files.h"
#include "base/Format.h"
#include "base/Split.h"
#include "battle/nodegraph/NodeBase.h"
#include "engine/assets/files.h"

#include <algorithm>
#include <map>
#include <set>
#include <stdexcept>

namespace fs = std::filesystem;

namespace {

// One line that isn't blank, without its # comment. ReadFile later replaces the placeholders in
// `text`, so messages and parsing work on the filled text.
struct Line {
  std::string file;
  std::size_t number;
  std::string text;
  std::string user;  // of a file that others use: " (used by …)", since the mistake may be there

  template <class... A> [[noreturn]] void Refuse(std::string_view reason, const A&... args) const {
    // The place and `user` are joined on outside of the reason's Format, so braces in a path can't
    // disturb the placeholders of the reason.
    throw std::runtime_error(Format("{0}:{1}: ", file, number) + Format(reason, args...) + user);
  }
};

// Splits a text at its spaces, except for those in (…): "SpawnPointList=(Left 3500, Right 3500)".
std::vector<std::string_view> Words(std::string_view text) {
  std::vector<std::string_view> words;
  std::size_t start = 0;
  int depth = 0;
  // Goes one past the end, so that the last word is added by the same code as the others. Several
  // spaces in a row add nothing, because then i == start.
  for (std::size_t i = 0; i <= text.size(); ++i) {
    if (i < text.size() && text[i] == '(') ++depth;
    if (i < text.size() && text[i] == ')') --depth;
    if (i < text.size() && (depth > 0 || text[i] != ' ')) continue;
    if (i > start) words.push_back(text.substr(start, i - start));
    start = i + 1;
  }
  return words;
}

// Cuts at the first separator only: "a=b=c" gives "a" and "b=c". Without a separator the second
// part is empty, so callers treat "key" and "key=" alike.
std::pair<std::string_view, std::string_view> CutAt(std::string_view text, std::string_view separator) {
  const std::size_t at = text.find(separator);
  if (at == text.npos) return {Trimmed(text), {}};
  return {Trimmed(text.substr(0, at)), Trimmed(text.substr(at + separator.size()))};
}

std::vector<Line> ReadLines(const fs::path& path) {
  std::vector<Line> lines;
  const std::string text = GameUtil::GetStringFromFile(path);
  std::size_t number = 0;
  ForEachPart(text, "\n", [&](std::string_view line) {
    // Counted before blank lines and comments are dropped, so that messages show the number within
    // the file.
    ++number;
    line = line.substr(0, line.find('#'));
    if (!Trimmed(line).empty()) lines.push_back({path.string(), number, std::string(line), {}});
  });
  return lines;
}

template <class List> std::string Listed(const List& names) {
  std::string text;
  for (const auto& name : names) text.append(text.empty() ? "" : ", ").append(Trimmed(name));
  return text.empty() ? "none" : text;
}

// Finds a port by name or number; -1 if there is none.
int FindPort(const PortNames& ports, std::string_view name) {
  for (int i = 0; i < ports.size(); ++i)
    if (Trimmed(ports[i]) == name || name == std::to_string(i)) return i;
  return -1;
}

// Collects one design and all it uses in a single graph. Targets and variables are looked up in
// the scope of the line that names them, so a used file can't reach the objects of its user by
// name.
class Reader {
public:
  Reader(const fs::path& folder, GraphSide side) : folder_(folder), side_(side) {}

  using Arguments = std::map<std::string, std::string, std::less<>>;

  void ReadFile(std::string_view name, const std::string& scope, const Arguments& arguments, const Line* user) {
    // A file for both sides comes first: if attack.txt exists, attack.friend.txt is never read.
    fs::path path = folder_ / Format("{0}.txt", name);
    if (!GameUtil::FileExsit(path)) path = folder_ / Format("{0}.{1}.txt", name, side_.role);
    if (!GameUtil::FileExsit(path)) {
      if (user) user->Refuse("there is no {0}", path.string());
      throw std::runtime_error(Format("There is no {0}", path.string()));
    }
    // Each nested use adds its name and a dot to the scope: a file "a" that uses itself is refused
    // at the 101st level, with 202 characters. `user` isn't null here, as only Use passes a scope
    // that isn't empty.
    if (scope.size() > 200) user->Refuse("{0} uses itself", name);  // detects files that use each other in a cycle
    OpBase* op = nullptr;
    for (Line& line : ReadLines(path)) {
      // Keeps the outermost user: if a.txt uses b and b uses c, a mistake in c is reported with
      // the line of a.txt.
      if (user) line.user = user->user.empty() ? Format(" (used by {0}:{1})", user->file, user->number) : user->user;
      // Must come before the line's kind is decided. The text can't become empty, which text[0]
      // relies on, since Use refuses arguments without a value.
      line.text = Fill(line, arguments);
      if (line.text.starts_with("use "))
        Use(line, scope);
      else if (line.text[0] == ' ')
        AddLinks(line, scope, op);
      else
        op = AddObject(line, scope);
    }
  }

  // Creates the links once all objects exist, so that they can lead to later ones.
  void Connect() {
    for (const PendingLink& link : links_) {
      const auto [name, port] = CutAt(link.target, ".");
      auto* target = dynamic_cast<OpBase*>(Find(link.scope, name));
      if (!target) link.line.Refuse("there is no {0} here", name);
      const PortNames& inputs = target->GetPorts().in;
      // A target without a port means input 0. The check of the size below also catches operations
      // that have no inputs at all.
      const int input = port.empty() ? 0 : FindPort(inputs, port);
      if (input < 0 || input >= inputs.size())
        link.line.Refuse("{0} has no input {1}, but: {2}", target->Class->name, port, Listed(inputs));
      graph.Link(*link.from, link.output, *target, input);
    }
    // Find can't fail here: Set queues a link only if the variable exists already, and names are
    // never removed.
    for (const PendingVariable& link : variables_) graph.LinkVar(*link.op, link.port, *Find(link.scope, link.variable));
  }

  NodeBase graph;

private:
  // A link whose target may not have been read yet. It holds a copy of the line, because the lines
  // of a file are gone when Connect reports a mistake.
  struct PendingLink {
    Line line;
    std::string scope;
    OpBase* from;
    int output;
    std::string target;
  };
  struct PendingVariable {
    std::string scope;
    OpBase* op;
    int port;
    std::string variable;
  };

  // Replaces each {name}: with camp A, "{own} {other}" becomes "A B". Inserted values aren't
  // searched again; they were filled when the line with `use` was read, which is how arguments
  // pass through several levels.
  std::string Fill(const Line& line, const Arguments& arguments) const {
    std::string text;
    std::string_view rest = line.text;
    for (std::size_t open; (open = rest.find('{')) != rest.npos;) {
      const std::size_t close = rest.find('}', open);
      if (close == rest.npos) line.Refuse("a { is never closed");
      const std::string_view name = rest.substr(open + 1, close - open - 1);
      text += rest.substr(0, open);
      if (name == "own")
        text += side_.camp;
      else if (name == "other")
        text += side_.camp == 'A' ? 'B' : 'A';
      else if (const auto found = arguments.find(name); found != arguments.end())
        text += found->second;
      else
        line.Refuse("who uses this file must say {0}=…", name);
      rest.remove_prefix(close + 1);
    }
    return text.append(rest);
  }

  // "use Gate Time=5" reads Gate with {Time} as 5 and puts its objects under "Gate.". Using the
  // same file twice in one scope thus fails, as its names would exist twice.
  void Use(const Line& line, const std::string& scope) {
    const auto words = Words(line.text);
    if (words.size() < 2) line.Refuse("use what?");
    Arguments arguments;
    for (std::string_view word : std::span(words).subspan(2)) {
      const auto [key, value] = CutAt(word, "=");
      if (value.empty()) line.Refuse("{0} has no value", key);
      // Keeps the first value if a key is repeated.
      arguments.emplace(key, value);
    }
    ReadFile(words[1], scope + std::string(words[1]) + ".", arguments, &line);
  }

  // "Near: AIIsTargetInDistance bUseMinDistance=true -> Go" or "here there: VariableVector"
  OpBase* AddObject(const Line& line, const std::string& scope) {
    // In the first example, names is "Near", the words are the class and one setting, and "Go" is
    // linked to output 0. With several names, each gets its own object with the same settings, but
    // only the last one gets the targets and the indented lines that follow.
    const auto [names, rest] = CutAt(line.text, ":");
    const auto [definition, targets] = CutAt(rest, "->");
    const auto words = Words(definition);
    if (names.empty() || words.empty()) line.Refuse("\"Name: Class …\" is expected");
    const OpClass* type = FindOpClass(words[0]);
    if (!type) line.Refuse("there is no {0}", words[0]);
    if (!type->ports && !targets.empty()) line.Refuse("variables lead nowhere");
    OPObject* last = nullptr;
    for (std::string_view name : Words(names)) {
      auto made = type->create();
      // Must come before the name is entered in names_, whose size SafeName uses as a number.
      made->OpName = SafeName(scope + std::string(name));
      for (std::string_view word : std::span(words).subspan(1)) Set(line, scope, *made, word);
      if (!names_.try_emplace(scope + std::string(name), made->OpName).second) line.Refuse("there are two {0}", name);
      last = &graph.AddNode(std::move(made));
    }
    auto* op = dynamic_cast<OpBase*>(last);
    if (!targets.empty()) AddTargets(line, scope, *op, 0, targets);
    return op;
  }

  // "  Over Gate -> Go, Timer.ResetNoOut"
  void AddLinks(const Line& line, const std::string& scope, OpBase* op) {
    // Happens if an indented line comes before the first object of its file; `op` doesn't carry
    // over from the file that uses it.
    if (!op) line.Refuse("this belongs to no operation");
    const auto [name, targets] = CutAt(line.text, "->");
    const PortNames& outputs = op->GetPorts().out;
    const int output = FindPort(outputs, name);
    if (output < 0) line.Refuse("{0} has no output {1}, but: {2}", op->Class->name, name, Listed(outputs));
    AddTargets(line, scope, *op, output, targets);
  }

  void AddTargets(const Line& line, const std::string& scope, OpBase& op, int output, std::string_view targets) {
    // For targets on the line of the object itself, which take output 0 without a check that there
    // is one.
    if (output >= op.GetPorts().out.size()) line.Refuse("{0} has no output", op.Class->name);
    ForEachPart(targets, ",", [&](std::string_view target) {
      if (Trimmed(target).empty()) line.Refuse("a target is missing");
      links_.push_back({line, scope, &op, output, std::string(Trimmed(target))});
    });
  }

  // Sets one of the operation's variable links to a variable of the file, or a field to a value.
  void Set(const Line& line, const std::string& scope, OPObject& object, std::string_view word) {
    // A variable link has priority over a field of the same name. If the text names no variable
    // that has been read so far, the field is tried, so variables must stand above their users. A
    // variable in a used file is reached with its scope, as in "Gate.Time".
    const auto [key, text] = CutAt(word, "=");
    auto* op = dynamic_cast<OpBase*>(&object);
    const int link = op ? FindPort(op->GetPorts().vars, key) : -1;
    if (link >= 0 && IsVariable(scope, text)) return void(variables_.push_back({scope, op, link, std::string(text)}));
    const auto fields = object.Class->fields();
    const auto field = std::ranges::find(fields, key, &graph::Field::name);
    if (field == fields.end()) {
      if (link >= 0) line.Refuse("there is no variable {0} above", text);
      std::vector<std::string_view> known;
      for (const graph::Field& one : fields) known.push_back(one.name);
      if (op) known.insert(known.end(), op->GetPorts().vars.begin(), op->GetPorts().vars.end());
      line.Refuse("{0} has no {1}, but: {2}", object.Class->name, key, Listed(known));
    }
    try {
      object.Class->read(object, {Value(*field, text)});
    } catch (const std::runtime_error& fault) {
      // The message is an argument rather than the reason, so that braces in it aren't taken for
      // placeholders.
      line.Refuse("{0}", fault.what());
    }
  }

  // Lists are written "(Left 3500, Right 3500)", with the fields of each element in their order.
  static ValueSession Value(const graph::Field& field, std::string_view text) {
    // Graph files only contain lower-case letters.
    ValueSession value{std::string(field.name), engine::LowerCase(text), nullptr, nullptr};
    if (field.element.empty()) return value;
    if (!text.starts_with('(') || !text.ends_with(')'))
      throw std::runtime_error(Format("{0} is a list: (…, …)", field.name));
    std::vector<ValueClass> elements;
    const std::string content = value.VirableValue.substr(1, value.VirableValue.size() - 2);
    // "(Left 3500, Right 3500)" gives two elements, with the values "left", "3500" and "right",
    // "3500". Fewer words than fields are allowed; the remaining fields are left out.
    ForEachPart(content, ",", [&](std::string_view part) {
      std::size_t i = 0;
      ValueClass& element = elements.emplace_back();
      for (std::string_view word : Words(part)) {
        if (i == field.elementFields.size()) throw std::runtime_error(Format("\"{0}\" is too long", part));
        element.ClassValueList.push_back(Value(field.elementFields[i++], word));
      }
    });
    value.VariableList = std::make_shared<std::vector<ValueClass>>(std::move(elements));
    return value;
  }

  // Classes without ports are variables; AddObject uses the same test to refuse targets for them.
  bool IsVariable(const std::string& scope, std::string_view name) const {
    const OPObject* object = Find(scope, name);
    return object && !object->Class->ports;
  }
  OPObject* Find(const std::string& scope, std::string_view name) const {
    const auto found = names_.find(scope + std::string(name));
    return found == names_.end() ? nullptr : graph.GetOpByName(found->second);
  }

  // Objects keep their names, for log messages, if the file format allows them.
  std::string SafeName(const std::string& name) const {
    const std::string lower = engine::LowerCase(name);
    // A name that contains one of these, in its scope too, is replaced by the number of objects so
    // far: "Varied" as the sixth object becomes "n5". References still work, since names_ maps the
    // written name to this one.
    for (std::string_view word : {"output", "var", "value", "position", "group=", "_", "(", ")", ",", ";", "="})
      if (lower.find(word) != lower.npos) return Format("n{0}", names_.size());
    std::string safe = name;  // graph files ignore upper and lower case
    // A name that is taken gets a number: "Go", then "Go2", "Go3".
    for (int i = 2; graph.GetOpByName(safe); ++i) safe = Format("{0}{1}", name, i);
    return safe;
  }

  fs::path folder_;
  GraphSide side_;
  std::map<std::string, std::string> names_;  // names in the graph, by scope and name
  std::vector<PendingLink> links_;
  std::vector<PendingVariable> variables_;
};

}  // namespace

std::string PackDesign(const fs::path& folder, std::string_view name, GraphSide side) {
  Reader reader(folder, side);
  reader.ReadFile(name, "", {}, nullptr);
  reader.Connect();
  const std::string text = reader.graph.SerializeToString();
  // Reads the text back and writes it again. A difference means that some value was mistaken for a
  // part of the format, which would otherwise only show when the graph is loaded.
  if (NodeBase(FormatNodes(text)).SerializeToString() != text)
    throw std::runtime_error(Format("{0}: {1} has texts that a graph file can't hold", folder.string(), name));
  return text;
}

std::vector<std::string> FindDesigns(const fs::path& folder) {
  std::set<std::string> all, used;
  for (const auto& entry : fs::directory_iterator(folder)) {
    if (entry.path().extension() != ".txt") continue;
    const std::string name = entry.path().filename().string();
    // Cuts at the first dot, so attack.friend.txt and attack.enemy.txt count as one design,
    // "attack".
    all.insert(name.substr(0, name.find('.')));
    for (const Line& line : ReadLines(entry.path()))
      if (const auto words = Words(line.text); words.size() > 1 && words[0] == "use") used.emplace(words[1]);
  }
  std::vector<std::string> designs;
  // Needs both ranges sorted, which the sets guarantee; the result is sorted too.
  std::ranges::set_difference(all, used, std::back_inserter(designs));
  return designs;
}
