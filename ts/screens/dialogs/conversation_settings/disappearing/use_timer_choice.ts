import { useState } from 'react';
import { setDisappearingMessagesByConvoId } from '../../../../messaging/disappearing/set_timer';
import { TimerOptions } from '../../../../messaging/disappearing/timer_options';
import type { DisappearingMode } from '../../../../shared/config_records';
import { useWeAreAdmin } from '../../../../store/conversations/group_hooks';
import {
  useConversationPropsById,
  useIsClosedGroup,
  useIsMe,
} from '../../../../store/conversations/hooks';
import { useRequest } from '../../use_request';

const { DELETE_AFTER_READ, DELETE_AFTER_SEND } = TimerOptions.DEFAULT_OPTIONS;
const FIRST_TIMES = {
  off: 0,
  deleteAfterRead: DELETE_AFTER_READ,
  deleteAfterSend: DELETE_AFTER_SEND,
};

interface Setting {
  expirationMode: DisappearingMode;
  expireTimer: number;
}

export type TimerChoice = ReturnType<typeof useTimerChoice>;

/**
 * The user's choice of mode and time before it is saved. Note to Self and groups have only one mode: the
 * timer starts after sending.
 */
export function useTimerChoice(conversationId: string) {
  const { expirationMode = 'off', expireTimer = 0 } =
    useConversationPropsById(conversationId) ?? {};
  /** The saved setting from before the user's first choice. */
  const [original, setOriginal] = useState<Setting>();
  const noteChoice = () => setOriginal(known => known ?? { expirationMode, expireTimer });
  const isGroup = useIsClosedGroup(conversationId);
  const hasOnlyOneMode = useIsMe(conversationId) || isGroup;
  const weAreAdmin = useWeAreAdmin(conversationId);
  // Until the user has chosen, show the saved setting. Another device may change it in the meantime.
  const [chosenMode, setMode] = useState<DisappearingMode>();
  const mode = chosenMode ?? (hasOnlyOneMode ? 'deleteAfterSend' : expirationMode);
  const [chosen, setChosen] = useState<number>();
  const { isRunning: isSaving, run } = useRequest();
  const times = hasOnlyOneMode ? [0, ...getTimes(mode)] : getTimes(mode);
  // If the user has not chosen a time that this mode offers, select the saved timer. If none is saved, select
  // the default of the mode.
  const isOffered = chosen !== undefined && times.includes(chosen);
  const seconds = isOffered ? chosen : expireTimer || (hasOnlyOneMode ? 0 : FIRST_TIMES[mode]);
  return {
    mode,
    setMode(chosen: DisappearingMode) {
      noteChoice();
      setMode(chosen);
    },
    /** The times to choose from in this mode, in seconds. */
    times,
    seconds,
    setSeconds(chosen: number) {
      noteChoice();
      setChosen(chosen);
    },
    hasOnlyOneMode,
    /** In a group only admins can change the timer. */
    isLocked: isGroup && !weAreAdmin,
    isSaving,
    save: (onSaved: () => void) =>
      run(async () => {
        const newMode = hasOnlyOneMode && !seconds ? 'off' : mode;
        const isSameAs = (saved?: Setting) =>
          newMode === saved?.expirationMode && (newMode === 'off' || seconds === saved.expireTimer);
        // Each save posts a notice in the chat, so save real changes only. If the user has gone back to the
        // original setting, saving it would undo a change that somebody else has made since.
        if (isSameAs(original) || isSameAs({ expirationMode, expireTimer })) return true;
        await setDisappearingMessagesByConvoId(conversationId, {
          expirationMode: newMode,
          timespanSeconds: seconds,
        });
        return true;
      }, onSaved),
  };
}

function getTimes(mode: DisappearingMode): number[] {
  if (mode === 'off') return [];
  return mode === 'deleteAfterRead'
    ? TimerOptions.DELETE_AFTER_READ
    : TimerOptions.DELETE_AFTER_SEND;
}
