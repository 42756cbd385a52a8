import type { FetchOptions } from '../../network/insecure_node_fetch';
import type { HttpAnswer } from '../../network/page_http';

/** Sends one request. Resolves for every status code. */
export type FetchFn = (url: string, options: FetchOptions) => Promise<HttpAnswer>;

const MAX_REQUEST_COUNT_WITH_REDIRECTS = 20;
const REDIRECT_STATUSES = [301, 302, 303, 307, 308];

/** Follows redirects, but only to HTTPS addresses. */
export async function fetchWithRedirects(
  fetchFn: FetchFn,
  href: string,
  options: FetchOptions,
): Promise<HttpAnswer> {
  const requested = new Set<string>();
  let next = href;
  while (requested.size < MAX_REQUEST_COUNT_WITH_REDIRECTS) {
    if (requested.has(next)) throw new Error('redirect loop');
    requested.add(next);
    const answer = await fetchFn(next, { ...options, redirect: 'manual' });
    if (!REDIRECT_STATUSES.includes(answer.status)) return answer;
    await answer.body.cancel();
    next = readLocation(answer, next);
  }
  throw new Error('too many redirects');
}

function readLocation({ headers }: HttpAnswer, base: string): string {
  const location = headers.get('location');
  if (!location) throw new Error('no location with redirect');
  const url = URL.canParse(location, base) ? new URL(location, base) : null;
  if (url?.protocol !== 'https:') throw new Error('invalid location');
  url.hash = '';
  return url.href;
}
