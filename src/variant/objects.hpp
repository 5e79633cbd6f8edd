#pragma once

#include "variant/value.hpp"

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <typeinfo>
#include <vector>

namespace vti {

// An object that says of which kinds it is: its class and every class above it.
class iobject {
public:
    virtual ~iobject() = default;

    template <typename Kind>
    bool is_a() const
    {
        if constexpr (std::same_as<Kind, iobject>)
            return true;
        else
            return dynamic_cast<const Kind*>(this) != nullptr;
    }
    bool equals(const iobject& other) const { return this == &other; }
    bool less(const iobject& other) const { return std::less<>{}(this, &other); }
    std::string to_string() const { return typeid(*this).name(); }
};

using object_list = std::vector<std::unique_ptr<iobject>>;

struct attribute : iobject {
    attribute(std::string name, ivariant value)
        : name(std::move(name))
        , value(std::move(value))
    {
    }

    std::string name;
    ivariant value;
};

// A named set of attributes, attached to a declaration. Their names are exact.
class annotation : public iobject {
public:
    explicit annotation(std::string name)
        : name(std::move(name))
    {
    }

    void add(attribute added) { attributes_.try_emplace(added.name, added); } // the first of a name stays
    const attribute* find(std::string_view attribute_name) const
    {
        auto found = attributes_.find(attribute_name);
        return found == attributes_.end() ? nullptr : &found->second;
    }

    std::string name;

private:
    std::map<std::string, attribute, std::less<>> attributes_;
};

} // namespace vti
