/*
 * Replaces the network by two answers in turn and checks what the cache holds after each.
 */
import { expect, test } from 'vitest';
import { type HttpAnswer, openHttp } from '../../../../network/page_http';
import { fetchPreview, getKnownPreview } from './fetch_preview';

test('fetchPreview caches the result for a page without a preview, but caches nothing after a network error', async () => {
  const link = 'https://zelto.test/garden';
  const fetch = async () => {
    await fetchPreview(link, new AbortController().signal);
    return getKnownPreview(link);
  };
  // The network error must come first: once null is cached, `fetchPreview` returns early for this
  // link without a request.
  openHttp(() => Promise.reject(new Error('ENETUNREACH')));
  expect(await fetch()).toBeUndefined();
  const notFound = { ok: false, status: 404, headers: new Headers(), body: new Blob().stream() };
  openHttp(async () => notFound as HttpAnswer);
  expect(await fetch()).toBeNull();
});
