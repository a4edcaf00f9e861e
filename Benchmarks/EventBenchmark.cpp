// Every popped Plimb sends an event: dispatch to one observer should stay under 100 ns.

#include "Framework/Events/EventManager.h"
#include "Framework/Events/Observer.h"

#include <benchmark/benchmark.h>

namespace
{

struct CBenchmarkPopEvent : IEvent
{
    int layers = 1;
};

struct CPopCounter : CObserver<CBenchmarkPopEvent>
{
    // The sum is kept in the counter and read after the loop, which gives the dispatch a visible
    // result.
    void HandleEvent(const CBenchmarkPopEvent& event) override { layers += event.layers; }
    int64_t layers = 0;
};

void SendToOneObserver(benchmark::State& state)
{
    CEventManager manager;
    CPopCounter counter;
    counter.Subscribe(&manager);
    // Each event is allocated inside the loop, so the measured time includes making it as well as
    // sending it.
    for (auto _ : state)
        manager.SendEvent(std::make_unique<CBenchmarkPopEvent>());
    benchmark::DoNotOptimize(counter.layers);
}
BENCHMARK(SendToOneObserver);

void QueueToOneObserver(benchmark::State& state)
{
    CEventManager manager;
    CPopCounter counter;
    counter.Subscribe(&manager);
    // One pass queues a hundred events and then delivers them with a single ProcessQueue, so the
    // fixed cost of emptying the queue is shared among them.
    for (auto _ : state)
    {
        for (int i = 0; i < 100; ++i)
            manager.QueueEvent(std::make_unique<CBenchmarkPopEvent>());
        manager.ProcessQueue();
    }
    // The time of a pass is that of 100 events; the item count adds a rate for single events.
    state.SetItemsProcessed(state.iterations() * 100);
    benchmark::DoNotOptimize(counter.layers);
}
BENCHMARK(QueueToOneObserver);

} // namespace

BENCHMARK_MAIN();
