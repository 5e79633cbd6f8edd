#include "variant/coded_exception.hpp"

#include "variant/bundle.hpp"

namespace vti {

coded_exception::coded_exception(int category, int number, std::string message)
    : code_(category * 1000 + number)
    , message_(std::move(message))
    , text_("\r\n              CODIGO: " + std::to_string(code_) + "  MESSAGE: " + message_ + "\r\n")
{
}

void coded_exception::copy_to(coded_exception* target) const
{
    if (target)
        *target = *this;
}

// Clients know the code by this name.
ibundle to_bundle(const coded_exception& error)
{
    return {{"codido", error.code()}, {"mensaje", error.message()}};
}

coded_exception core_exception(std::string_view message)
{
    return {0, 2, std::string{message.empty() ? "Error en core no declarado" : message}};
}

coded_exception null_pointer_exception()
{
    return {0, 5, "Entrada de puntero nulo"};
}

coded_exception unhandled_exception(std::string_view message)
{
    return {0, 6, std::string{message.empty() ? "UnhandledException " : message}};
}

coded_exception class_cast_exception()
{
    return {0, 9, "ClassCastiexception"};
}

coded_exception file_not_found_exception(std::string_view path)
{
    return {200, 14, "No se encuentra el archivo o el directorio: " + std::string{path}};
}

} // namespace vti
