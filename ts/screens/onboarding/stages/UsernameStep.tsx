/*
 * Lets the user choose a username and shows whether it is free. Typed text is cleaned and sent to
 * the parent, and comes back as `username`, which starts a new check in `useAvailability`. The
 * hook returns the note and the busy state for drawing, and reports the result to the parent
 * through `onAvailable`.
 */
import { useEffect, useState } from 'react';
import { OFFLINE } from '../../../network/account_service/requests';
import { type ClaimedLine, usernameAvailable } from '../../../network/account_service/sign_up';
import { Field, Group } from '../kit/fields';
import { Header } from '../kit/frame';
import { Icon } from '../kit/Icon';
import { ErrorText, Footnote, Spinner } from '../kit/texts';

const SHORTEST = 3;
const LONGEST = 20;
const PAUSE_MS = 350;
const RETRY_MS = 3000;

interface UsernameStepProps {
  username: string;
  /** The number that is reserved for the username already. */
  line?: ClaimedLine;
  error?: string;
  onChange: (username: string) => void;
  /**
   * Called with false on mount and at each change of the name, then with the answer of the
   * service. A true for an earlier name thus never carries over to a new one.
   */
  onAvailable: (isAvailable: boolean) => void;
  onEnter: () => void;
}

export function UsernameStep({
  username,
  line,
  error,
  onChange,
  onAvailable,
  onEnter,
}: UsernameStepProps) {
  const { note, isChecking } = useAvailability(username, line, onAvailable);
  const color = note && (note.isFree ? 'var(--zl-success)' : 'var(--zl-danger)');
  const mark = note && <Icon name={note.isFree ? 'check' : 'error'} color={color} />;
  return (
    <>
      <Header
        icon="at"
        title="Choose a Username"
        subtitle="This is how people find you on Zelto App."
      />
      <Group>
        <Field
          value={username}
          onChange={typed => onChange(keepAllowed(typed))}
          placeholder="username"
          prefix="@"
          trailing={isChecking ? <Spinner color="var(--zl-secondary)" /> : mark}
          hasAutofocus
          onEnter={onEnter}
        />
      </Group>
      <div role="status" style={{ width: '100%' }}>
        <Footnote color={color}>
          {note?.text ?? '3–20 characters: letters, numbers, periods and underscores.'}
        </Footnote>
      </div>
      <ErrorText error={error} />
    </>
  );
}

function keepAllowed(typed: string): string {
  // Small letters come first, or the filter would drop capitals. The cut comes last, so removed
  // characters don't use up the length: "Ama Ka!" becomes "amaka".
  return typed
    .toLowerCase()
    .replace(/[^a-z0-9._]/g, '')
    .slice(0, LONGEST);
}

interface Note {
  isFree: boolean;
  text: string;
}

/**
 * When the user pauses typing, asks the service whether the username is available. Repeats the request until
 * the service answers. Ignores answers for earlier names.
 */
function useAvailability(
  username: string,
  line: ClaimedLine | undefined,
  onAvailable: (isAvailable: boolean) => void,
) {
  const [note, setNote] = useState<Note>();
  const [isChecking, setIsChecking] = useState(false);
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new callback must not repeat the request
  useEffect(() => {
    setNote(undefined);
    onAvailable(false);
    const isLongEnough = username.length >= SHORTEST;
    setIsChecking(isLongEnough);
    // A name that is too short never reaches the service, and the parent keeps the false from
    // above.
    if (!isLongEnough) return;
    // Belongs to this run of the effect. Clearing the timer can't stop a request that is already
    // under way, so its answer is dropped by this flag instead.
    let isCurrent = true;
    const check = async () => {
      const answer = await usernameAvailable(username, line);
      if (!isCurrent) return;
      setIsChecking(false);
      // No answer counts as being offline, not as a taken name. The note says so, and the same
      // name is tried again after 3 seconds, unless it has changed by then.
      if (!answer) {
        setNote({ isFree: false, text: OFFLINE });
        timer = setTimeout(check, RETRY_MS);
        return;
      }
      // A reason from the service takes precedence over the general text.
      const taken = answer.reason ?? `@${username} is already taken`;
      setNote({ isFree: answer.free, text: answer.free ? `@${username} is available` : taken });
      onAvailable(answer.free);
    };
    // `check` puts each retry into the same variable, so the cleanup clears the latest timer. It
    // may refer to `timer` above this line because it runs only later.
    let timer = setTimeout(check, PAUSE_MS);
    return () => {
      isCurrent = false;
      clearTimeout(timer);
    };
  }, [username]);
  return { note, isChecking };
}
