// Is loaded into the application and its browser, and sets their clock ahead by the milliseconds in the file
// CLOCK_FILE.
#include <dlfcn.h>
#include <fcntl.h>
#include <stdint.h>
#include <stdlib.h>
#include <sys/mman.h>
#include <sys/syscall.h>
#include <sys/time.h>
#include <time.h>
#include <unistd.h>

static const int64_t on_time = 0;
static const volatile int64_t *ahead_ms = &on_time;
static int (*read_clock)(clockid_t, struct timespec *);

__attribute__((constructor)) static void open_clock() {
  read_clock = (int (*)(clockid_t, struct timespec *))dlsym(RTLD_NEXT, "clock_gettime");
  const char *path = getenv("CLOCK_FILE");
  int file = path ? open(path, O_RDONLY | O_CLOEXEC) : -1;
  if (file < 0) return;
  // Map the file into memory now, because a process can't open files once it is in a sandbox.
  void *content = mmap(nullptr, sizeof(int64_t), PROT_READ, MAP_SHARED, file, 0);
  close(file);
  if (content != MAP_FAILED) ahead_ms = (const volatile int64_t *)content;
}

extern "C" int clock_gettime(clockid_t id, struct timespec *time) noexcept {
  int result = read_clock ? read_clock(id, time) : syscall(SYS_clock_gettime, id, time);
  if (result == 0 && (id == CLOCK_REALTIME || id == CLOCK_REALTIME_COARSE)) {
    time->tv_sec += *ahead_ms / 1000;
  }
  return result;
}

extern "C" int gettimeofday(struct timeval *time, void *) noexcept {
  struct timespec now;
  if (clock_gettime(CLOCK_REALTIME, &now) != 0) return -1;
  time->tv_sec = now.tv_sec;
  time->tv_usec = now.tv_nsec / 1000;
  return 0;
}

extern "C" time_t time(time_t *result) noexcept {
  struct timespec now;
  clock_gettime(CLOCK_REALTIME, &now);
  if (result) *result = now.tv_sec;
  return now.tv_sec;
}
