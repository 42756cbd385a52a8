import { useRef, useState } from 'react';
import { ConvoHub } from '../../../messaging/conversations/registry';
import { VessaDisplayNameOnlyPrivate } from '../../../messaging/profiles/profile_changes';
import { NetworkTime } from '../../../network/storage/network_time';
import { SimpleVessaInput } from '../../../ui/inputs/SimpleVessaInput';
import { toHex } from '../../../util/string';
import { ContactsWrapperActions } from '../../../webworker/wrappers/contacts';
import { useIsHere } from '../../common/hooks/use_is_here';
import { usePolling } from '../../common/hooks/use_polling';
import { DebugButton } from '../DebugButton';
import { DebugMenuSection } from '../DebugMenuSection';

const BATCH_SIZE = 10;

export function DataGenerationActions() {
  const [countToAdd, setCountToAdd] = useState(500);
  const { run, addedCount } = useRun(countToAdd);
  const { data: contactsCount } = usePolling(fetchContactsCountAndUpdate, 500, 'contacts count');
  const isRunning = addedCount !== null;
  const change = (text: string) => {
    if (Number.isFinite(Number(text))) setCountToAdd(Number(text));
  };
  return (
    <DebugMenuSection title="Data generation">
      <SimpleVessaInput
        ariaLabel="Number of contacts"
        value={String(countToAdd)}
        maxLength={10}
        disabled={isRunning}
        onValueChanged={change}
        onEnterPressed={run}
      />
      <DebugButton disabled={isRunning} onClick={run}>
        {isRunning
          ? `${addedCount}/${countToAdd}...`
          : `Add ${countToAdd} contacts (current: ${contactsCount ?? ''})`}
      </DebugButton>
    </DebugMenuSection>
  );
}

/** Returns the progress and `run`, which adds random contacts until the menu is closed or all are added. */
function useRun(countToAdd: number) {
  const [addedCount, setAddedCount] = useState<number | null>(null);
  const isRunning = useRef(false);
  const isHere = useIsHere();
  const run = async () => {
    if (isRunning.current) return;
    isRunning.current = true;
    try {
      for (let added = 0; added < Math.floor(countToAdd) && isHere(); added += BATCH_SIZE) {
        setAddedCount(added);
        const length = Math.min(BATCH_SIZE, Math.floor(countToAdd) - added);
        await Promise.all(Array.from({ length }, generateOneRandomContact));
      }
    } finally {
      isRunning.current = false;
      setAddedCount(null);
    }
  };
  return { run, addedCount };
}

async function generateOneRandomContact() {
  const id = `05${toHex(crypto.getRandomValues(new Uint8Array(32)))}`;
  const convo = await ConvoHub.use().getOrCreateAndWait(id, 'private');
  convo.setActiveAt(Date.now());
  await convo.setIsApproved(true, false);
  const displayName = id.slice(2, 8);
  const profileUpdatedAtSeconds = NetworkTime.nowSeconds();
  await new VessaDisplayNameOnlyPrivate({
    convo,
    displayName,
    profileUpdatedAtSeconds,
  }).applyChangesIfNeeded();
  await convo.commit();
  return convo;
}

const fetchContactsCountAndUpdate = async () => (await ContactsWrapperActions.getAll()).length;
