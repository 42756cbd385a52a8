/*
 * Renders the text field of a chat and ties it to the stored draft, the suggestions and the typing
 * feedback. An edit goes from the input to `handleChange` and into the draft store, and `useDraft`
 * hands the stored text back to the input as `html`. The search follows edits, caret moves and
 * clicks, and is offered each key press in the field before the parent is. The parent, the search
 * and the focusing hooks share one `inputRef` to reach the editor.
 */
import { type KeyboardEvent, type RefObject, useEffect } from 'react';
import { CONSTANTS } from '../../../../../zuvodizu/constants';
import { tr } from '../../../../localization/locale_tools';
import { ConvoHub } from '../../../../messaging/conversations/registry';
import { throttledBumpTyping } from '../../../../messaging/conversations/typing';
import { useSelectedCanWrite } from '../../../../store/conversations/selected';
import { setIsCompositionTextAreaFocused } from '../../../../store/conversations/slice';
import { useAppDispatch } from '../../../../store/hooks';
import { loadEmojiData } from '../../../../ui/emoji/load_emoji_data';
import { isShortcutPressed } from '../../../../ui/keyboard/is_shortcut_pressed';
import { KbdShortcut } from '../../../../ui/keyboard/shortcuts';
import { isDevProd } from '../../../../util/env_vars';
import { getFeatureFlagMemo } from '../../../../util/feature_flags';
import { useIsMainScreenFree } from '../../../common/keyboard/focus_scope';
import { useWindowKeyDown } from '../../../common/keyboard/use_window_key_down';
import { draftText, feelTyping } from '../../feelings/typing';
import {
  type ComposerDraft,
  getDraftForConversation,
  updateDraftForConversation,
  useDraft,
} from '../drafts';
import { CompositionInput } from '../input/CompositionInput';
import type { Editor } from '../input/editor';
import { getOptionId, SearchPopover } from './SearchPopover';
import { useSearch } from './use_search';
import { useTypingAnywhere } from './use_typing_anywhere';

const FILLING = 'a'.repeat(CONSTANTS.MESSAGE_CHARACTER_LIMIT_STANDARD);

interface CompositionTextAreaProps {
  conversationKey: string;
  /**
   * Empty until the input is mounted, which is why the shortcut uses `?.`. `handleChange` can use
   * `!`, since only the mounted input calls it.
   */
  inputRef: RefObject<Editor | null>;
  /** Called for keys that the text area doesn't handle itself. */
  onKeyDown: (event: KeyboardEvent) => void;
}

export function CompositionTextArea({
  conversationKey,
  inputRef,
  onKeyDown,
}: CompositionTextAreaProps) {
  const dispatch = useAppDispatch();
  const draft = useDraft(conversationKey);
  const typingEnabled = useSelectedCanWrite();
  useDebugInputCommands(conversationKey, draft);
  const { search, results, focused, ...searching } = useSearch(inputRef);

  // Runs once per mount. Nothing waits for the data, so the field can be used while it loads.
  useEffect(() => {
    void loadEmojiData();
  }, []);
  useTypingAnywhere(inputRef, typingEnabled);
  // A shortcut focuses the text field. Don't call `preventDefault` for it, since other handlers may use the
  // same key.
  const isFree = useIsMainScreenFree();
  useWindowKeyDown(event => {
    const isForUs = isShortcutPressed(event, KbdShortcut.conversationFocusTextArea);
    if (isFree && isForUs) inputRef.current?.focus();
  });

  // The old draft has to be read before the update, because `feelTyping` compares it with the new
  // one, and afterwards the store would return the new text for both.
  const handleChange = (changed: ComposerDraft) => {
    const old = getDraftForConversation(conversationKey);
    feelTyping(draftText(old), draftText(changed), inputRef.current!.getCaret());
    updateDraftForConversation({ conversationKey, draft: changed });
    searching.look();
    const convo = ConvoHub.use().get(conversationKey);
    // An empty draft is falsy, so deleting the last character doesn't count as typing. An unknown
    // conversation is skipped too.
    if (convo && changed) void throttledBumpTyping(convo);
  };
  // The popover needs both a search and a focused result. `aria-activedescendant` has the same
  // condition, so it is only set while the list is rendered. A key for which
  // `searching.handleKeyDown` returns true doesn't reach the parent's `onKeyDown`.
  return (
    <>
      <CompositionInput
        ref={inputRef}
        html={draft}
        disabled={!typingEnabled}
        aria-label={tr(typingEnabled ? 'message' : 'blockBlockedDescription')}
        aria-haspopup="listbox"
        aria-autocomplete="list"
        aria-activedescendant={search && focused ? getOptionId(focused.id) : undefined}
        data-testid="message-input-text-area"
        onChange={handleChange}
        onSelectionChange={searching.update}
        onClick={searching.close}
        onFocusChange={hasFocus => dispatch(setIsCompositionTextAreaFocused(hasFocus))}
        onKeyDown={event => searching.handleKeyDown(event) || onKeyDown(event)}
      />
      {search && focused && (
        <SearchPopover
          search={search}
          results={results}
          focusedId={focused.id}
          onSelect={searching.select}
        />
      )}
    </>
  );
}

/** In development, replaces the draft "fill()" by a text of the maximum length. */
function useDebugInputCommands(conversationKey: string, draft: ComposerDraft): void {
  const isOn = isDevProd() && getFeatureFlagMemo('debugInputCommands');
  // Only the exact draft `fill()` matches, so `fill() ` with a space stays as it is. The update
  // changes `draft` and runs the effect again, but the filling doesn't match, so this ends after
  // one replacement.
  useEffect(() => {
    if (isOn && draft === 'fill()') updateDraftForConversation({ conversationKey, draft: FILLING });
  }, [isOn, conversationKey, draft]);
}
