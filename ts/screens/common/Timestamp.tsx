import { useEffect, useReducer } from 'react';
import { getConversationItemString } from '../../localization/formats/conversation_item_timestamp';
import { formatFullDate } from '../../localization/formats/generics';
import { CONVERSATION, DURATION } from '../../util/constants';
import styles from './times.module.css';

interface TimestampProps {
  /** in milliseconds */
  timestamp?: number;
  isConversationSearchResult?: boolean;
}

/** When something has happened, as a list tells it. Stays right while the list stays open. */
export function Timestamp({ timestamp, isConversationSearchResult }: TimestampProps) {
  const [, drawAgain] = useReducer(count => count + 1, 0);
  useEffect(() => {
    const timer = setInterval(drawAgain, DURATION.MINUTES);
    return () => clearInterval(timer);
  }, []);
  if (!timestamp) return null;
  const isKnown = timestamp !== CONVERSATION.LAST_JOINED_FALLBACK_TIMESTAMP;
  const date = new Date(timestamp);
  return (
    <time
      className={isConversationSearchResult ? styles.searchResultTime : styles.time}
      title={isKnown ? formatFullDate(date) : undefined}
    >
      {isKnown && getConversationItemString(date)}
    </time>
  );
}
