/*
 * Signs and verifies Facturae files by running Java programs inside this process through JNI. Both
 * routes first load the program's class and its two methods, then run its main and read the
 * outcome from the object that its report method returns. Java exceptions are left pending by the
 * inner steps and taken by the code that words the error. Verification also validates the file
 * against the schema of its version and combines both results.
 */
#include "exchange/invoices/java_signer.hpp"

#include "core/error_record.hpp"
#include "core/files/file.hpp"
#include "core/files/path.hpp"
#include "core/settings/settings_store.hpp"
#include "core/system/library_environment.hpp"
#include "core/text/text.hpp"
#include "core/text/text_search.hpp"
#include "core/translation/translation.hpp"
#include "exchange/invoices/certificate_store.hpp"
#include "exchange/invoices/java_vm.hpp"
#include "exchange/xml/xml_document.hpp"
#include "exchange/xml/xml_schema.hpp"
#include "platform/path.hpp"

#include <mutex>
#include <vector>

namespace exchange {

using namespace core;
using platform::system_path;

namespace {

// File names inside the lib folder; class_path puts them on the class path in this order.
constexpr const char* archives[] = {
    "LibreriaXADES.jar",         "LibreriaOCSP.jar",        "LibreriaPolicy.jar",
    "LibreriaConfiguracion.jar", "LibreriaTSA.jar",         "log4j-1.2.14.jar",
    "xmlsec-1.3.0.jar",          "commons-logging-1.1.jar", "commons-httpclient-3.0.1.jar",
    "commons-codec-1.3.jar",     "bctsp-jdk14-134.jar",     "bcprov-jdk14-134.jar",
    "bcmail-jdk14-134.jar"};

// A class whose "main" does the work and whose "returnValue" tells afterwards how it went.
struct Program {
    // Written with slashes, as JNI's FindClass expects, and not with the dots of Java source.
    const char* class_name;
    std::string_view name;
    // The two messages belong to the two lookups in load: the first is used when the class or its
    // main is not found, the second when only the report method is missing.
    std::string_view without_main;
    std::string_view without_report;
};
constexpr Program signing{"xades/EjemploXADESFirma", "Firma", "No se encontró la función de Firma",
                          "No se encontró la función de comprobación de la firma"};
constexpr Program validation{"xades/EjemploXADESValidacion", "Validacion",
                             "No se encontró la función de Validación",
                             "No se encontró la función de comprobación de la validación"};

// Handles that JNI gives for a loaded class. They start as null so that load can tell how far its
// lookups got.
struct EntryPoints {
    jclass program = nullptr;
    jmethodID main = nullptr;
    jmethodID report = nullptr;
};

// A copy of the two fields of the Java result, so callers need no further JNI calls. Code 0 means
// success.
struct Report {
    int code;
    std::string log;
};

// A class has one report for all its callers: another thread's run must not come in between.
std::mutex run_lock;

// Records the message and gives the 1 that sign_with_java answers on failure, so both fit in one
// return.
int failed(std::string_view message)
{
    error_text(message);
    return 1;
}

// The bin folder comes first, then each archive, joined by the colon that Unix systems use:
// "<folder>/bin:<folder>/lib/LibreriaXADES.jar:...".
std::string class_path(const JavaPlace& place)
{
    std::string path = system_path(path_inside(place.folder, "bin"));
    for (const char* archive : archives)
        path += ":" + system_path(path_inside(path_inside(place.folder, "lib"), archive));
    return path;
}

// The machine has to be running before any lookup. Each lookup depends on the one before: without
// the class main stays null, and without main the report method is not sought, so no JNI lookup is
// made while an exception is pending.
std::optional<EntryPoints> load(JavaVmBridge& java, const JavaPlace& place, const Program& program)
{
    if (java.start_java_vm(place.machine, class_path(place)) != 0)
        return {};
    EntryPoints found{java->FindClass(program.class_name)};
    if (found.program)
        found.main = java->GetStaticMethodID(found.program, "main", "([Ljava/lang/String;)V");
    else
        trace_printf("\nNo se encontró la clase %s\n", program.name);
    if (found.main)
        found.report = java->GetStaticMethodID(found.program, "returnValue", "()Ljava/lang/Object;");
    if (found.report)
        return found;
    // Taking the exception also clears it, and its text explains the failure below the program's
    // own message.
    error_printf("%s\n%s", translate(found.main ? program.without_report : program.without_main),
                 java.take_exception().value_or(""));
    return {};
}

// Nothing when Java throws, and then its exception waits to be taken, or when it gives no report.
std::optional<Report> run(const JavaVmBridge& java, const EntryPoints& entry,
                          const std::vector<std::string>& arguments)
{
    // Held until the function returns, so it covers running main, fetching the report and reading
    // its fields.
    std::lock_guard guard{run_lock};
    if (jobjectArray array = java.string_array(arguments))
        java->CallStaticVoidMethod(entry.program, entry.main, array);
    // JNI does not allow a method call while an exception is pending, so after main has thrown the
    // report is not requested.
    jobject answer =
        java->ExceptionCheck() ? nullptr : java->CallStaticObjectMethod(entry.program, entry.report);
    if (java->ExceptionCheck() || !answer)
        return {};
    jclass kind = java->GetObjectClass(answer);
    jfieldID code = java->GetFieldID(kind, "returnValue", "I");
    // A failed field lookup raises a Java exception itself, so the second lookup is made only if
    // the first succeeded.
    jfieldID log = code ? java->GetFieldID(kind, "Log", "Ljava/lang/String;") : nullptr;
    if (!log)
        return {};
    Report report{java->GetIntField(answer, code), java.text_of(java->GetObjectField(answer, log))};
    trace_printf("\n\nValues Returned from Object are:\nreturnValue=%d\nLog=%s\n", report.code, report.log);
    return report;
}

// A report of code 7 with an empty log reads "heading: [7] Error desconocido", in the user's
// language.
std::string refusal(std::string_view heading, const Report& report)
{
    return text_printf("%s: [%ld] %s", translate(heading), report.code,
                       report.log.empty() ? translate("Error desconocido") : report.log);
}

// Version "3.2.1" gives "Schemas/Facturaev3_2_1.xsd". A version outside the list, or none, falls
// back to the 3.1 schema.
std::string schema_of(const Cxml& invoice, const JavaPlace& place)
{
    std::string version = invoice.get_text("FileHeader\\SchemaVersion");
    if (!is_one_of(version, "3.2", "3.2.1", "3.2.2"))
        version = "3.1";
    return system_path(
        path_inside(place.folder, "Schemas/Facturaev" + str_replace(version, ".", "_") + ".xsd"));
}

// The number tells the two cases apart: (2) when Java threw, with the exception's text, and (3)
// when it gave no usable report. Either way the file was not judged, hence failed and not refused.
Verdict validation_broke_down(const std::optional<std::string>& exception)
{
    std::string what = translate("Se produjo un error inesperado en la validación");
    error_text(exception ? what + " (2)\n" + *exception : what + " (3)");
    return Verdict::failed;
}

} // namespace

JavaPlace configured_java()
{
    return {users_store().get("face_jvm"), path_inside(library_environment().program_folder, "bin/Facturae")};
}

int sign_with_java(std::string_view file, std::string_view output, std::string_view serial_number,
                   const JavaPlace& place)
{
    JavaVmBridge java;
    std::optional<EntryPoints> entry = load(java, place, signing);
    if (!entry)
        return 1;
    const CertificatePlace certificates = configured_certificates();
    // Properties can be set only now that load has started the machine, and they must be in place
    // before main runs. The program gets the folder and the passwords file this way, and the rest
    // as arguments.
    java.set_property("certificados", system_path(certificates.folder));
    java.set_property("certificados_claves", system_path(certificates.passwords));
    // An empty output means signing the file in place. The serial number loses its leading zeros,
    // so "0012AB" is passed as "12AB".
    std::optional<Report> report = run(java, *entry,
                                       {system_path(file), system_path(output.empty() ? file : output),
                                        std::string{without_leading_zeros(serial_number)}});
    if (!report)
        return failed(java.take_exception().value_or(translate("Error desconocido")));
    return report->code == 0 ? 0 : failed(refusal("Estado de la firma", *report));
}

Verdict verify_with_java(std::string_view file, const JavaPlace& place)
{
    JavaVmBridge java;
    std::optional<EntryPoints> entry = load(java, place, validation);
    if (!entry)
        return Verdict::failed;
    // Java is loaded before this test, so a program that cannot be loaded is reported even when
    // the file is missing too.
    if (!file_exists(file)) {
        error_printf("%s: %s", translate("No se encuentra el fichero"), file);
        return Verdict::failed;
    }
    Cxml invoice{XmlKind::invoice};
    if (invoice.load(file) != 0)
        return Verdict::refused;
    Verdict by_schema = validate_xml_schema(file, schema_of(invoice, place));
    // The schema's message is copied now because a later error_text would replace it. It is needed
    // only if Java refuses the file as well.
    std::string against_schema = by_schema == Verdict::allowed ? "" : last_error().message + "\n\n";

    std::optional<Report> report = run(java, *entry, {system_path(file)});
    if (!report)
        return validation_broke_down(java.take_exception());
    // Java's approval does not outweigh the schema: the schema's verdict stands, and its message
    // is still the last one recorded here.
    if (report->code == 0)
        return by_schema;
    // When both object, the schema's reason comes first, then a blank line and Java's.
    error_text(against_schema + refusal("Estado de validación", *report));
    return Verdict::refused;
}

} // namespace exchange
