import { useRef } from 'react';
import { getOpening } from '../../../../store/conversations/open_conversation';
import { canWriteTo } from '../../../../store/conversations/selected';
import { getState } from '../../../../store/page_store';
import { isEnterKey } from '../../../../ui/keyboard/key_predicates';
import { isEditableTarget } from '../../../../ui/keyboard/keys';
import { useIsInScope } from '../../../common/keyboard/focus_scope';
import { useWindowKeyDown } from '../../../common/keyboard/use_window_key_down';
import { getDraftForConversation, parseDraft, updateDraftForConversation } from '../drafts';
import { sendFromComposer } from '../sending/send_composed';
import { isSendKey } from '../sending/send_key';
import { isPrintableTypingEvent } from './use_typing_anywhere';

type Opening = NonNullable<ReturnType<typeof getOpening>>;

/** While a chat is still opening, adds typed characters to its draft. Enter sends the draft. */
export function useTypingAhead(): void {
  const isFree = useIsInScope({ scope: 'mainScreen' });
  const typedDuring = useRef<Opening>(undefined);
  useWindowKeyDown(
    event => {
      const opening = isFree && findOpening(event.target);
      if (!opening) return;
      const { conversationKey } = opening;
      const hasTyped = typedDuring.current === opening;
      const isEnter = isEnterKey(event);
      if (isSendKey(event)) {
        if (hasTyped) sendAtOnce(conversationKey);
      } else if (isPrintableTypingEvent(event) || isEnter || event.key === 'Backspace') {
        // Ignore a repeating key at first: the user may still be holding it down from choosing the chat.
        if (event.repeat && !hasTyped) return;
        typedDuring.current = opening;
        type(conversationKey, isEnter ? '\n' : event.key);
      } else return;
      event.preventDefault();
      event.stopPropagation();
    },
    { isOnTop: true },
  );
}

/**
 * Returns the chat that is still opening, if typed characters are meant for it. Returns undefined if the
 * focus is in another text field, such as the search.
 */
function findOpening(target: EventTarget | null): Opening | undefined {
  const state = getState();
  const opening = getOpening();
  if (!state || !opening) return undefined;
  const { conversationLookup, isCompositionTextAreaFocused, selectedConversation } =
    state.conversations;
  if (opening.conversationKey === selectedConversation) return undefined;
  if (isEditableTarget(target) && !isCompositionTextAreaFocused) return undefined;
  const convo = conversationLookup.get(opening.conversationKey);
  return convo && canWriteTo(state, convo) ? opening : undefined;
}

function sendAtOnce(conversationId: string): void {
  sendFromComposer({ conversationId, preview: undefined, onSaved: () => {} });
}

function type(conversationKey: string, key: string): void {
  const { body } = parseDraft(getDraftForConversation(conversationKey));
  if (key === 'Backspace') removeLast(body);
  else body.append(key);
  updateDraftForConversation({ conversationKey, draft: body.innerHTML });
}

/** Removes the last character, or the whole mention if the draft ends with one. */
function removeLast({ lastChild }: HTMLElement): void {
  if (lastChild instanceof Text) lastChild.data = [...lastChild.data].slice(0, -1).join('');
  else lastChild?.remove();
}
