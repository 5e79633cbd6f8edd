#include "service/company_keys.hpp"

#include "core/text/base64.hpp"
#include "service/cryptography.hpp"
#include "variant/json_format.hpp"

#include <mutex>
#include <set>

namespace service {

namespace {

// Engines compare texts without regard to case, accents or blanks at the end, so the bytes are
// compared here.
int find_holder(ApiCommon& api, const std::string& key, const Statement& condition)
{
    int company = 0;
    api.each_row(
        Statement{"select emp, dat from cab where cod = 'sw_wso_par' and dat = ?", key}.add(condition),
        [&](const RowReader& row) {
            if (row.value(1).to_string() == key)
                company = row.value(0).to_long();
            return company == 0;
        });
    return company;
}

// When the recent half is full, the other one is forgotten.
class RememberedDigests {
public:
    bool contains(const Digest& digest)
    {
        std::lock_guard lock{mutex_};
        return recent_.contains(digest) || earlier_.contains(digest);
    }

    void add(const Digest& digest)
    {
        std::lock_guard lock{mutex_};
        if (recent_.size() == most_remembered_keys / 2)
            earlier_ = std::exchange(recent_, {});
        recent_.insert(digest);
    }

private:
    std::mutex mutex_;
    std::set<Digest> recent_, earlier_;
};

} // namespace

int company_of_key(ApiCommon& api, const std::string& key)
{
    return find_holder(api, key, "");
}

void check_new_key(ApiCommon& api, const std::string& key, int company)
{
    if (key.size() > longest_encrypted_text)
        throw property_incorrect_exception("apiKey");
    if (!key.empty() && find_holder(api, key, {" and emp <> ?", company}) != 0)
        throw already_exists_exception("una empresa con esa apiKey");
}

bool is_encrypted_key(std::string_view stored_keys, std::string_view encrypted, std::string_view key)
{
    static RememberedDigests right;
    Digest digest = digest_of({stored_keys, encrypted, key});
    if (right.contains(digest))
        return true;
    vti::ibundle keys;
    vti::JsonFormat{}.read(stored_keys, keys);
    std::string private_key = keys.get_string("my_auth_keys.private_key", {}, '.');
    if (key.empty() || decrypt_rsa(private_key, core::base64_decode(encrypted)) != key)
        return false;
    right.add(digest);
    return true;
}

} // namespace service
