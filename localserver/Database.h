#pragma once

#include <cstdint>
#include <filesystem>
#include <functional>
#include <map>
#include <optional>
#include <span>
#include <stdexcept>
#include <string>
#include <string_view>
#include <tuple>
#include <type_traits>
#include <utility>
#include <vector>

struct sqlite3;
struct sqlite3_stmt;

namespace localserver {

// The file can't be read, or its content is inconsistent.
struct DamagedDatabase : std::runtime_error {
  using std::runtime_error::runtime_error;
};

// The server's state: one SQLite file, or memory. Errors throw std::runtime_error. Pass values as parameters (`?`),
// never as part of a statement's text.
//
//   db.Run("UPDATE role SET name = ? WHERE id = ?", name, role);
//   for (const auto& [item, count] : db.Rows<int, std::int64_t>("SELECT item, count FROM item WHERE role = ?", role)) …
//   const std::string name = db.First<std::string>("SELECT name FROM role WHERE id = ?", role).value_or("");
class Database {
public:
  // One value, or a tuple of several.
  template <class... C> using Row =
      typename std::conditional_t<sizeof...(C) == 1, std::tuple_element<0, std::tuple<C...>>,
                                  std::type_identity<std::tuple<C...>>>::type;

  explicit Database(const std::filesystem::path& file = {});  // empty: in memory
  ~Database();
  Database(const Database&) = delete;
  Database& operator=(const Database&) = delete;

  // How many rows it changed.
  template <class... V> int Run(std::string_view sql, const V&... values) {
    const Running running(*this, sql);
    running.Bind(values...);
    while (running.Step()) {
    }
    return Changed();
  }
  template <class... C, class... V> std::vector<Row<C...>> Rows(std::string_view sql, const V&... values) {
    const Running running(*this, sql);
    running.Bind(values...);
    std::vector<Row<C...>> rows;
    while (running.Step()) rows.push_back(running.Read<C...>(std::index_sequence_for<C...>()));
    return rows;
  }
  template <class... C, class... V> std::optional<Row<C...>> First(std::string_view sql, const V&... values) {
    const Running running(*this, sql);
    running.Bind(values...);
    if (!running.Step()) return std::nullopt;
    return running.Read<C...>(std::index_sequence_for<C...>());
  }
  std::int64_t LastId() const;  // of the last row that was inserted

  void Execute(const std::string& sql);  // several statements without values
  void Rollback();                       // of the running transaction, if there is still one

  // The tables of one subject. Each step runs once in the life of a database, in order: only ever add steps.
  void Tables(std::string_view subject, std::span<const std::string> steps);
  std::function<void()> beforeChange;  // called once before the first new step

  int Steps(std::string_view subject);  // how many have run

  // Moves the write-ahead log into the database file, so that the log restarts. Can be called on any thread while
  // others write.
  static void WriteBack(const std::filesystem::path& file);

private:
  struct Kept {
    sqlite3_stmt* statement = nullptr;
    bool runs = false;
  };
  // One use of a statement, which stays prepared for the next one.
  class Running {
  public:
    Running(Database& db, std::string_view sql);
    ~Running();
    template <class... V> void Bind(const V&... values) const {
      CheckCount(int(sizeof...(V)));
      [[maybe_unused]] int place = 0;
      (BindOne(++place, values), ...);
    }
    bool Step() const;
    template <class... C, std::size_t... I> Row<C...> Read(std::index_sequence<I...>) const {
      return Row<C...>(Column<C>(int(I))...);
    }

  private:
    template <class V> void BindOne(int place, const V& value) const {
      if constexpr (std::is_floating_point_v<V>)
        BindReal(place, value);
      else if constexpr (std::is_integral_v<V> || std::is_enum_v<V>)
        BindNumber(place, std::int64_t(value));
      else
        BindText(place, value);
    }
    template <class C> C Column(int index) const {
      if constexpr (std::is_floating_point_v<C>)
        return C(Real(index));
      else if constexpr (std::is_integral_v<C> || std::is_enum_v<C>)
        return C(Number(index));
      else
        return C(Text(index));
    }
    void CheckCount(int values) const;
    void BindNumber(int place, std::int64_t value) const;
    void BindReal(int place, double value) const;
    void BindText(int place, std::string_view value) const;
    std::int64_t Number(int index) const;
    double Real(int index) const;
    std::string Text(int index) const;

    Database& db_;
    Kept* kept_;  // null: a statement of its own
    sqlite3_stmt* statement_;
  };
  void Close();
  int Changed() const;
  sqlite3_stmt* Prepare(std::string_view sql) const;
  [[noreturn]] void Fail(std::string_view what) const;

  sqlite3* db_ = nullptr;
  std::map<std::string, Kept, std::less<>> kept_;
};

}  // namespace localserver
