#include <gtest/gtest.h>

#include <chrono>
#include <thread>
#include <vector>

#include "platform/infra/Mutex.h"
#include "platform/infra/ReadWriteMutex.h"
#include "platform/infra/Semaphore.h"
#include "tests/support/LogCapture.h"

namespace Norvale::Infra {
namespace {

// Runs `call` on a thread of its own and returns its result.
template <class Call>
auto onOtherThread(Call call) {
    decltype(call()) result{};
    std::thread([&] { result = call(); }).join();
    return result;
}

template <class Lock>
int countUnder(Lock& lock, bool (Lock::*enter)()) {
    int count = 0;
    std::vector<std::thread> threads;
    for (int i = 0; i < 4; i++)
        threads.emplace_back([&] {
            for (int j = 0; j < 1000; j++) {
                (lock.*enter)();
                count++;
                lock.leave();
            }
        });
    for (auto& thread : threads) thread.join();
    return count;
}

TEST(Locks, KeepOthersOut) {
    CMutex mutex;
    CRecursiveMutex recursive;
    CReadWriteMutex plain, writersFirst(CReadWriteMutex::priorityWriter);
    EXPECT_EQ(countUnder(mutex, &CMutex::enter), 4000);
    EXPECT_EQ(countUnder(recursive, &CRecursiveMutex::enter), 4000);
    EXPECT_EQ(countUnder(plain, &CReadWriteMutex::enterWriting), 4000);
    EXPECT_EQ(countUnder(writersFirst, &CReadWriteMutex::enterWriting), 4000);

    CGuard guard(mutex);
    EXPECT_FALSE(onOtherThread([&] { return mutex.tryEnter(); }));
}

TEST(Locks, ReadersShare) {
    CReadWriteMutex lock;
    ASSERT_TRUE(lock.enterReading());
    EXPECT_TRUE(onOtherThread([&] { return lock.enterReading() && lock.leave(); }));
    EXPECT_TRUE(lock.leave());
}

TEST(Locks, ReportAWrongPriorityAndAWriterThatEntersTwice) {
    LogCapture log;
    CReadWriteMutex lock(static_cast<CReadWriteMutex::RWPriority>(5));
    EXPECT_TRUE(log.has("Input rwpriority level error, priorityDefault used!\n"));
    ASSERT_TRUE(lock.enterWriting());
    EXPECT_FALSE(lock.enterWriting());
    EXPECT_TRUE(log.has("pthread_rwlock_wrlock called failed for :"));
    EXPECT_TRUE(lock.leave());
}

TEST(Semaphore, CountsAndTimesOut) {
    CSemaphore semaphore(2);
    EXPECT_EQ(semaphore.pend(), 1);
    EXPECT_EQ(semaphore.pend(), 0);
    EXPECT_EQ(semaphore.tryPend(), -1);
    EXPECT_EQ(semaphore.post(), 1);
    EXPECT_EQ(semaphore.tryPend(), 0);

    auto start = std::chrono::steady_clock::now();
    EXPECT_EQ(semaphore.pend(1050), -1);
    EXPECT_GE(std::chrono::steady_clock::now() - start, std::chrono::milliseconds(1050));
}

TEST(Semaphore, APostWakesAWaiter) {
    CSemaphore request(0), answer(0);
    std::thread server([&] {
        for (int i = 0; i < 1000; i++) {
            request.pend();
            answer.post();
        }
    });
    for (int i = 0; i < 1000; i++) {
        request.post();
        EXPECT_EQ(answer.pend(60000), 0);
    }
    server.join();
}

}  // namespace
}  // namespace Norvale::Infra
