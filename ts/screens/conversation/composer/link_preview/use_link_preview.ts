import { useEffect, useMemo, useReducer, useRef, useState } from 'react';
import { SettingsKey } from '../../../../data/settings_key';
import { LinkPreviews } from '../../../../messaging/link_previews/link_previews';
import { useAppSelector } from '../../../../store/hooks';
import { getIsOnline } from '../../../../store/network/onion_paths';
import { DURATION } from '../../../../util/constants';
import { useSetting } from '../../../common/hooks/use_setting';
import { fetchPreview, getKnownPreview } from './fetch_preview';

const LINK_PREVIEW_TIMEOUT = 20 * DURATION.SECONDS;
/** A spinner is only shown if fetching takes longer than this. */
const SPINNER_DELAY = DURATION.SECONDS;

/**
 * How long the user must have stopped typing before the preview is fetched. Otherwise, typing "bank.com.ng"
 * would also fetch previews from "bank.co" and "bank.com", which are other sites.
 */
const TYPING_PAUSE = DURATION.SECONDS;
/** The pauses before further attempts if there was no connection. */
const RETRY_PAUSES = [3, 10, 30].map(seconds => seconds * DURATION.SECONDS);

/**
 * Returns the preview of the first link in a text. Returns none if the user has closed the preview of this
 * link.
 */
export function useLinkPreview(text: string, isWanted: boolean) {
  const isEnabled = useSetting(SettingsKey.settingsLinkPreview) && isWanted;
  const link = useMemo(
    () => (isEnabled ? LinkPreviews.findLinks(text).at(0) : undefined),
    [isEnabled, text],
  );
  const [hiddenLink, hideLink] = useState<string>();
  const [slowLink, setSlowLink] = useState<string>();
  // Draws the composer again after each attempt to fetch a preview, because the cache of previews has no
  // change events.
  const [, showOutcome] = useReducer((count: number) => count + 1, 0);

  const isFinished = link !== undefined && /^\s/.test(text.slice(text.indexOf(link) + link.length));
  const textBefore = useRef(text);
  // When the connection is back, previews are fetched that could not be fetched while offline.
  const isOnline = useAppSelector(getIsOnline);

  // biome-ignore lint/correctness/useExhaustiveDependencies: being online again starts a new attempt
  useEffect(() => {
    if (!link || getKnownPreview(link) !== undefined) return undefined;
    const closing = new AbortController();
    const pauses = [...RETRY_PAUSES];
    let spinnerTimer: ReturnType<typeof setTimeout>;
    const fetch = async () => {
      spinnerTimer = setTimeout(() => setSlowLink(link), SPINNER_DELAY);
      const timeout = AbortSignal.timeout(LINK_PREVIEW_TIMEOUT);
      await fetchPreview(link, AbortSignal.any([closing.signal, timeout]));
      clearTimeout(spinnerTimer);
      if (closing.signal.aborted) return;
      setSlowLink(undefined);
      showOutcome();
      const pause = getKnownPreview(link) === undefined && pauses.shift();
      if (pause) startTimer = setTimeout(fetch, pause);
    };
    const isBeingTyped = !isFinished && textBefore.current.includes(link.slice(0, -1));
    let startTimer = setTimeout(fetch, isBeingTyped ? TYPING_PAUSE : 0);
    return () => {
      clearTimeout(startTimer);
      clearTimeout(spinnerTimer);
      closing.abort();
    };
  }, [link, isFinished, isOnline]);
  useEffect(() => {
    textBefore.current = text;
  }, [text]);

  const isHidden = !link || link === hiddenLink;
  return {
    preview: (!isHidden && getKnownPreview(link)) || undefined,
    isLoading: !isHidden && link === slowLink,
    close: () => hideLink(link),
  };
}
