#include "compare.h"
#include "files/channel/partner_process.h"
#include "files/io.h"
#include "files/spawn.h"

#include <cstdlib>
#include <sched.h>
#include <sys/wait.h>
#include <unistd.h>

// 100,000 packets of the size of a help request, each of which comes back before the next one leaves.
namespace partner_channel {

constexpr int count = 100'000, size = 32;

// This program is its own partner: started as one, it sends packets back and gets no further.
bool serve_as_partner() {
    kov_process *parent;
    if (kov_process_init(&parent) != kov_process_ok) return false;
    char packet[size];
    int length;
    while (kov_process_get(parent, packet, size, 1, &length) == kov_process_ok)
        kov_process_put(parent, packet, length, nullptr);
    _exit(0);
}
[[maybe_unused]] const bool is_partner = serve_as_partner();

// Keeps this process and the partners that it starts on one processor: else the times tell where the scheduler put
// them.
class one_processor {
public:
    one_processor() {
        sched_getaffinity(0, sizeof usual, &usual);
        cpu_set_t here;
        CPU_ZERO(&here);
        CPU_SET(sched_getcpu(), &here);
        sched_setaffinity(0, sizeof here, &here);
    }
    ~one_processor() { sched_setaffinity(0, sizeof usual, &usual); }

private:
    cpu_set_t usual;
};

void over_channel(benchmark::State &state) {
    const one_processor together;
    const char *const program = "/proc/self/exe";
    kov_process *partner;
    kov_process_spawn(&partner, 1, &program);
    char packet[size] = "!app!menu@pick!menu@pick!";
    for (auto _ : state)
        for (int i = 0; i < count; i++) {
            kov_process_put(partner, packet, size, nullptr);
            kov_process_get(partner, packet, size, 1, nullptr);
        }
    kov_process_free(partner);
}

void over_bare_pipes(benchmark::State &state) {
    const one_processor together;
    int there[2], back[2];
    if (!open_pipe(there) || !open_pipe(back)) std::abort();
    const pid_t partner = spawn([&] {
        close(there[1]);
        char packet[size];
        while (read(there[0], packet, size) == size)
            if (write(back[1], packet, size) != size) return 1;
        return 0;
    });
    char packet[size] = "!app!menu@pick!menu@pick!";
    for (auto _ : state)
        for (int i = 0; i < count; i++)
            if (write(there[1], packet, size) != size || read(back[0], packet, size) != size) std::abort();
    for (const int end : {there[0], there[1], back[0], back[1]})
        close(end);
    waitpid(partner, nullptr, 0);
}

const int comparison =
    compare("100,000 packets to a partner and back", over_channel, "bare pipes", over_bare_pipes, 1.3);

} // namespace partner_channel
