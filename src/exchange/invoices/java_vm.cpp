/*
 * Loads the library of the Java virtual machine, finds or creates the process's one machine, and
 * lets the calling thread work in it through JNI. start_java_vm does this under one lock in a
 * fixed order: load the library, look for a running machine, create one if there is none, then
 * join the thread to it. environment_ is set only when all of that succeeded, and the other
 * methods use it unchecked, so they must come after a start that returned 0. The destructor ends
 * the thread's stay but leaves the machine running.
 */
#include "exchange/invoices/java_vm.hpp"

#include "core/error_record.hpp"
#include "core/text/encoding.hpp"
#include "core/translation/translation.hpp"
#include "platform/path.hpp"
#include "platform/release.hpp"

#include <dlfcn.h>

#include <cerrno>
#include <clocale>
#include <memory>
#include <mutex>
#include <vector>

namespace exchange {

using namespace core;

namespace {

using Library = std::unique_ptr<void, platform::Release<dlclose>>;

constexpr int most_causes = 32; // exceptions may name each other as their cause

// Held for the whole of start_java_vm. Without it two threads could both find no machine and each
// try to create one, and a process can have only one.
std::mutex start_lock;

int not_set_up(std::string_view what, std::string_view reason)
{
    return error_printf(
        "%s (%s)\n%s", translate(what), reason,
        translate("Por favor, compruebe que se ha configurado correctamentela Máquina Virtual "
                  "de Java.Consulte Opciones o Parámetros Generales"));
}

int not_launched(jint answer)
{
    // Copied first, since the library calls behind translate and error_printf may overwrite errno.
    int system_error = errno;
    return error_printf("%s (ret:%ld, GLE:%ld)\n%s", translate("No se pudo lanzar la máquina virtual JAVA"),
                        answer, system_error,
                        translate("Por favor, compruebe que la versión de la Máquina Virtualque ha "
                                  "seleccionado es 1.6 o superior.Consulte Opciones o Parámetros Generales"));
}

// Null when the library lacks the function, the call fails or no machine exists yet. The function
// is looked up by name because the library is chosen at run time; decltype takes its signature
// from jni.h.
JavaVM* running_machine(void* library)
{
    auto list = reinterpret_cast<decltype(&JNI_GetCreatedJavaVMs)>(dlsym(library, "JNI_GetCreatedJavaVMs"));
    JavaVM* machine = nullptr;
    jsize count = 0;
    return list && list(&machine, 1, &count) == JNI_OK && count > 0 ? machine : nullptr;
}

} // namespace

// Must run on the thread that started the stay, because a JNIEnv belongs to one thread. The frame
// goes before the detaching, after which environment_ would no longer be valid. If PushLocalFrame
// failed, environment_ is still null but attached_thread_ may be true, so the two are tested
// separately.
JavaVmBridge::~JavaVmBridge()
{
    if (environment_)
        environment_->PopLocalFrame(nullptr);
    if (attached_thread_)
        machine_->DetachCurrentThread();
}

int JavaVmBridge::start_java_vm(std::string_view library_path, std::string_view class_path)
{
    std::lock_guard guard{start_lock};
    // An empty path would name this program. The library stays: the machine's threads run its code.
    std::string path = platform::system_path(library_path);
    Library library{path.empty() ? nullptr : dlopen(path.c_str(), RTLD_NOW | RTLD_NODELETE)};
    if (!library)
        return not_set_up("No se encontró la máquina virtual JAVA", path.empty() ? "\"\"" : dlerror());
    machine_ = running_machine(library.get());
    if (!machine_ && create_java_vm(library.get(), class_path) != 0)
        return -1;
    return join_java_vm();
}

// On success the creating thread is already attached. join_java_vm then finds it through GetEnv
// and doesn't attach it again, so attached_thread_ has to be set here for the destructor to detach
// it.
int JavaVmBridge::create_java_vm(void* library, std::string_view class_path)
{
    auto create = reinterpret_cast<decltype(&JNI_CreateJavaVM)>(dlsym(library, "JNI_CreateJavaVM"));
    if (!create)
        return not_set_up("No se pudo crear la máquina virtual JAVA", dlerror());
    trace_printf("The address of the method Create is 0x%X\n", reinterpret_cast<std::uintptr_t>(create));

    // "-Xrs" leaves the signals that stop a program to the program.
    std::string texts[] = {"-Djava.class.path=" + std::string{class_path}, "-Dfile.encoding=UTF-8", "-Xrs"};
    // The options point into texts, which must stay unchanged until create returns.
    std::vector<JavaVMOption> options;
    for (std::string& text : texts)
        options.push_back({text.data(), nullptr});
    // JNI_FALSE makes the creation fail on an option that the machine doesn't recognise, instead
    // of passing over it.
    JavaVMInitArgs arguments{JNI_VERSION_1_6, static_cast<jint>(options.size()), options.data(), JNI_FALSE};

    // Java sets the locale of the whole process, which must have no say in how numbers are read here.
    std::string locale = std::setlocale(LC_ALL, nullptr);
    void* environment = nullptr;
    jint answer = create(&machine_, &environment, &arguments);
    // Put back whether or not the creation succeeded. The name was copied into a string because a
    // later setlocale may overwrite the text that an earlier one returned.
    std::setlocale(LC_ALL, locale.c_str());
    attached_thread_ = answer == JNI_OK;
    return answer == JNI_OK ? 0 : not_launched(answer);
}

// GetEnv comes first because the thread may be attached already, by create_java_vm or by another
// bridge further up the stack. In the latter case attached_thread_ stays false, so this bridge
// doesn't detach a thread that the outer one still uses.
int JavaVmBridge::join_java_vm()
{
    void* environment = nullptr;
    jint answer = machine_->GetEnv(&environment, JNI_VERSION_1_6);
    if (answer == JNI_EDETACHED) {
        answer = machine_->AttachCurrentThread(&environment, nullptr);
        attached_thread_ = answer == JNI_OK;
    }
    // The local references made from here on belong to this frame and are freed together when the
    // destructor pops it. 16 is the capacity asked for in advance.
    if (answer == JNI_OK)
        answer = static_cast<JNIEnv*>(environment)->PushLocalFrame(16);
    if (answer != JNI_OK)
        return not_launched(answer);
    environment_ = static_cast<JNIEnv*>(environment);
    return 0;
}

// Null when Java could not create the array; the loop is then skipped and the exception is left
// for take_exception. An empty span gives an array of length 0.
jobjectArray JavaVmBridge::string_array(std::span<const std::string> texts) const
{
    jobjectArray array = environment_->NewObjectArray(static_cast<jsize>(texts.size()),
                                                      environment_->FindClass("java/lang/String"), nullptr);
    for (std::size_t i = 0; array && i < texts.size(); ++i)
        environment_->SetObjectArrayElement(array, static_cast<jsize>(i), string_of(texts[i]));
    return array;
}

// Goes through UTF-16 because NewStringUTF expects JNI's modified UTF-8 and a terminating zero,
// which a string_view need not have. The size counts UTF-16 units: a character beyond U+FFFF, four
// bytes in UTF-8, counts as 2.
jstring JavaVmBridge::string_of(std::string_view text) const
{
    std::u16string wide = utf8_to_wide(text);
    return environment_->NewString(reinterpret_cast<const jchar*>(wide.data()),
                                   static_cast<jsize>(wide.size()));
}

void JavaVmBridge::set_property(std::string_view name, std::string_view value) const
{
    jclass system = environment_->FindClass("java/lang/System");
    jmethodID set = environment_->GetStaticMethodID(
        system, "setProperty", "(Ljava/lang/String;Ljava/lang/String;)Ljava/lang/String;");
    environment_->CallStaticObjectMethod(system, set, string_of(name), string_of(value));
}

std::string JavaVmBridge::text_of(jobject string) const
{
    if (!string)
        return {};
    // The length is in UTF-16 units. GetStringRegion copies into our own buffer, so there is
    // nothing to release afterwards.
    jsize length = environment_->GetStringLength(static_cast<jstring>(string));
    std::u16string wide(static_cast<std::size_t>(length), u'\0');
    environment_->GetStringRegion(static_cast<jstring>(string), 0, length,
                                  reinterpret_cast<jchar*>(wide.data()));
    return wide_to_utf8(wide);
}

// What a method without arguments answers; null when it throws.
jobject JavaVmBridge::ask(jobject object, const char* method, const char* signature) const
{
    // GetMethodID returns null and throws when the method doesn't exist, so the clearing below
    // serves both calls. It must happen before the next JNI call, as most of them may not be made
    // while an exception is pending.
    jmethodID id = environment_->GetMethodID(environment_->GetObjectClass(object), method, signature);
    jobject answer = id ? environment_->CallObjectMethod(object, id) : nullptr;
    environment_->ExceptionClear();
    return answer;
}

// Nothing when no exception is pending. Otherwise the exception is cleared before it is described,
// because toString, getStackTrace and getCause could not be called with it pending; the reference
// in thrown stays valid.
std::optional<std::string> JavaVmBridge::take_exception() const
{
    jobject thrown = environment_->ExceptionOccurred();
    if (!thrown)
        return {};
    environment_->ExceptionClear();
    auto described = [this](jobject object) {
        return text_of(ask(object, "toString", "()Ljava/lang/String;"));
    };
    std::string text;
    // Follows the causes outwards in: A caused by B gives A, its stack, "Causado por: " with B,
    // and B's stack. Two exceptions that name each other would be written in turn until 32 entries
    // are reached.
    for (int depth = 0; thrown && depth < most_causes; ++depth) {
        text += (depth == 0 ? "" : "\nCausado por: ") + described(thrown);
        auto stack =
            static_cast<jobjectArray>(ask(thrown, "getStackTrace", "()[Ljava/lang/StackTraceElement;"));
        for (jsize i = 0; stack && i < environment_->GetArrayLength(stack); ++i)
            text += "\n    " + described(environment_->GetObjectArrayElement(stack, i));
        thrown = ask(thrown, "getCause", "()Ljava/lang/Throwable;");
    }
    return text;
}

} // namespace exchange
