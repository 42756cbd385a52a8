const HOSTS = ['localhost', '127.0.0.1', '[::1]'];

/** Returns true for addresses of this machine. */
export function isLoopback(url: string): boolean {
  return HOSTS.includes(new URL(url).hostname);
}
