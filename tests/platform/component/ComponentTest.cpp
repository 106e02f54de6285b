#include <gtest/gtest.h>

#include <thread>
#include <vector>

#include "platform/component/Buffer.h"
#include "platform/component/ComponentHelper.h"
#include "platform/component/Packet.h"
#include "platform/component/Unimplemented.h"

namespace {

using namespace Norvale;
using namespace Norvale::Component;

// A component interface as the media libraries declare theirs.
class ICounter : public IUnknown {
  public:
    class IFactory : public IFactoryUnknown {
      public:
        virtual ICounter* create(const Infra::CString& type) = 0;
    };
    virtual bool count(int&) { return unimplemented(); }
    virtual bool clear() { return unimplemented(); }
    COMPONENT_RESERVED_3
};

class CCounter : public ICounter {
  public:
    static inline std::atomic<int> s_alive{0};
    CCounter() { ++s_alive; }
    ~CCounter() override { --s_alive; }
    Infra::CVersion getVersion() override { throw std::logic_error("not used"); }
    bool count(int& value) override { return ++value, true; }

    class CFactory : public IFactory {
      public:
        explicit CFactory(const char* name) : m_name(name), m_registered(registerFactory(name)) {}
        ~CFactory() override { unregisterFactory(m_name); }
        const char* clsid() override { return "Local"; }
        ICounter* create(const Infra::CString&) override { return new CCounter; }
        bool registered() const { return m_registered; }

      private:
        Infra::CString m_name;
        bool m_registered;
    };
};

TComPtr<ICounter> make(const char* name) {
    Memory::TSharedPtr<CClient> client;
    IFactoryUnknown* factory =
        CComponentHelper::getComponentFactory(name, ClassID::local, ServerInfo::none, client);
    if (!factory) return {};
    return CComponentHelper::makeComponentObject(
        static_cast<ICounter::IFactory*>(factory)->create("any"), client);
}

TEST(Component, IsMadeByTheFactoryOfItsName) {
    EXPECT_FALSE(make("Counter"));
    {
        CCounter::CFactory factory("Counter"), second("Counter");
        EXPECT_TRUE(factory.registered());
        EXPECT_FALSE(second.registered());
        TComPtr<ICounter> counter = make("Counter");
        ASSERT_TRUE(counter);
        EXPECT_FALSE(make("counter"));
        int value = 4;
        EXPECT_TRUE(counter->count(value));
        EXPECT_EQ(value, 5);
        EXPECT_NE(counter->currentUser(), nullptr);
    }
    EXPECT_FALSE(make("Counter"));
}

TEST(Component, LivesAsLongAsItsReferences) {
    CCounter::CFactory factory("Counter");
    {
        TComPtr<ICounter> first = make("Counter"), second = first, other = make("Counter");
        EXPECT_EQ(CCounter::s_alive, 2);
        first = other;
        EXPECT_EQ(CCounter::s_alive, 2);
        second = std::move(other);
        EXPECT_EQ(CCounter::s_alive, 1);
    }
    EXPECT_EQ(CCounter::s_alive, 0);
    factory.create("any")->destroy();
    EXPECT_EQ(CCounter::s_alive, 0);
}

TEST(Component, AnswersForOperationsItDoesNotHave) {
    CCounter counter;
    Infra::setLastError(0);
    EXPECT_FALSE(counter.clear());
    EXPECT_EQ(Infra::getLastError(), 0x10030010);
    Infra::setLastError(0);
    EXPECT_FALSE(counter.rev_func3() || counter.rev_func1());
    EXPECT_EQ(Infra::getLastError(), 0x10030010);
}

TEST(Component, IsFoundWhileOthersRegister) {
    CCounter::CFactory factory("Counter");
    TComPtr<ICounter> shared = make("Counter");
    std::vector<std::thread> threads;
    for (int i = 0; i < 4; ++i)
        threads.emplace_back([&shared, i] {
            for (int round = 0; round < 200; ++round) {
                std::string name = "Counter" + std::to_string(i);
                CCounter::CFactory own(name.c_str());
                EXPECT_TRUE(make("Counter"));
                EXPECT_TRUE(make(name.c_str()));
                TComPtr<ICounter> copy = shared;
            }
        });
    for (std::thread& thread : threads) thread.join();
    shared = {};
    EXPECT_EQ(CCounter::s_alive, 0);
}

TEST(Packet, KeepsItsCapacity) {
    Memory::CPacket packet(100), none;
    EXPECT_TRUE(packet.valid());
    packet.resize(0);
    EXPECT_TRUE(packet.valid());
    packet.resize(101);
    EXPECT_EQ(packet.size(), 100u);
    EXPECT_EQ(packet.capacity(), 100u);
    none.resize(1);
    EXPECT_FALSE(none.valid());
    EXPECT_EQ(none.size(), 0u);
}

TEST(Buffer, CollectsBytes) {
    Memory::CBuffer buffer;
    EXPECT_TRUE(buffer.putBuffer("abc", 3) && buffer.putBuffer("de", 2));
    EXPECT_EQ(std::string(buffer.getBuffer(), buffer.getBuffer() + buffer.size()), "abcde");
    EXPECT_TRUE(buffer.resize(2));
    EXPECT_EQ(buffer.size(), 2u);
    buffer.reset();
    EXPECT_EQ(buffer.size(), 0u);
}

TEST(SharedPtr, RefusesWhatItHolds) {
    Memory::TSharedPtr<int> shared(new int(1)), copy = shared;
    copy.reset(new int(2));
    EXPECT_EQ(*shared + *copy, 3);
    EXPECT_DEATH(shared.reset(shared.get()), "p != ");
}

}  // namespace
