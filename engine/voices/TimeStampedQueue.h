#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <utility>

namespace Zel::H3M {

// Events that wait for their sample. They leave in the order in which they came, whatever their time stamps.
// Audio thread.
class QueueInterface {
public:
    static constexpr int32_t never = 0x1000000;

    virtual ~QueueInterface() = default;

    virtual bool hasEvents() const = 0;
    virtual bool isFull() const = 0;
    virtual int32_t nextTime() const = 0;  // of the oldest event; `never` when there is none
    virtual void dispatchNext() = 0;       // only when it has events
    virtual void shiftTimes(int32_t frames) = 0;
    virtual void clear() = 0;
};

// A ring that holds up to size - 1 records and passes each to one handler.
template <class Record, int32_t size = 128>
class TimeStampedQueue final : public QueueInterface {
public:
    explicit TimeStampedQueue(std::function<void(const Record&)> handler) : handler(std::move(handler)) {}

    // A full or disabled queue drops the record.
    void push(int32_t timeStamp, const Record& record) {
        if (enabled && !isFull()) at(count++) = {timeStamp, record};
    }
    // Returns the number of records removed.
    template <class Predicate>
    int32_t removeIf(Predicate isUnwanted) {
        const int32_t before = std::exchange(count, 0);
        for (int32_t i = 0; i < before; ++i)
            if (!isUnwanted(at(i).record)) at(count++) = at(i);
        return before - count;
    }

    bool hasEvents() const override { return count > 0; }
    bool isFull() const override { return count == size - 1; }
    int32_t nextTime() const override { return count > 0 ? entries[head].timeStamp : never; }
    void dispatchNext() override {
        const Record record = entries[head].record;
        head = (head + 1) % size;
        --count;
        handler(record);
    }
    void shiftTimes(int32_t frames) override {
        for (int32_t i = 0; i < count; ++i) at(i).timeStamp -= frames;
    }
    void clear() override { head = count = 0; }

    bool enabled = true;

private:
    struct Entry {
        int32_t timeStamp = 0;  // samples from the next one to be rendered
        Record record;
    };

    Entry& at(int32_t place) { return entries[(head + place) % size]; }

    std::function<void(const Record&)> handler;
    std::array<Entry, size> entries;
    int32_t head = 0;
    int32_t count = 0;
};

}  // namespace Zel::H3M
