/*
 * Lets the user search for GIFs in a popover and passes the chosen one on as a `File`. The search
 * hook loads results for an empty term on mount, and then for what is typed, after a pause. The
 * results go to the grid, whose choice comes back to the panel, which downloads the full file,
 * hands it over and closes itself.
 */
import debounce from 'lodash/debounce.js';
import { type RefObject, useEffect, useEffectEvent, useMemo, useRef, useState } from 'react';
import { SettingsKey } from '../../../../data/settings_key';
import { tr } from '../../../../localization/locale_tools';
import { ToastUtils } from '../../../../shared/notices';
import { focusVisibleDisabled } from '../../../../ui/buttons/focus_visible';
import { VessaButton } from '../../../../ui/buttons/VessaButton';
import { LUCIDE_ICONS_UNICODE } from '../../../../ui/icons/font_icons';
import { LucideIcon } from '../../../../ui/icons/LucideIcon';
import { getTriggerPosition } from '../../../../ui/popover/trigger_position';
import { VessaPopoverContent } from '../../../../ui/popover/VessaPopoverContent';
import { VessaFocusTrap } from '../../../../ui/VessaFocusTrap';
import { log } from '../../../../util/logger';
import { useIsHere } from '../../../common/hooks/use_is_here';
import { useSetting } from '../../../common/hooks/use_setting';
import { fetchGifBuffer, fetchGifs, type Gif } from './fetch_gifs';
import { GifGrid } from './GifGrid';
import styles from './gifs.module.css';

const GIF_PANEL_WIDTH_PX = 600;
const GIF_PANEL_HEIGHT_PX = 500;
const SEARCH_DELAY_MS = 500;

interface VessaGifPanelProps {
  /** The button that opens and closes the panel, which is shown above it. */
  button: RefObject<HTMLElement | null>;
  onChosen: (gif: File) => void;
  closeGifPicker: () => void;
}

/** Searches for GIFs and downloads the chosen one. */
export function VessaGifPanel({ button, onChosen, closeGifPicker }: VessaGifPanelProps) {
  const isEnabled = useSetting(SettingsKey.hasGiphyIntegrationEnabled);
  const [triggerPosition] = useState(() => getTriggerPosition(button));
  const { gifs, isSearching, search, retry } = useGifSearch();
  const [isDownloading, setIsDownloading] = useState(false);
  const isHere = useIsHere();
  if (!isEnabled) return null;

  const choose = async ({ id, url }: Gif) => {
    // Makes the grid show its spinner, which unmounts the items, so no second GIF can be chosen
    // during the download. After a failure the items mount again and fetch their previews anew.
    setIsDownloading(true);
    const bytes = await fetchGifBuffer(url, 'image/gif');
    if (!isHere()) return;
    setIsDownloading(false);
    if (!bytes) {
      ToastUtils.pushLoadAttachmentFailure();
      return;
    }
    onChosen(new File([bytes as Uint8Array<ArrayBuffer>], `gif-${id}.gif`, { type: 'image/gif' }));
    closeGifPicker();
  };
  // Clicks on the button do not count as outside the trap; otherwise the trap would close the
  // panel and the button's own click could open it again.
  return (
    <VessaPopoverContent
      open
      isTooltip
      triggerPosition={triggerPosition}
      verticalPosition="top"
      fallbackContentWidth={GIF_PANEL_WIDTH_PX}
      fallbackContentHeight={GIF_PANEL_HEIGHT_PX}
    >
      <VessaFocusTrap
        focusTrapId="gif-search"
        escapeDeactivates
        clickOutsideDeactivates={({ target }) => !button.current?.contains(target as Node)}
        onDeactivate={closeGifPicker}
      >
        <div className={styles.panel}>
          <div className={styles.search}>
            <LucideIcon unicode={LUCIDE_ICONS_UNICODE.SEARCH} iconSize="medium" />
            <input
              className={focusVisibleDisabled}
              placeholder={tr('searchForGifs')}
              onChange={event => search(event.target.value)}
            />
          </div>
          {gifs.length > 0 || isSearching ? (
            <GifGrid gifs={gifs} isBusy={isSearching || isDownloading} onChoose={choose} />
          ) : (
            <div className={styles.nothing} role="status">
              {tr(retry ? 'errorConnection' : 'searchMatchesNone')}
              {retry && <VessaButton text={tr('retry')} onClick={retry} />}
            </div>
          )}
          <div className={styles.attribution}>Powered by GIPHY</div>
        </div>
      </VessaFocusTrap>
    </VessaPopoverContent>
  );
}

/** Returns the GIFs of the latest search. `retry` is defined if that search has failed. */
function useGifSearch() {
  const [gifs, setGifs] = useState<Gif[]>([]);
  // Starts as true so that the first render shows the spinner and not the message for no matches.
  const [isSearching, setIsSearching] = useState(true);
  // The empty string is a real term, that of the first search, so test this against `undefined`
  // and not for truthiness.
  const [failedTerm, setFailedTerm] = useState<string>();
  const newest = useRef(0);
  const run = useEffectEvent(async (term: string) => {
    // Answers can arrive out of order. If "cat" is search 2 and "cats" is search 3, a late answer
    // to 2 fails the check after the await and is dropped, which leaves the spinner to the newer
    // search.
    newest.current += 1;
    const search = newest.current;
    setIsSearching(true);
    const found = await fetchGifs(term).catch(error =>
      log.error('searching for GIFs failed:', error),
    );
    if (search !== newest.current) return;
    setGifs(found ?? []);
    // An empty array is truthy, so a search without matches does not count as failed.
    setFailedTerm(found ? undefined : term);
    setIsSearching(false);
  });
  // Memoised so that all renders share one timer; a new debounced function per render would let
  // earlier keystrokes search too. Until the pause is over, the previous results stay visible.
  const search = useMemo(() => debounce((term: string) => run(term), SEARCH_DELAY_MS), []);
  useEffect(() => {
    void run('');
    return () => search.cancel();
  }, [search]);
  const retry = failedTerm === undefined ? undefined : () => void run(failedTerm);
  return { gifs, isSearching, search, retry };
}
