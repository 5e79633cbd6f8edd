#include "service/cab_record.hpp"

#include "core/text/text.hpp"
#include "variant/json_format.hpp"

namespace service {

CabRecord CabRecord::from_bundle(const vti::ibundle& bundle)
{
    return {
        .ide = bundle.get_long("ide"),
        .emp = bundle.get_long("emp"),
        .cod = bundle.get_string("cod"),
        .dat = bundle.get_string("dat"),
        .datant = bundle.get_string("datant"),
        .datbin = bundle.get_string("datbin"),
    };
}

vti::ibundle CabRecord::to_bundle() const
{
    return {{"ide", ide},
            {"emp", emp},
            {"cod", cod},
            {"dat", dat},
            {"datant", vti::imemo{datant}},
            {"datbin", vti::ibinary{datbin}}};
}

vti::ibundle CabRecord::read_json() const
{
    vti::ibundle document;
    if (!core::trim_view(datbin).empty() && vti::JsonFormat{}.read(datbin, document) != 0)
        throw property_invalid_exception(cod);
    return document;
}

void CabRecord::write_json(const vti::ibundle& document)
{
    datbin = vti::JsonFormat{}.write(document);
}

void CabRecord::merge_json(const vti::ibundle& additions)
{
    vti::ibundle document = read_json();
    document.merge(additions);
    write_json(document);
}

core::Cvar CabRecord::stored_document() const
{
    constexpr std::size_t largest_document = 0x7FFFFFFF;
    if (datbin.size() > largest_document)
        throw file_too_large_exception();
    core::Cvar document;
    document.set_bytes(datbin);
    return document;
}

CabRecord read_cab(ApiCommon& api, int company, std::string_view code)
{
    return CabRecord::from_bundle(
        api.read_row({"select * from cab where cod = ? and emp = ?", code, company}));
}

void save_cab(ApiCommon& api, CabRecord& record)
{
    api.in_transaction([&] {
        if (record.ide == 0)
            record.ide =
                api.query_long({"select ide from cab where cod = ? and emp = ?", record.cod, record.emp});
        record.ide = api.save_record("cab", record.ide,
                                     {{"emp", record.emp},
                                      {"cod", record.cod},
                                      {"dat", record.dat},
                                      {"datant", record.datant},
                                      {"datbin", record.stored_document()}});
    });
}

CabRecord change_cab_document(ApiCommon& api, int company, std::string_view code,
                              const std::function<void(CabRecord&)>& change)
{
    CabRecord record;
    api.in_transaction([&] {
        record = read_cab(api, company, code);
        record.emp = company;
        record.cod = code;
        change(record);
        if (record.ide == 0)
            save_cab(api, record);
        else
            api.save_record("cab", record.ide, {{"datbin", record.stored_document()}});
    });
    return record;
}

} // namespace service
