#pragma once

#include <jni.h>

#include <optional>
#include <span>
#include <string>
#include <string_view>

namespace exchange {

// A thread's stay in the Java virtual machine of the process. The first one starts the machine,
// which then runs until the process ends; what Java gave to a stay is freed with it.
class JavaVmBridge {
public:
    JavaVmBridge() = default;
    JavaVmBridge(const JavaVmBridge&) = delete;
    JavaVmBridge& operator=(const JavaVmBridge&) = delete;
    ~JavaVmBridge();

    // 0, or -1 with a recorded error. A machine that already runs keeps its class path.
    int start_java_vm(std::string_view library, std::string_view class_path);

    // These need a started machine.
    JNIEnv* operator->() const { return environment_; }
    jobjectArray string_array(std::span<const std::string> texts) const;
    void set_property(std::string_view name, std::string_view value) const;
    std::string text_of(jobject string) const; // empty for null

    // The exception that a call left, with its stack and its causes; Java forgets it.
    std::optional<std::string> take_exception() const;

private:
    int create_java_vm(void* library, std::string_view class_path);
    int join_java_vm();
    jstring string_of(std::string_view text) const;
    jobject ask(jobject object, const char* method, const char* signature) const;

    JavaVM* machine_ = nullptr;
    JNIEnv* environment_ = nullptr;
    bool attached_thread_ = false;
};

} // namespace exchange
