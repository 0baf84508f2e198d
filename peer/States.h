#pragma once

#include <memory>
#include <nlohmann/json.hpp>
#include <stdexcept>
#include <string>
#include <vector>

namespace peer {

// Contains one object of each type that an area stores in an `Owner`, which is a role or the world. So areas can store
// what they need without a member in Role or World. Such a type has a name for the saved files, and a list of its saved
// fields:
//
//   struct Signs {
//     static constexpr const char* kName = "signs";
//     int days = 0;
//     NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Signs, days)
//   };
//
// It needs no registration: `states.get<Signs>()` anywhere in the program is enough.
template <class Owner>
class States {
 public:
  States() {
    for (const Type& type : types()) {
      objects_.push_back(type.create());
    }
  }

  template <class T>
  T& get() {
    return static_cast<Object<T>&>(*objects_[kTypeIndex<T>]).value;
  }
  template <class T>
  const T& get() const {
    return static_cast<const Object<T>&>(*objects_[kTypeIndex<T>]).value;
  }

  // Returns all objects, by the `kName` of their type.
  nlohmann::json write() const {
    nlohmann::json json = nlohmann::json::object();
    for (size_t i = 0; i < objects_.size(); ++i) {
      json[types()[i].name] = objects_[i]->write();
    }
    return json;
  }
  // Replaces the objects that `json` contains. The others stay unchanged.
  void read(const nlohmann::json& json) {
    for (size_t i = 0; i < objects_.size(); ++i) {
      const auto found = json.find(types()[i].name);
      if (found != json.end()) objects_[i]->read(*found);
    }
  }

 private:
  // An object of any type.
  struct AnyObject {
    virtual ~AnyObject() = default;
    virtual nlohmann::json write() const = 0;
    virtual void read(const nlohmann::json& json) = 0;
  };
  template <class T>
  struct Object : AnyObject {
    nlohmann::json write() const override { return value; }
    void read(const nlohmann::json& json) override { json.get_to(value); }
    T value{};
  };

  struct Type {
    std::string name;
    std::unique_ptr<AnyObject> (*create)();
  };

  static std::vector<Type>& types() {
    static std::vector<Type> all;
    return all;
  }
  // Adds a type, and returns its index.
  template <class T>
  static size_t addType() {
    for (const Type& type : types()) {
      if (type.name == T::kName) throw std::logic_error("two areas store something with the name " + type.name);
    }
    types().push_back({T::kName, []() -> std::unique_ptr<AnyObject> { return std::make_unique<Object<T>>(); }});
    return types().size() - 1;
  }
  // Index of the type in `types` and in `objects_`. The initialization of this variable adds the type. It happens
  // before main() for each type with which `get` is called anywhere in the program.
  template <class T>
  static inline const size_t kTypeIndex = addType<T>();

  std::vector<std::unique_ptr<AnyObject>> objects_;
};

}  // namespace peer
