#pragma once

// Base of data that is passed as `std::shared_ptr` and can be requested as a base or derived class.
struct Shared {
  Shared() = default;
  Shared(const Shared&) = default;
  Shared& operator=(const Shared&) = default;
  virtual ~Shared() = default;
};
