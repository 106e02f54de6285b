// The native methods of the Java class com.company.Avremux.IAvremux:
//     native int Init();                                // once, before anything else
//     native int Open(int target, Object callback);     // a port, or -1
//     native int InputData(int port, byte[] data, int length);
//     native int Close(int port);
// Each packet goes to the callback's method `void invoke(byte[] packet, int length, long user)`,
// within InputData, and the last ones within Close. Results are those of the converter's C
// interface.
#include <jni.h>

#include <algorithm>
#include <array>
#include <atomic>
#include <memory>
#include <mutex>

#include "media/avremux/include/avremux.h"

namespace {

std::atomic<JavaVM*> g_jvm = nullptr;

// The calling thread's environment; attaches the thread for so long when Java doesn't know it.
class Environment {
  public:
    Environment() {
        if (m_vm->GetEnv(reinterpret_cast<void**>(&m_env), JNI_VERSION_1_6) == JNI_EDETACHED)
            m_isAttached =
                m_vm->AttachCurrentThread(reinterpret_cast<void**>(&m_env), nullptr) == 0;
    }
    ~Environment() {
        if (m_isAttached) m_vm->DetachCurrentThread();
    }
    Environment(const Environment&) = delete;
    JNIEnv* operator->() const { return m_env; }
    explicit operator bool() const { return m_env != nullptr; }

  private:
    JavaVM* const m_vm = g_jvm;
    JNIEnv* m_env = nullptr;
    bool m_isAttached = false;
};

// While an exception is pending, Java allows no calls but those that clean up.
void sendPacket(unsigned char* data, int length, void* callback) {
    const Environment env;
    if (!env || !data || env->ExceptionCheck()) return;
    const auto object = static_cast<jobject>(callback);
    const jbyteArray packet = env->NewByteArray(length);
    if (!packet) return;
    env->SetByteArrayRegion(packet, 0, length, reinterpret_cast<const jbyte*>(data));
    const jclass type = env->GetObjectClass(object);
    if (const jmethodID invoke = env->GetMethodID(type, "invoke", "([BIJ)V"))
        env->CallVoidMethod(object, invoke, packet, jint{length},
                            reinterpret_cast<jlong>(callback));
    env->DeleteLocalRef(packet);
    env->DeleteLocalRef(type);
}

// An open conversion with the global reference to its callback.
class Conversion {
  public:
    explicit Conversion(jobject callback) : m_callback(callback) {}
    // One that Java has closed sends what it still holds back. A callback that has failed isn't
    // called again: Close would throw what InputData has thrown already.
    ~Conversion() {
        if (m_isClosed && !m_hasFailed) SC_EndInput(m_handle);
        SC_Close(m_handle);
        if (const Environment env; env) env->DeleteGlobalRef(m_callback);
    }
    Conversion(const Conversion&) = delete;

    bool open(jint target) {
        return SC_Open(static_cast<SC_TYPE>(target), sendPacket, m_callback, &m_handle) == 0;
    }
    SCHANDLE handle() const { return m_handle; }
    void setClosed() { m_isClosed = true; }
    void setFailed() { m_hasFailed = true; }

  private:
    const jobject m_callback;
    SCHANDLE m_handle = nullptr;
    bool m_isClosed = false;   // set by one thread at a time, and read by the last one
    bool m_hasFailed = false;  // the same
};
using Shared = std::shared_ptr<Conversion>;

// The conversions by their ports. One that is closed while a thread feeds it, perhaps by its own
// callback, ends when that thread is done.
constexpr jint kPorts = 100;
std::mutex g_lock;
auto& g_handleList = *new std::array<Shared, kPorts>;  // at the process's end there is no Java left

Shared take(jint port, bool andClose) {
    std::lock_guard lock(g_lock);
    if (port < 0 || port >= kPorts) return nullptr;
    Shared& slot = g_handleList[static_cast<size_t>(port)];
    return andClose ? std::move(slot) : slot;
}

jint put(const Shared& conversion) {
    std::lock_guard lock(g_lock);
    const auto free = std::ranges::find(g_handleList, nullptr);
    if (free == g_handleList.end()) return -1;
    *free = conversion;
    return static_cast<jint>(free - g_handleList.begin());
}

}  // namespace

extern "C" {

JNIEXPORT jint JNICALL Java_com_company_Avremux_IAvremux_Init(JNIEnv* env, jobject) {
    JavaVM* vm = nullptr;
    if (!g_jvm && env->GetJavaVM(&vm) == 0) g_jvm = vm;
    for (jint port = 0; port < kPorts; ++port) take(port, true);
    return 0;
}

JNIEXPORT jint JNICALL Java_com_company_Avremux_IAvremux_Open(JNIEnv* env, jobject, jint target,
                                                              jobject callback) {
    const jobject reference = callback && g_jvm ? env->NewGlobalRef(callback) : nullptr;
    if (!reference) return -1;
    const auto conversion = std::make_shared<Conversion>(reference);
    return conversion->open(target) ? put(conversion) : -1;
}

JNIEXPORT jint JNICALL Java_com_company_Avremux_IAvremux_InputData(JNIEnv* env, jobject, jint port,
                                                                   jbyteArray data, jint length) {
    if (!data) return 0;
    if (length < 0 || length > env->GetArrayLength(data)) return SCERR_Param;
    const Shared conversion = take(port, false);
    jbyte* const bytes = env->GetByteArrayElements(data, nullptr);
    if (!bytes) return SCERR_SysOutOfMem;
    const jint result = SC_InputData(conversion ? conversion->handle() : nullptr,
                                     reinterpret_cast<unsigned char*>(bytes), length);
    if (conversion && env->ExceptionCheck()) conversion->setFailed();
    env->ReleaseByteArrayElements(data, bytes, 0);
    return result;
}

JNIEXPORT jint JNICALL Java_com_company_Avremux_IAvremux_Close(JNIEnv*, jobject, jint port) {
    const Shared conversion = take(port, true);
    if (!conversion) return SCERR_InvalidHandle;
    conversion->setClosed();
    return SCERR_NoError;
}

}  // extern "C"
