#pragma once

#include "service/api_common.hpp"
#include "service/parameters.hpp"
#include "service/response.hpp"

#include <string>
#include <string_view>

namespace service {

// What a command gets: the database, opened for a caller who may use it, the parameters, already
// checked against their declarations, and the reply to fill. What it throws becomes the reply's
// error. A parameter that the command neither declares nor marks `Undeclared` is refused: nothing has
// checked it, and nobody finds it in the description.
class Call : public ApiCommon {
public:
    Call(CompanyDatabase& database, int company, const vti::ibundle& parameters, Parameters declared,
         Response& reply)
        : ApiCommon(database)
        , parameters_(parameters)
        , declared_(declared)
        , reply_(reply)
        , company_(company)
    {
    }

    // The company whose key the request carries. Its own rows of the service, such as 'sw_wso_par',
    // are under this number even where the database holds one company and concepts are under 0.
    int company() const { return company_; }

    const vti::ibundle& parameters() const { return parameters_; }
    bool has(ParameterName name) const { return parameters_.has(known(name)); }
    std::string text(ParameterName name, std::string_view missing = {}) const
    {
        return parameters_.get_string(known(name), missing);
    }
    int integer(ParameterName name, int missing = 0) const
    {
        return parameters_.get_long(known(name), missing);
    }
    bool flag(ParameterName name, bool missing = false) const
    {
        return flag_in(parameters_, known(name), missing);
    }
    const vti::ibundle& object(ParameterName name) const; // empty when missing
    vti::ivarray array(ParameterName name) const { return list_in(parameters_, known(name)); }

    Response& reply() const { return reply_; }

private:
    std::string_view known(ParameterName name) const;

    const vti::ibundle& parameters_;
    Parameters declared_;
    Response& reply_;
    int company_;
};

} // namespace service
