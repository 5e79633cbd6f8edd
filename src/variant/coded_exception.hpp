#pragma once

#include <exception>
#include <string>
#include <string_view>

namespace vti {

class ibundle;

// An error that a client sees, and the status of every reply: code and message. The category is
// an HTTP-like status, or 0 for internal failures.
class coded_exception : public std::exception {
public:
    coded_exception(int category, int number, std::string message);
    explicit coded_exception(std::string message) // "SUCCESS" is the good one
        : coded_exception(0, 0, std::move(message))
    {
    }

    int code() const { return code_; } // category * 1000 + number
    int get_code() const { return code_; }
    const std::string& message() const { return message_; }
    const char* what() const noexcept override { return text_.c_str(); } // as the log shows it

    bool same_code(const coded_exception& other) const { return code_ == other.code_; }
    bool has_code(int code) const { return code_ == code; }
    void copy_to(coded_exception* target) const;

private:
    int code_;
    std::string message_;
    std::string text_;
};

ibundle to_bundle(const coded_exception& error);

// An error of the lower floors, with the text of their last-error record.
coded_exception core_exception(std::string_view message);
coded_exception null_pointer_exception();
coded_exception unhandled_exception(std::string_view message = {});
coded_exception class_cast_exception();
coded_exception file_not_found_exception(std::string_view path);

} // namespace vti
