#pragma once

#include <memory>
#include <nlohmann/json.hpp>
#include <stdexcept>
#include <string>
#include <vector>

namespace peer {

// The structs that the areas keep in a role or in the world: one of each type that the program asks for anywhere. Such
// a type has a name for the files, and a list of its fields:
//
//   struct Signs {
//     static constexpr const char* kName = "signs";
//     int days = 0;
//     NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Signs, days)
//   };
template <class Owner>
class States {
 public:
  States() {
    for (const Kind& kind : kinds()) {
      values_.push_back(kind.make());
    }
  }

  template <class T>
  T& get() {
    return static_cast<Value<T>&>(*values_[kPlace<T>]).value;
  }
  template <class T>
  const T& get() const {
    return static_cast<const Value<T>&>(*values_[kPlace<T>]).value;
  }

  // By name.
  nlohmann::json write() const {
    nlohmann::json json = nlohmann::json::object();
    for (size_t i = 0; i < values_.size(); ++i) {
      json[kinds()[i].name] = values_[i]->write();
    }
    return json;
  }
  // What is not in there stays as it is.
  void read(const nlohmann::json& json) {
    for (size_t i = 0; i < values_.size(); ++i) {
      if (const auto found = json.find(kinds()[i].name); found != json.end()) values_[i]->read(*found);
    }
  }

 private:
  struct Any {
    virtual ~Any() = default;
    virtual nlohmann::json write() const = 0;
    virtual void read(const nlohmann::json& json) = 0;
  };
  template <class T>
  struct Value : Any {
    nlohmann::json write() const override { return value; }
    void read(const nlohmann::json& json) override { json.get_to(value); }
    T value{};
  };
  struct Kind {
    std::string name;
    std::unique_ptr<Any> (*make)();
  };

  static std::vector<Kind>& kinds() {
    static std::vector<Kind> all;
    return all;
  }
  template <class T>
  static size_t add() {
    for (const Kind& kind : kinds()) {
      if (kind.name == T::kName) throw std::logic_error("two areas keep something named " + kind.name);
    }
    kinds().push_back({T::kName, []() -> std::unique_ptr<Any> { return std::make_unique<Value<T>>(); }});
    return kinds().size() - 1;
  }
  // Set before the program begins, for each type that `get` is compiled for.
  template <class T>
  static inline const size_t kPlace = add<T>();

  std::vector<std::unique_ptr<Any>> values_;
};

}  // namespace peer
