import { useEffect, useLayoutEffect, useReducer, useRef, useState } from 'react';
import { CallManager } from '../../messaging/calls/call_manager';
import { BlockedNumberController } from '../../messaging/conversations/blocked_contacts';
import { listen } from '../../shared/events';
import { getHasIncomingCallFrom } from '../../store/calls/selectors';
import {
  useConversationUsernameWithFallback,
  useIsApproved,
} from '../../store/conversations/hooks';
import { useAppSelector } from '../../store/hooks';
import type { ProductIconName } from '../../ui/icons/product_icons';
import { ZeltoIcon } from '../../ui/icons/ZeltoIcon';
import { isEnterKey } from '../../ui/keyboard/key_predicates';
import { isEditableTarget } from '../../ui/keyboard/keys';
import { VozovAduza } from '../../ui/kit/Crown';
import { TYPING_PAUSE_MS } from '../../ui/presses/ignore_late_keys';
import { DURATION } from '../../util/constants';
import { log } from '../../util/logger';
import { ed25519Str } from '../../util/string';
import { runAction } from '../actions/run_action';
import { Avatar } from '../common/avatar/Avatar';
import { useIsElite } from '../common/hooks/use_zeltoline';
import { useWindowKeyDown } from '../common/keyboard/use_window_key_down';
import { CALL_BACKDROP, ROYAL_BACKDROP } from './feelings/call_look';
import { EliteCallingPill, EliteName, EliteRoyalLayers, FloatingCrown } from './feelings/elite';
import { Heartbeat } from './feelings/Heartbeat';
import { EliteEmotionLine, PRIVACY_LINE } from './feelings/lines';
import styles from './incoming_call.module.css';

const callTimeoutMs = DURATION.MINUTES;
const LONG_NAME = 20;
const RED = 'linear-gradient(#F87171, #DC2626)';
const GREEN = 'linear-gradient(#34D399, #059669)';

/** Covers the window, including dialogs, while somebody is calling. */
export function IncomingCallDialog() {
  const caller = useAppSelector(getHasIncomingCallFrom);
  const callCount = useCallCount();
  // biome-ignore lint/correctness/useExhaustiveDependencies: start the timer again with each call
  useEffect(() => {
    if (!caller) return undefined;
    const timer = setTimeout(() => {
      log.info(
        `call missed with ${ed25519Str(caller)} as the dialog was not interacted with for ${callTimeoutMs} ms`,
      );
      void CallManager.USER_rejectIncomingCallRequest(caller, { isUnanswered: true });
    }, callTimeoutMs);
    return () => clearTimeout(timer);
  }, [caller, callCount]);
  /** The number of the last call that the user has accepted or declined. */
  const [answered, setAnswered] = useState(0);
  const noteAnswer = () => setAnswered(callCount);
  if (caller) return <IncomingCall key={caller} caller={caller} onAnswer={noteAnswer} />;
  return answered !== callCount && <div className={styles.end} />;
}

/**
 * Counts the incoming calls. If the same person calls twice in a row, only this number shows that it is a new
 * call.
 */
function useCallCount(): number {
  const [callCount, countCall] = useReducer((count: number) => count + 1, 0);
  useEffect(
    () => listen('callChanged', ({ change }) => change === 'incomingCall' && countCall()),
    [],
  );
  return callCount;
}

function IncomingCall({ caller, onAnswer }: { caller: string; onAnswer: () => void }) {
  const name = useConversationUsernameWithFallback(true, caller);
  const isElite = useIsElite(caller);
  const isStranger = !useIsApproved(caller);
  const decline = () => {
    onAnswer();
    void CallManager.USER_rejectIncomingCallRequest(caller);
  };
  const accept = () => {
    onAnswer();
    void CallManager.USER_acceptIncomingCallRequest(caller);
  };
  return (
    <div className={styles.overlay}>
      <div
        className={styles.card}
        style={{ background: isElite ? ROYAL_BACKDROP : CALL_BACKDROP }}
        role="alertdialog"
        aria-label={`${name} is calling`}
        dir="ltr"
      >
        {isElite && <EliteRoyalLayers />}
        <div ref={useFocus()} className={styles.content} tabIndex={-1}>
          {isElite ? <EliteCallingPill video={false} /> : <CallPill />}
          <div className={styles.privacy}>
            <ZeltoIcon icon="lock" size={12} />
            End-to-end encrypted
          </div>
          {isElite && <FloatingCrown size={52} />}
          <Heartbeat $active>
            <div className={styles.halo}>
              <Avatar pubkey={caller} size={112} />
            </div>
          </Heartbeat>
          <div
            className={styles.name}
            style={{ fontSize: name.length > LONG_NAME ? 24 : 30 }}
            dir="auto"
          >
            {isElite ? <EliteName>{name}</EliteName> : name}
          </div>
          {isElite && <VozovAduza />}
          {isStranger ? <StrangerChip /> : <Greeting isElite={isElite} />}
          <div className={styles.note}>{PRIVACY_LINE}</div>
          {isStranger && (
            <button
              type="button"
              className={styles.block}
              // Blocking the caller also ends the call.
              onClick={() => runAction(() => BlockedNumberController.block(caller))}
            >
              <ZeltoIcon icon="block" size={16} color="#FCA5A5" />
              Block caller
            </button>
          )}
        </div>
        <div className={styles.actions}>
          <RoundAction label="Decline" color={RED} icon="callEnd" onClick={decline} />
          <RoundAction label="Accept" color={GREEN} icon="call" onClick={accept} pulse />
        </div>
      </div>
    </div>
  );
}

/**
 * Leaves the focus in a text field, so that the user can finish the sentence. Otherwise focuses the card and
 * none of its buttons: a key that is pressed when the call comes must not press one. Tab wraps around within
 * the card.
 */
function useFocus() {
  const content = useRef<HTMLDivElement>(null);
  const typedAt = useRef(performance.now());
  useWindowKeyDown(
    event => {
      const isEnter = isEnterKey(event);
      if (!isEnter && event.key !== 'Tab') {
        typedAt.current = event.timeStamp;
        return;
      }
      // While the user is typing, Tab may insert a name or lead to the next field. After a pause, both keys are
      // meant for the call, and Enter must not send what is in the text field.
      const isInField = isEditableTarget(event.target);
      const isTyping = event.timeStamp - typedAt.current < TYPING_PAUSE_MS;
      if (isInField ? isTyping : isEnter) return;
      event.preventDefault();
      event.stopPropagation();
      if (isEnter) return;
      const buttons = [...content.current!.parentElement!.querySelectorAll('button')];
      const index = buttons.indexOf(document.activeElement as HTMLButtonElement);
      if (event.shiftKey) buttons.at(index < 0 ? -1 : index - 1)?.focus();
      else buttons[(index + 1) % buttons.length]?.focus();
    },
    { isOnTop: true },
  );
  useLayoutEffect(() => {
    const card = content.current!;
    const previous = document.activeElement;
    if (isEditableTarget(previous)) return undefined;
    card.focus({ preventScroll: true });
    return () => {
      // If a button of the card has the focus, `returnLostFocus` decides where it goes.
      const isUnused = document.activeElement === card;
      if (isUnused && previous instanceof HTMLElement) previous.focus({ preventScroll: true });
    };
  }, []);
  return content;
}

function CallPill() {
  return (
    <div className={styles.pill}>
      <ZeltoIcon icon="call" size={15} />
      Zelto App voice call
    </div>
  );
}

function StrangerChip() {
  return (
    <div className={styles.stranger}>
      <ZeltoIcon icon="personOff" size={15} />
      Not in your contacts
    </div>
  );
}

function Greeting({ isElite }: { isElite: boolean }) {
  if (isElite) return <EliteEmotionLine />;
  return <div className={styles.greeting}>is thinking of you — and calling 💙</div>;
}

interface RoundActionProps {
  label: string;
  color: string;
  icon: ProductIconName;
  onClick: () => void;
  pulse?: boolean;
}

function RoundAction({ label, color, icon, onClick, pulse }: RoundActionProps) {
  return (
    <label className={styles.action}>
      <button
        type="button"
        className={pulse ? `${styles.round} ${styles.pulse}` : styles.round}
        style={{ background: color }}
        aria-label={label}
        onClick={onClick}
      >
        <ZeltoIcon icon={icon} size={32} color="white" />
      </button>
      <span aria-hidden>{label}</span>
    </label>
  );
}
