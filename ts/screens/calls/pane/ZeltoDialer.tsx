/*
 * Collects digits from the on-screen keys, the keyboard or the clipboard and finds out which
 * account owns the finished number. All input ends in the one `digits` state, from which the
 * owner, the hint and the callee are derived on each render. A call can start only when the lookup
 * has found somebody other than the user and the store allows calls. The conversation is created
 * before the call begins.
 */
import { useState } from 'react';
import { UserUtils } from '../../../identity/user';
import { ConvoHub } from '../../../messaging/conversations/registry';
import { vessaIdForZeltoline } from '../../../network/lines/line_registry';
import { parseZeltoline, prettyZeltoline } from '../../../network/lines/zeltoline';
import { getCanCall } from '../../../store/calls/selectors';
import { useConversationUsernameWithFallback } from '../../../store/conversations/hooks';
import { useAppSelector } from '../../../store/hooks';
import { ZeltoIcon } from '../../../ui/icons/ZeltoIcon';
import { nameKey } from '../../../ui/keyboard/is_shortcut_pressed';
import { isEnterKey } from '../../../ui/keyboard/key_predicates';
import { isEditableTarget } from '../../../ui/keyboard/keys';
import { callRecipient } from '../../actions/call';
import { runAction } from '../../actions/run_action';
import { Avatar } from '../../common/avatar/Avatar';
import { useAnswer } from '../../common/hooks/use_answer';
import { useOurZeltoline } from '../../common/hooks/use_zeltoline';
import { useIsMainScreenFree } from '../../common/keyboard/focus_scope';
import { useWindowKeyDown } from '../../common/keyboard/use_window_key_down';
import styles from './dialer.module.css';

const LENGTH = 11;
const KEYS = [...'123456789'];
const PREFIX = /^(09|28)/;

/** Calls the owner of a typed Zeltoline (an 11-digit number). */
export function ZeltoDialer() {
  const [digits, setDigits] = useState('');
  const owner = useLineOwner(digits);
  // Stays undefined for the user's own number, so it cannot be called, although `Hint` still shows
  // its name.
  const callee =
    owner.status === 'found' && !UserUtils.isUsFromCache(owner.id) ? owner.id : undefined;
  const ourLine = useOurZeltoline();
  // The updater form builds on the latest digits, so quick presses are not lost between renders.
  // With 11 digits present, a twelfth is cut off again and the number stays as it was.
  const add = (digit: string) => setDigits(last => (last + digit).slice(0, LENGTH));
  const removeLast = () => setDigits(last => last.slice(0, -1));
  const canCall = useAppSelector(getCanCall) && callee !== undefined;
  // The Enter key comes here without passing the button, so the button's `disabled` state is not
  // enough. The check also tells the compiler that `callee` is a string.
  const call = () => canCall && void callAccount(callee);
  useKeys({ add, removeLast, replace: setDigits, call });
  return (
    <div className={styles.dialer} dir="ltr">
      <div className={styles.caption}>Zeltoline dialer</div>
      {ourLine && (
        <div className={styles.ourLine}>
          My line <b>{prettyZeltoline(ourLine)}</b>
        </div>
      )}
      <div className={digits ? styles.number : styles.placeholder}>
        {prettyPartial(digits) || 'Enter a Zeltoline'}
      </div>
      <Hint digits={digits} owner={owner} />
      <div className={styles.keys}>
        {KEYS.map(digit => (
          <Key key={digit} digit={digit} onPress={add} />
        ))}
        <span />
        <Key digit="0" onPress={add} />
        <button
          type="button"
          className={styles.key}
          aria-label="Delete"
          style={{ visibility: digits ? 'visible' : 'hidden' }}
          onClick={removeLast}
        >
          <ZeltoIcon icon="backspace" />
        </button>
      </div>
      <button
        type="button"
        className={styles.call}
        aria-label="Call"
        disabled={!canCall}
        onClick={call}
      >
        <ZeltoIcon icon="call" size={32} />
      </button>
      {callee && (
        <div className={styles.found}>
          <Avatar pubkey={callee} size={28} />
          Calls go through Zelto App
        </div>
      )}
    </div>
  );
}

/** Groups the digits of an incomplete Zeltoline. */
function prettyPartial(digits: string): string {
  // Splits into 2, 3, 3 and the remaining digits: '0912345' becomes '09 123 45'. Groups not
  // reached yet are empty and get filtered out, which avoids trailing spaces. No digits give an
  // empty string, so the caller's placeholder text takes over.
  const groups = [digits.slice(0, 2), digits.slice(2, 5), digits.slice(5, 8), digits.slice(8)];
  return groups.filter(Boolean).join(' ');
}

function Hint({ digits, owner }: { digits: string; owner: LineOwner }) {
  const name = useConversationUsernameWithFallback(
    true,
    owner.status === 'found' ? owner.id : undefined,
  );
  // The first matching case wins. The digit count comes after the lookup states, so it shows only
  // while there is no lookup to report.
  const [text, look] = ((): [string, string?] => {
    // A single digit cannot be judged yet: '1' still shows '1 of 11 digits', and '19' shows the
    // error.
    if (digits.length > 1 && !PREFIX.test(digits)) {
      return ['Zeltolines start with 09 or 28', styles.wrong];
    }
    if (owner.status === 'looking') return ['Looking up…'];
    if (owner.status === 'none') return ['No one owns this Zeltoline', styles.wrong];
    if (owner.status === 'unknown') {
      return ["Couldn't look up this Zeltoline. Trying again…", styles.wrong];
    }
    if (owner.status === 'found') return [name, styles.right];
    if (digits) return [`${digits.length} of ${LENGTH} digits`];
    return [`${LENGTH} digits · starts with 09 or 28`];
  })();
  return (
    <div className={`${styles.hint} ${look ?? ''}`} role="status">
      {text}
    </div>
  );
}

function Key({ digit, onPress }: { digit: string; onPress: (digit: string) => void }) {
  return (
    <button type="button" className={styles.key} onClick={() => onPress(digit)}>
      {digit}
    </button>
  );
}

interface Typing {
  add: (digit: string) => void;
  removeLast: () => void;
  replace: (digits: string) => void;
  call: () => void;
}

/** Handles key presses anywhere in the window, except in text fields and dialogs. */
function useKeys({ add, removeLast, replace, call }: Typing): void {
  const isFree = useIsMainScreenFree();
  useWindowKeyDown(event => {
    const { key, target, altKey, ctrlKey, metaKey } = event;
    if (!isFree || isEditableTarget(target)) return;
    // Has to come before the general check for modifiers below, which would drop this shortcut.
    // The dialer has no text field that could receive a paste, so it reads the clipboard itself.
    if ((ctrlKey || metaKey) && nameKey(event) === 'v') {
      void window.clipboard.readText().then(text => {
        const line = parseZeltoline(text);
        // Text that is not a Zeltoline leaves the typed digits alone. A valid one replaces them
        // all instead of being appended.
        if (!line) return;
        replace(line);
        dropFocus();
      });
      return;
    }
    if (altKey || ctrlKey || metaKey) return;
    // The anchors matter, because names of other keys contain digits too, such as 'F1'.
    if (/^\d$/.test(key)) {
      add(key);
      dropFocus();
    } else if (key === 'Backspace') removeLast();
    else if (isEnterKey(event) && target === document.body && !event.repeat) {
      // Otherwise Enter would also press the button of the new call, which gets the focus at once.
      event.preventDefault();
      // Reached only if no button has the focus, since a focused button handles Enter itself. A
      // held key does not call repeatedly.
      call();
    }
  });
}

/** Takes the focus from all buttons. Otherwise Enter would press one of them instead of calling the number. */
function dropFocus(): void {
  // After the blur, key events have `document.body` as their target, which is what the Enter check
  // in `useKeys` asks for.
  if (document.activeElement instanceof HTMLElement) document.activeElement.blur();
}

/** Calls the owner of an account id. Creates a conversation with them first if there is none yet. */
const callAccount = (id: string) =>
  runAction(async () => {
    // If this rejects, `callRecipient` is never reached.
    await ConvoHub.use().getOrCreateAndWait(id, 'private');
    callRecipient(id);
  });

/**
 * `id` exists only together with 'found', so the compiler makes users of this type check `status`
 * first.
 */
type LineOwner =
  { status: 'idle' | 'looking' | 'none' | 'unknown' } | { status: 'found'; id: string };

/** Looks up who owns the typed Zeltoline, once all its digits are typed. */
function useLineOwner(digits: string): LineOwner {
  const line = parseZeltoline(digits);
  // `line!` relies on `useAnswer` not asking while `line` is empty. Only 'unknown' is marked as
  // temporary; 'none' is a real answer.
  const owner = useAnswer(line, () => findOwner(line!), {
    isTemporary: ({ status }) => status === 'unknown',
  });
  // Without an answer, the typed digits decide: an incomplete number is 'idle', a complete one is
  // 'looking'.
  return owner ?? { status: line ? 'looking' : 'idle' };
}

async function findOwner(line: string): Promise<LineOwner> {
  try {
    // A failed request ends in the `catch` as 'unknown', so it is not mistaken for a number
    // without an owner.
    const id = await vessaIdForZeltoline(line);
    return id ? { status: 'found', id } : { status: 'none' };
  } catch {
    return { status: 'unknown' };
  }
}
