#pragma once

#include <atomic>
#include <memory>
#include <mutex>
#include <optional>
#include <type_traits>

namespace Zel {

// A value that is produced once, by whichever thread asks first; the others wait for it.
template <class T>
class FutureObject {
public:
    virtual ~FutureObject() = default;

    // Any thread that may wait. What the loader throws passes through, and the next call tries again.
    const T& get() {
        if (!isReady.load(std::memory_order_acquire)) {  // acquire: pairs with the release below
            const std::lock_guard lock(producing);
            if (!result) result = produce();
            isReady.store(true, std::memory_order_release);
        }
        return *result;
    }

private:
    virtual T produce() = 0;

    std::mutex producing;
    std::atomic<bool> isReady = false;
    std::optional<T> result;
};

// The future holds its loader in the same allocation, and drops it after its run.
template <class Loader, class T = std::invoke_result_t<Loader>>
std::shared_ptr<FutureObject<T>> makeFuture(Loader loader) {
    class Future final : public FutureObject<T> {
    public:
        explicit Future(Loader&& function) : loader(std::move(function)) {}

    private:
        T produce() override {
            T value = (*loader)();
            loader.reset();
            return value;
        }

        std::optional<Loader> loader;
    };
    return std::make_shared<Future>(std::move(loader));
}

}  // namespace Zel
