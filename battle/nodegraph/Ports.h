#pragma once

#include <array>
#include <cstddef>
#include <initializer_list>
#include <string_view>

// The connections of an operation. Files refer to ports by number, designers by name.
class PortNames {
public:
  constexpr PortNames() = default;
  constexpr PortNames(std::initializer_list<std::string_view> names) : count_(names.size()) {
    std::size_t i = 0;
    for (std::string_view name : names) names_[i++] = name;
  }
  constexpr const std::string_view* begin() const { return names_.data(); }
  constexpr const std::string_view* end() const { return names_.data() + count_; }
  constexpr int size() const { return int(count_); }
  constexpr std::string_view operator[](int index) const { return names_[std::size_t(index)]; }

private:
  std::array<std::string_view, 10> names_{};
  std::size_t count_ = 0;
};

struct Ports {
  PortNames in{"In"}, out{"Out"}, vars{};
  bool bAutoActivateOuputLinks = false;  // every output fires whenever the operation has run
};
