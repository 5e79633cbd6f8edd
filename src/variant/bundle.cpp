#include "variant/bundle.hpp"

namespace vti {

ibundle::ibundle(std::initializer_list<std::pair<std::string_view, avariant>> members)
{
    for (const auto& [key, value] : members)
        (*this)[key] = value;
}

avariant& ibundle::operator[](std::string_view key)
{
    // Rows and documents mostly come in order, so the end is the first guess.
    bool is_last = !members_.empty() && KeyOrder{}(members_.rbegin()->first, key);
    auto place = is_last ? members_.end() : members_.lower_bound(key);
    if (place == members_.end() || KeyOrder{}(key, place->first))
        place = members_.emplace_hint(place, key, avariant());
    return place->second;
}

void ibundle::erase(std::string_view key)
{
    if (auto member = members_.find(key); member != members_.end())
        members_.erase(member);
}

const avariant* ibundle::find(std::string_view path, char separator) const
{
    const ibundle* bundle = this;
    std::size_t end = separator == whole_key ? path.npos : path.find(separator);
    for (; end != path.npos; end = path.find(separator)) {
        bundle = bundle->find_bundle(path.substr(0, end));
        if (!bundle)
            return nullptr;
        path.remove_prefix(end + 1);
    }
    auto member = bundle->members_.find(path);
    return member == bundle->members_.end() ? nullptr : &member->second;
}

avariant* ibundle::find(std::string_view path, char separator)
{
    return const_cast<avariant*>(std::as_const(*this).find(path, separator));
}

const avariant& ibundle::get(std::string_view path, const avariant* missing, char separator) const
{
    const avariant* member = find(path, separator);
    if (!member && !missing)
        throw std::bad_cast();
    return member ? *member : *missing;
}

std::string ibundle::get_string(std::string_view path, std::string_view missing, char separator) const
{
    const avariant* member = find(path, separator);
    return member && !member->is_null() ? member->to_string() : std::string{missing};
}

std::string ibundle::get_string_or(std::string_view path, std::string_view missing, char separator) const
{
    std::string text = get_string(path, missing, separator);
    return text.empty() ? std::string{missing} : text;
}

int ibundle::get_long(std::string_view path, int missing, char separator) const
try {
    const avariant* member = find(path, separator);
    return member && !member->is_null() ? member->to_long() : missing;
} catch (const std::exception&) {
    return missing;
}

int ibundle::get_long_or(std::string_view key, int missing) const
{
    int number = get_long(key, missing);
    return number == 0 ? missing : number;
}

bool ibundle::get_bool(std::string_view key, bool missing) const
try {
    const avariant* member = find(key);
    return member && !member->is_null() ? member->to_bool() : missing;
} catch (const std::exception&) {
    return missing;
}

icalendar ibundle::get_date(std::string_view key, const icalendar& missing) const
{
    const avariant* member = find(key);
    if (!member)
        return missing;
    if (const auto* date = member->get_if<idate>())
        return *date;
    if (const auto* time = member->get_if<itime>())
        return *time;
    const auto* moment = member->get_if<icalendar>();
    return moment ? *moment : missing;
}

idate ibundle::get_date(std::string_view key, const idate& missing) const
{
    return idate(get_date(key, static_cast<const icalendar&>(missing)));
}

const ibundle* ibundle::find_bundle(std::string_view path, const ibundle* missing, char separator) const
{
    const avariant* member = find(path, separator);
    const ibundle* bundle = member ? member->get_if<ibundle>() : nullptr;
    return bundle ? bundle : missing;
}

const ivarray* ibundle::find_array(std::string_view path, const ivarray* missing, char separator) const
{
    const avariant* member = find(path, separator);
    const ivarray* array = member ? member->get_if<ivarray>() : nullptr;
    return array ? array : missing;
}

const ibundle& ibundle::get_bundle(std::string_view path, const ibundle* missing, char separator) const
{
    const ibundle* bundle = find_bundle(path, missing, separator);
    return bundle ? *bundle : get(path, nullptr, separator).get<ibundle>();
}

ivarray ibundle::get_array(std::string_view key, const ivarray* missing) const
{
    if (const ivarray* array = find_array(key, missing))
        return *array;
    const avariant& member = get(key);
    if (member.is_null())
        throw empty_value();
    return ivarray::of(member);
}

ibundle& ibundle::child_bundle(std::string_view key)
{
    avariant& member = (*this)[key];
    if (!member.is<ibundle>())
        member = ibundle();
    return member.get<ibundle>();
}

ivarray& ibundle::child_array(std::string_view key)
{
    avariant& member = (*this)[key];
    if (!member.is<ivarray>())
        member = ivarray();
    return member.get<ivarray>();
}

avariant& ibundle::set(std::string_view path, ivariant value, char separator)
{
    return set_path(path, avariant(std::move(value)), separator);
}

avariant& ibundle::set_path(std::string_view path, avariant value, char separator)
{
    ibundle* bundle = this;
    std::size_t end = separator == whole_key ? path.npos : path.find(separator);
    for (; end != path.npos; end = path.find(separator)) {
        std::string_view key = path.substr(0, end);
        avariant* member = bundle->find(key);
        bundle = member ? &member->get<ibundle>() : &bundle->child_bundle(key);
        path.remove_prefix(end + 1);
    }
    avariant& member = (*bundle)[path];
    member = std::move(value);
    return member;
}

void ibundle::merge(const ibundle& source)
{
    for (const auto& [key, value] : source) {
        if (value.is_null())
            continue;
        avariant& member = (*this)[key];
        const ibundle* added = value.get_if<ibundle>();
        if (added && member.is<ibundle>()) {
            ibundle merged = std::move(member.get<ibundle>());
            merged.merge(*added);
            member = std::move(merged);
        } else if (added || member.is_null()) {
            member = value;
        }
    }
}

ibundle ibundle::check_template(const ibundle& expected, const ibundle& compared)
{
    static const ibundle nothing;
    ibundle result;
    for (const auto& [key, value] : expected) {
        if (value.is_null())
            continue;
        if (!compared.has(key)) {
            result[key] = false;
        } else if (const ibundle* inner = value.get_if<ibundle>()) {
            result[key] = check_template(*inner, *compared.find_bundle(key, &nothing));
        } else {
            std::string wanted = value.to_string();
            std::string found = compared.get_string(key);
            if (wanted == found)
                result[key] = true;
            else
                result[key] = ibundle{{"check", false}, {"plantilla", wanted}, {"comparado", found}};
        }
    }
    return result;
}

ibundle ibundle::complete_from_template(const ibundle& expected, const ibundle& compared)
{
    ibundle result = check_template(expected, compared);
    result.merge(check_template(compared, expected));
    return result;
}

} // namespace vti
