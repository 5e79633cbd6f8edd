#pragma once

#include "service/api_common.hpp"
#include "service/parameters.hpp"
#include "service/response.hpp"

#include <string>
#include <string_view>

namespace service {

// What a command gets: the database, opened for a caller who may use it, the parameters, already
// checked against their declarations, and the reply to fill. What it throws becomes the reply's
// error.
class Call : public ApiCommon {
public:
    Call(CompanyDatabase& database, int company, const vti::ibundle& parameters, Response& reply)
        : ApiCommon(database)
        , parameters_(parameters)
        , reply_(reply)
        , company_(company)
    {
    }

    // The company whose key the request carries. Its own rows of the service, such as 'sw_wso_par',
    // are under this number even where the database holds one company and concepts are under 0.
    int company() const { return company_; }

    const vti::ibundle& parameters() const { return parameters_; }
    bool has(ParameterName name) const { return parameters_.has(name.text); }
    std::string text(ParameterName name, std::string_view missing = {}) const
    {
        return parameters_.get_string(name.text, missing);
    }
    int integer(ParameterName name, int missing = 0) const
    {
        return parameters_.get_long(name.text, missing);
    }
    bool flag(ParameterName name, bool missing = false) const
    {
        return flag_in(parameters_, name.text, missing);
    }
    const vti::ibundle& object(ParameterName name) const; // empty when missing
    vti::ivarray array(ParameterName name) const { return list_in(parameters_, name.text); }

    Response& reply() const { return reply_; }

private:
    const vti::ibundle& parameters_;
    Response& reply_;
    int company_;
};

} // namespace service
