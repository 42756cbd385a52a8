import { useState } from 'react';
import { ZeltoIcon } from '../../../ui/icons/ZeltoIcon';
import { moveFocusWithArrows } from '../../../ui/keyboard/arrow_keys';
import { LargeTitle } from '../../../ui/kit/kit';
import { CallRow } from './CallRow';
import styles from './pane.module.css';
import { useCallLog } from './use_call_log';

const TABS = [
  { id: 'all', label: 'All' },
  { id: 'missed', label: 'Missed Calls' },
] as const;

type Tab = (typeof TABS)[number]['id'];

/** The list of recent calls. Its texts are English in every language, so it is always left to right. */
export function ZeltoCallsPane() {
  const [tab, setTab] = useState<Tab>('all');
  const calls = useCallLog()?.filter(({ type }) => tab === 'all' || type === 'missed-call');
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
      <div className={styles.list}>
        {calls?.map(entry => (
          <CallRow key={entry.id} entry={entry} />
        ))}
        {calls?.length === 0 && <NoCalls areMissed={tab === 'missed'} />}
      </div>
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
