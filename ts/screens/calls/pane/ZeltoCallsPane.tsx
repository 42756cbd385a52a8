/*
 * Shows the call log as a virtual list with a tab for all calls and one for missed calls.
 * `useCallLog` supplies the entries, the chosen tab filters them on each render, and `CallRow`
 * draws each visible one. Switching tabs loads nothing.
 */
import { useState } from 'react';
import { ZeltoIcon } from '../../../ui/icons/ZeltoIcon';
import { moveFocusWithArrows } from '../../../ui/keyboard/arrow_keys';
import { LargeTitle } from '../../../ui/kit/kit';
import { VirtualRows } from '../../../ui/layout/VirtualRows';
import { CallRow } from './CallRow';
import styles from './pane.module.css';
import { useCallLog } from './use_call_log';

/**
 * `VirtualRows` gets this one height for every row, so a change to the layout of `CallRow` has to
 * keep to it.
 */
const ROW_HEIGHT = 60;
/** Somebody whose call was declined may click again without moving the pointer. */
const STILL_AFTER_CALL_MS = 60_000;

const TABS = [
  { id: 'all', label: 'All' },
  { id: 'missed', label: 'Missed Calls' },
] as const;

type Tab = (typeof TABS)[number]['id'];

/** The list of recent calls. Its texts are English in every language, so it is always left to right. */
export function ZeltoCallsPane() {
  const [tab, setTab] = useState<Tab>('all');
  const calls = useCallLog();
  // While the log is loading, `calls` is undefined and this is an empty array. The `foot`
  // therefore tests `calls` too, or "No calls yet" would appear before the answer is known. Keys
  // and row indexes must both come from this filtered array: with 5 calls of which 2 are missed,
  // the second tab has indexes 0 and 1.
  const shown = calls?.filter(({ type }) => tab === 'all' || type === 'missed-call') ?? [];
  return (
    <section className={styles.pane} dir="ltr">
      <LargeTitle>Recents</LargeTitle>
      <div role="tablist" className={styles.tabs} onKeyDown={moveFocusWithArrows}>
        {TABS.map(({ id, label }) => (
          <button
            key={id}
            type="button"
            role="tab"
            aria-selected={id === tab}
            onClick={() => setTab(id)}
          >
            {label}
          </button>
        ))}
      </div>
      <VirtualRows
        className={styles.list}
        keys={shown.map(({ id }) => id)}
        rowHeight={ROW_HEIGHT}
        stillAfterClickMs={STILL_AFTER_CALL_MS}
        foot={calls && shown.length === 0 && <NoCalls areMissed={tab === 'missed'} />}
      >
        {(index, place) => (
          <div style={place}>
            <CallRow entry={shown[index]} />
          </div>
        )}
      </VirtualRows>
    </section>
  );
}

function NoCalls({ areMissed }: { areMissed: boolean }) {
  return (
    <div className={styles.empty}>
      <ZeltoIcon icon={areMissed ? 'callMissed' : 'call'} size={40} />
      <h2>{areMissed ? 'No missed calls' : 'No calls yet'}</h2>
      {!areMissed && <p>Voice and video calls you make or receive show up here.</p>}
    </div>
  );
}
