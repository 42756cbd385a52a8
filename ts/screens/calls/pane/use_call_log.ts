/*
 * Loads up to 300 call log entries and reads them again whenever a changed message belongs to a
 * call, or messages or conversations are removed.
 */
import { useEffect, useState } from 'react';
import { Data } from '../../../data/data';
import { type EventName, listen } from '../../../shared/events';
import type { CallLogEntry } from '../../../shared/sql_operations';
import { log } from '../../../util/logger';

const LIMIT = 300;
const REMOVALS: EventName[] = ['messagesGone', 'conversationsRemoved'];

/** Returns the past calls, the newest first. Returns undefined until they are loaded. */
export function useCallLog(): CallLogEntry[] | undefined {
  const [entries, setEntries] = useState<CallLogEntry[]>();
  useEffect(() => {
    let newest = 0;
    const read = async () => {
      // Reads can overlap and finish out of order. If read 1 ends after read 2 has started, its
      // result is dropped.
      const turn = ++newest;
      const found = await Data.getCallLogEntries(LIMIT).catch(error => {
        log.warn('could not load the list of calls:', error);
        return [];
      });
      if (turn === newest) setEntries(found);
    };
    void read();
    const ends = [
      listen('messagesChanged', changed => {
        if (changed.some(({ propsForCallNotification: call }) => call)) void read();
      }),
      ...REMOVALS.map(name => listen(name, () => void read())),
    ];
    return () => {
      // No turn equals -1, so a read still running at unmount sets nothing.
      newest = -1;
      for (const end of ends) end();
    };
  }, []);
  return entries;
}
