import { type KeyboardEvent, type RefObject, useMemo, useState } from 'react';
import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import { getShownName } from '../../../../store/conversations/hooks';
import { useSelectedIsPublic } from '../../../../store/conversations/selected';
import { getState } from '../../../../store/page_store';
import { isEnterKey, isEscapeKey } from '../../../../ui/keyboard/key_predicates';
import {
  getTriggerPositionFromBoundingClientRect,
  type TriggerPosition,
} from '../../../../ui/popover/trigger_position';
import { MentionedName } from '../../../common/message_text/Mention';
import { CARET_PLACE } from '../../../common/message_text/selected_text';
import { getCaretRect, getTextBefore } from '../input/caret';
import type { Editor } from '../input/editor';
import { useMembersInThisChat } from './members';
import { findResults, findSearch, PREFIX, type Search, type SearchResult } from './search';

export interface OpenSearch extends Search {
  triggerPosition: TriggerPosition;
}

/** Suggests people after "@" and emoji after ":". */
export function useSearch(editor: RefObject<Editor | null>) {
  const [search, setSearch] = useState<OpenSearch | null>(null);
  const [focusedId, setFocusedId] = useState('');
  const isPublic = useSelectedIsPublic();
  const members = useMembersInThisChat(search?.prefix === PREFIX.USER);
  const results = useMemo(() => (search ? findResults(search, members) : []), [search, members]);
  const focused = results.find(({ id }) => id === focusedId) ?? results[0];

  const close = () => {
    setSearch(null);
    setFocusedId('');
  };
  const read = (): Search | null => {
    const caret = editor.current!.getCaret();
    return caret.collapsed ? findSearch(getTextBefore(caret)) : null;
  };
  /** Searches for the text before the caret. Call this when the user has typed. */
  const look = () => {
    const found = read();
    if (!found) {
      setSearch(null);
      return;
    }
    const rect = getCaretRect(editor.current!.getCaret());
    setSearch({ ...found, triggerPosition: getTriggerPositionFromBoundingClientRect(rect) });
  };
  /** Updates an open search. Call this when the selection has changed. */
  const update = () => {
    if (search) look();
  };
  const select = ({ id }: SearchResult) => {
    const { prefix, content } = search!;
    const chosen = prefix === PREFIX.EMOJI ? id : createUserMention(id, isPublic);
    editor.current!.typeAtCaret(chosen, prefix.length + content.length);
    close();
  };
  const move = (step: number) => {
    const next = results.indexOf(focused) + step;
    setFocusedId(results.at(next % results.length)?.id ?? '');
  };

  /** Returns true if the key was handled and must have no other effect. */
  const handleKeyDown = (event: KeyboardEvent): boolean => {
    if (!search || event.nativeEvent.isComposing) return false;
    // The browser reports a moved caret late. Until then, the list shows results for another place.
    if (read()?.content !== search.content) return false;
    const isChoice = isEnterKey(event) || event.key === 'Tab';
    if (isEscapeKey(event) || (isChoice && results.length === 0)) close();
    else if (isChoice) select(focused);
    else if (event.key === 'ArrowDown') move(1);
    else if (event.key === 'ArrowUp') move(-1);
    else return false;
    if (isChoice && results.length === 0) return false;
    event.preventDefault();
    return true;
  };
  return { search, results, focused, close, look, update, select, handleKeyDown };
}

/** Returns a mention for the text field: an element with the id, followed by a space. */
function createUserMention(id: string, isPublic: boolean): DocumentFragment {
  const stage = document.createElement('div');
  const root = createRoot(stage);
  const name = getShownName(getState()!, id);
  flushSync(() =>
    root.render(<MentionedName id={id} name={name} isPublic={isPublic} isInComposer />),
  );
  const fragment = document.createDocumentFragment();
  fragment.append(CARET_PLACE, stage.firstElementChild!.cloneNode(true), ' ');
  root.unmount();
  return fragment;
}
