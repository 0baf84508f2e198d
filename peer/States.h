#pragma once

#include <memory>
#include <nlohmann/json.hpp>
#include <stdexcept>
#include <string>
#include <vector>

namespace peer {

// The objects that the areas of the game store in a role or in the world. `Owner` is Role or World. Each area has types
// of its own for its objects, so that Role and World need no members for single areas. An owner has one object of each
// type.
//
// Such a type has a name for the saved files (`kName`), and a list of its saved fields:
//
//   // The player's sign-ins in the calendar.
//   struct Signs {
//     static constexpr const char* kName = "signs";
//     int days = 0;
//     NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Signs, days)
//   };
//
// The type needs no registration. It is enough that the program calls `states.get<Signs>()` anywhere.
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

  // Returns all objects as JSON. The `kName` of each type is the key of its object.
  nlohmann::json toJson() const {
    nlohmann::json json = nlohmann::json::object();
    for (size_t i = 0; i < objects_.size(); ++i) {
      json[types()[i].name] = objects_[i]->toJson();
    }
    return json;
  }
  // Updates the objects that `json` contains. The others stay unchanged.
  void update(const nlohmann::json& json) {
    for (size_t i = 0; i < objects_.size(); ++i) {
      const auto found = json.find(types()[i].name);
      if (found != json.end()) objects_[i]->update(*found);
    }
  }

 private:
  // Base class of the stored objects. It makes them usable without their type.
  struct AnyObject {
    virtual ~AnyObject() = default;
    virtual nlohmann::json toJson() const = 0;
    virtual void update(const nlohmann::json& json) = 0;
  };
  template <class T>
  struct Object : AnyObject {
    nlohmann::json toJson() const override { return value; }
    void update(const nlohmann::json& json) override { json.get_to(value); }
    T value{};
  };

  struct Type {
    std::string name;  // its `kName`
    std::unique_ptr<AnyObject> (*create)();
  };

  static std::vector<Type>& types() {
    static std::vector<Type> all;
    return all;
  }
  // Adds a type to `types()`, and returns its index there.
  template <class T>
  static size_t addType() {
    for (const Type& type : types()) {
      if (type.name == T::kName) throw std::logic_error("two areas store something with the name " + type.name);
    }
    types().push_back({T::kName, []() -> std::unique_ptr<AnyObject> { return std::make_unique<Object<T>>(); }});
    return types().size() - 1;
  }
  // Index of a type in `types()` and in `objects_`. Each type with which the program calls `get` has such a variable.
  // The variable is initialized before main() begins, and its initialization adds the type.
  template <class T>
  static inline const size_t kTypeIndex = addType<T>();

  std::vector<std::unique_ptr<AnyObject>> objects_;
};

}  // namespace peer
