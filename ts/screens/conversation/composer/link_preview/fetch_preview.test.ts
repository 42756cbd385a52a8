import { expect, test } from 'vitest';
import { type HttpAnswer, openHttp } from '../../../../network/page_http';
import { fetchPreview, getKnownPreview } from './fetch_preview';

test('fetchPreview caches that a page has no preview, but not that the network has failed', async () => {
  const link = 'https://zelto.test/garden';
  const fetch = async () => {
    await fetchPreview(link, new AbortController().signal);
    return getKnownPreview(link);
  };
  openHttp(() => Promise.reject(new Error('ENETUNREACH')));
  expect(await fetch()).toBeUndefined();
  const notFound = { ok: false, status: 404, headers: new Headers(), body: new Blob().stream() };
  openHttp(async () => notFound as HttpAnswer);
  expect(await fetch()).toBeNull();
});
