/*
 * Formats a time relative to a clock, whose hook supplies the current time to the formatter.
 */
import { formatFullDate, getConversationItemString } from '../../localization/formats/generics';
import { CONVERSATION } from '../../util/constants';
import { useClock } from './hooks/use_clock';
import styles from './times.module.css';

interface TimestampProps {
  /** In milliseconds. */
  timestamp?: number;
  isConversationSearchResult?: boolean;
}

/** The time of an entry in a list, such as "Yesterday". Updated as time passes. */
export function Timestamp({ timestamp, isConversationSearchResult }: TimestampProps) {
  // The 0 only stands in until the check below, which must come after the hook because hooks can't
  // follow an early return.
  const date = new Date(timestamp ?? 0);
  const text = useClock(now => getConversationItemString(date, new Date(now)));
  if (!timestamp) return null;
  // The fallback time leaves an empty element without a tooltip.
  const isKnown = timestamp !== CONVERSATION.LAST_JOINED_FALLBACK_TIMESTAMP;
  return (
    <time
      className={isConversationSearchResult ? styles.searchResultTime : styles.time}
      title={isKnown ? formatFullDate(date) : undefined}
    >
      {isKnown && text}
    </time>
  );
}
