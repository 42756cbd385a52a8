const HOSTS = ['localhost', '127.0.0.1', '[::1]'];

/** Whether an address leads to this machine, whatever other names that has. */
export function isLoopback(url: string): boolean {
  return HOSTS.includes(new URL(url).hostname);
}
