/*
 * Shows the results of a search as a list box at the position stored in that search. It keeps no
 * state of its own: the caller decides which result is focused, and a click only reports the
 * result through `onSelect`. `Option` marks the focused entry and scrolls it into view.
 */
import { type ReactNode, useEffect, useRef } from 'react';
import { VessaPopoverContent } from '../../../../ui/popover/VessaPopoverContent';
import { Avatar } from '../../../common/avatar/Avatar';
import { AvatarSize } from '../../../common/avatar/avatar_size';
import { ContactName } from '../../../common/ContactName';
import { PREFIX, type SearchResult } from './search';
import styles from './text_area.module.css';
import type { OpenSearch } from './use_search';

const CARET_POPOVER_MARGIN_PX = 4;

/** The text field refers to the chosen suggestion by this id, so that screen readers read it. */
export const getOptionId = (resultId: string) => `suggestion-${resultId}`;

interface SearchPopoverProps {
  search: OpenSearch;
  results: SearchResult[];
  /**
   * Should be the id of one of `results`, otherwise no option is marked or scrolled to.
   */
  focusedId: string;
  onSelect: (result: SearchResult) => void;
}

/** The list of suggestions above the caret. The text field keeps the focus and handles the key presses. */
export function SearchPopover({ search, results, focusedId, onSelect }: SearchPopoverProps) {
  // The id of a result is used as the key, as part of the element's id and as content, so it must
  // be unique in the list. For emoji it is the character itself, as in `suggestion-😀`; for other
  // searches it is the public key from which the avatar and name are found.
  return (
    <VessaPopoverContent
      open
      triggerPosition={search.triggerPosition}
      className={`mention-container ${styles.popover}`}
      horizontalPosition="right"
      verticalPosition="top"
      contentMargin={CARET_POPOVER_MARGIN_PX}
    >
      <div role="listbox" aria-label={search.prefix + search.content} className={styles.list}>
        {results.map(result => (
          <Option
            key={result.id}
            id={getOptionId(result.id)}
            isFocused={result.id === focusedId}
            onSelect={() => onSelect(result)}
          >
            {search.prefix === PREFIX.EMOJI ? (
              <>
                <span className={styles.emoji}>{result.id}</span>
                {result.display}
              </>
            ) : (
              <>
                <Avatar pubkey={result.id} size={AvatarSize.XS} />
                <ContactName pubkey={result.id} contactNameContext="member-list-item-mention-row" />
              </>
            )}
          </Option>
        ))}
      </div>
    </VessaPopoverContent>
  );
}

interface OptionProps {
  id: string;
  isFocused: boolean;
  onSelect: () => void;
  children: ReactNode;
}

function Option({ id, isFocused, onSelect, children }: OptionProps) {
  const element = useRef<HTMLDivElement>(null);
  // Also runs when the option is mounted already focused. With `nearest`, the list doesn't move if
  // the option is fully visible, and otherwise scrolls just far enough.
  useEffect(() => {
    if (isFocused) element.current?.scrollIntoView({ block: 'nearest' });
  }, [isFocused]);
  // Preventing the default of `mousedown` stops the focus from moving, but the `click` still
  // follows and selects the result. The `tabIndex` of -1 keeps the options out of the Tab order.
  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: the text field handles the keys
    <div
      ref={element}
      id={id}
      role="option"
      tabIndex={-1}
      aria-selected={isFocused}
      className={`${styles.option} ${isFocused ? 'selected-option' : ''}`}
      // The text field keeps the focus.
      onMouseDown={event => event.preventDefault()}
      onClick={onSelect}
    >
      {children}
    </div>
  );
}
