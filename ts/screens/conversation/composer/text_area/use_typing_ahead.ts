import { useEffect, useEffectEvent, useRef } from 'react';
import { getOpening, type Opening } from '../../../../store/conversations/open_conversation';
import { canWriteTo, getSelectedConversation } from '../../../../store/conversations/selected';
import { getState } from '../../../../store/page_store';
import { isEnterKey, isPrintableTypingEvent } from '../../../../ui/keyboard/key_predicates';
import { isEditableTarget } from '../../../../ui/keyboard/keys';
import { useIsInScope } from '../../../common/keyboard/focus_scope';
import { useWindowKeyDown } from '../../../common/keyboard/use_window_key_down';
import { getDraftForConversation, parseDraft, updateDraftForConversation } from '../drafts';
import { sendFromComposer } from '../sending/send_composed';
import { isSendKey } from '../sending/send_key';
import { stageFiles } from '../staged/stage_files';
import { canAttach, getPastedFiles } from '../use_attaching';

/**
 * While a chat is still being created or loaded, adds typed and pasted text to its draft. Enter sends the draft.
 */
export function useTypingAhead(): void {
  const isFree = useIsInScope({ scope: 'mainScreen' });
  const typedFor = useRef<Opening>(undefined);
  useWindowKeyDown(
    event => {
      const opening = isFree ? findOpening(event.target) : undefined;
      if (!opening) return;
      const hasTyped = isSameChat(typedFor.current, opening);
      const isEnter = isEnterKey(event);
      if (isSendKey(event)) {
        if (hasTyped) void inChat(opening, sendAtOnce);
      } else if (isPrintableTypingEvent(event) || isEnter || event.key === 'Backspace') {
        // Ignore a repeating key at first: the user may still be holding it down from choosing the chat.
        if (event.repeat && !hasTyped) return;
        typedFor.current = opening;
        if (event.key === 'Backspace') void inChat(opening, removeLast);
        else void inChat(opening, id => type(id, isEnter ? '\n' : event.key));
      } else return;
      event.preventDefault();
      event.stopPropagation();
    },
    { isOnTop: true },
  );
  const handlePaste = useEffectEvent((event: ClipboardEvent) => {
    const data = event.clipboardData;
    const opening = isFree && data ? findOpening(event.target) : undefined;
    if (!opening || !data) return;
    event.preventDefault();
    event.stopPropagation();
    typedFor.current = opening;
    const text = data.getData('text/plain');
    const files = getPastedFiles(data);
    void inChat(opening, id => {
      if (files.length === 0) type(id, text.replaceAll('\r\n', '\n'));
      else if (canAttach(getState()?.conversations.conversationLookup.get(id))) {
        void stageFiles(id, files);
      }
    });
  });
  useEffect(() => {
    const listener = (event: ClipboardEvent) => handlePaste(event);
    window.addEventListener('paste', listener, { capture: true });
    return () => window.removeEventListener('paste', listener, { capture: true });
  }, []);
}

/**
 * Returns the chat that has no text field yet, if typed text is meant for it. Returns undefined if the focus is in
 * another text field, such as the search.
 */
function findOpening(target: EventTarget | null): Opening | undefined {
  const state = getState();
  if (!state) return undefined;
  const { isCompositionTextAreaFocused, selectedConversation } = state.conversations;
  const opening = getOpening();
  if (opening?.isAwaited) return opening.isAwaited() ? opening : undefined;
  if (isEditableTarget(target) && !isCompositionTextAreaFocused) return undefined;
  // If the chosen chat is already open, its text field takes the keys, but only while it has the focus.
  const isInField =
    isCompositionTextAreaFocused && opening?.conversationKey === selectedConversation;
  if (opening && !isInField) return opening;
  // A new community is shown before its first messages have arrived.
  const selected = getSelectedConversation(state);
  if (!selected?.isInitialFetchingInProgress) return undefined;
  return { conversationKey: selected.id, id: Promise.resolve(selected.id) };
}

function isSameChat(one: Opening | undefined, other: Opening): boolean {
  if (one === other) return true;
  return one?.conversationKey !== undefined && one.conversationKey === other.conversationKey;
}

/** Does nothing if we can't write in the chat. */
async function inChat({ id }: Opening, act: (id: string) => void): Promise<void> {
  const conversationId = await id;
  const state = getState();
  const convo = state?.conversations.conversationLookup.get(conversationId);
  if (conversationId && !(state && convo && !canWriteTo(state, convo))) act(conversationId);
}

function sendAtOnce(conversationId: string): void {
  sendFromComposer({ conversationId, preview: undefined, onSaved: () => {} });
}

const type = (conversationKey: string, text: string) =>
  editDraft(conversationKey, body => body.append(text));

/** Removes the last character, or the whole mention if the draft ends with one. */
const removeLast = (conversationKey: string) =>
  editDraft(conversationKey, ({ lastChild }) => {
    if (lastChild instanceof Text) lastChild.data = [...lastChild.data].slice(0, -1).join('');
    else lastChild?.remove();
  });

function editDraft(conversationKey: string, edit: (body: HTMLElement) => void): void {
  const { body } = parseDraft(getDraftForConversation(conversationKey));
  edit(body);
  updateDraftForConversation({ conversationKey, draft: body.innerHTML });
}
