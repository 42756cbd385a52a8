import { useEffect, useMemo, useState } from 'react';
import { LinkPreviews } from '../../../../messaging/link_previews/link_previews';
import { useHasLinkPreviewEnabled } from '../../../../store/settings/selectors';
import { DURATION } from '../../../../util/constants';
import { fetchPreview, getKnownPreview } from './fetch_preview';

const LINK_PREVIEW_TIMEOUT = 20 * DURATION.SECONDS;
/** What comes sooner needs no spinner. */
const SPINNER_DELAY = DURATION.SECONDS;

/** Of the first link in a text, unless its box was closed. */
export function useLinkPreview(text: string, isWanted: boolean) {
  const isEnabled = useHasLinkPreviewEnabled() && isWanted;
  const link = useMemo(
    () => (isEnabled ? LinkPreviews.findLinks(text).at(0) : undefined),
    [isEnabled, text],
  );
  const [hiddenLink, hideLink] = useState<string>();
  const [slowLink, setSlowLink] = useState<string>();
  const [, setFetchedLink] = useState<string>();

  useEffect(() => {
    if (!link || getKnownPreview(link) !== undefined) return undefined;
    const closing = new AbortController();
    const signal = AbortSignal.any([closing.signal, AbortSignal.timeout(LINK_PREVIEW_TIMEOUT)]);
    const timer = setTimeout(() => setSlowLink(link), SPINNER_DELAY);
    void fetchPreview(link, signal).then(() => {
      clearTimeout(timer);
      if (closing.signal.aborted) return;
      setSlowLink(undefined);
      setFetchedLink(link);
    });
    return () => {
      clearTimeout(timer);
      closing.abort();
    };
  }, [link]);

  const isHidden = !link || link === hiddenLink;
  return {
    preview: (!isHidden && getKnownPreview(link)) || undefined,
    isLoading: !isHidden && link === slowLink,
    close: () => hideLink(link),
  };
}
