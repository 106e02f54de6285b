#pragma once

#include <cstdint>
#include <cstring>
#include <type_traits>
#include <typeinfo>

namespace Norvale::Infra {

// What a delegate binds. Numbers from typeReuse on mark an object with a member function
// that carries a reuse id, which the called function reads with getCurrentFunctionReuse.
enum FunctionType : uint32_t {
    typeEmpty = 0,
    typeMember = 1,
    typePointer = 2,
    typeObject = 3,
    typeReuse = 16,
    typeAllReuse = 0xFFFFFFFF,  // equal to every reuse id
};

namespace Detail {
void setCurrentFunctionReuse(uint32_t id);
// The id of the last delegate with a reuse id that this thread called; 0 when none.
uint32_t getCurrentFunctionReuse();
void reportInvalidFunction(uint32_t type, const char* objectType);
}  // namespace Detail

// A delegate: a plain function, or an object with one of its member functions. A small value
// that owns nothing; the object must outlive the calls. Unlike std::function it compares.
template <class R, class... Args>
class TFunction {
  public:
    TFunction() = default;

    TFunction(R (*function)(Args...)) : m_type(function ? typePointer : typeEmpty) {
        m_function.ptrFunction = function;
    }

    template <class C, class O>
    TFunction(R (C::*proc)(Args...), O* object, uint32_t reuse = typeMember) {
        bind<C>(proc, object, reuse);
    }
    template <class C, class O>
    TFunction(R (C::*proc)(Args...) const, const O* object, uint32_t reuse = typeMember) {
        bind<const C>(proc, object, reuse);
    }

    bool empty() const { return m_type == typeEmpty; }
    // The type name of the bound object's pointer; null when no object is bound.
    const char* getObjectType() const { return m_objectType; }

    // Calling an empty delegate prints a line to standard output and gives R().
    R operator()(Args... args) const {
        if (m_type == typePointer) return m_function.ptrFunction(static_cast<Args&&>(args)...);
        if (isReuseId()) Detail::setCurrentFunctionReuse(m_type);
        if (m_type == typeMember || isReuseId())
            return m_invoke(m_function.memFunction, static_cast<Args&&>(args)...);
        Detail::reportInvalidFunction(m_type, m_objectType);
        return R();
    }

    friend bool operator==(const TFunction& a, const TFunction& b) {
        if (a.m_type >= typeReuse && b.m_type >= typeReuse) {
            if (a.isReuseId() && b.isReuseId() && a.m_type != b.m_type) return false;
            return a.m_function.memFunction == b.m_function.memFunction;
        }
        if (a.m_type != b.m_type) return false;
        if (a.m_type == typeMember) return a.m_function.memFunction == b.m_function.memFunction;
        if (a.m_type == typePointer) return a.m_function.ptrFunction == b.m_function.ptrFunction;
        return true;
    }

  private:
    struct MemFunction {
        uintptr_t code;  // the two words of any pointer to a member function
        uintptr_t adjustment;
        void* obj;

        bool operator==(const MemFunction& other) const {
            return obj == other.obj && code == other.code &&
                   (code == 0 || adjustment == other.adjustment);
        }
    };

    template <class C, class Proc, class O>
    void bind(Proc proc, O* object, uint32_t reuse) {
        static_assert(sizeof proc == 2 * sizeof(uintptr_t));
        C* target = object;
        m_function.memFunction.obj = const_cast<std::remove_const_t<C>*>(target);
        std::memcpy(&m_function.memFunction, &proc, sizeof proc);
        m_invoke = [](const MemFunction& bound, Args... args) -> R {
            Proc call;
            std::memcpy(&call, &bound, sizeof call);
            return (static_cast<C*>(bound.obj)->*call)(static_cast<Args&&>(args)...);
        };
        m_type = reuse;
        m_objectType = typeid(const O*).name();
    }

    bool isReuseId() const { return m_type >= typeReuse && m_type != typeAllReuse; }

    union {
        MemFunction memFunction;
        R (*ptrFunction)(Args...);
    } m_function{};
    R (*m_invoke)(const MemFunction&, Args...) = nullptr;
    uint32_t m_type = typeEmpty;
    const char* m_objectType = nullptr;
};

template <class R, class A1>
using TFunction1 = TFunction<R, A1>;
template <class R, class A1, class A2>
using TFunction2 = TFunction<R, A1, A2>;
template <class R, class A1, class A2, class A3>
using TFunction3 = TFunction<R, A1, A2, A3>;
template <class R, class A1, class A2, class A3, class A4, class A5>
using TFunction5 = TFunction<R, A1, A2, A3, A4, A5>;

}  // namespace Norvale::Infra
