import {
  type ComponentProps,
  type Ref,
  useEffectEvent,
  useImperativeHandle,
  useLayoutEffect,
  useRef,
} from 'react';
import { focusVisibleDisabled } from '../../../../ui/buttons/focus_visible';
import { useFocusChange } from '../../../common/hooks/use_focus_change';
import type { ComposerDraft } from '../drafts';
import { Editor } from './editor';
import styles from './input.module.css';

type CompositionInputProps = Omit<ComponentProps<'div'>, 'onChange' | 'ref'> & {
  ref: Ref<Editor>;
  html: ComposerDraft;
  onChange: (draft: ComposerDraft) => void;
  onSelectionChange: () => void;
  onFocusChange: (hasFocus: boolean) => void;
  disabled: boolean;
};

/** A text field in which a mention is deleted as a whole. Has its own undo history. */
export function CompositionInput({
  ref,
  html,
  onChange,
  onSelectionChange,
  onFocusChange,
  disabled,
  ...others
}: CompositionInputProps) {
  const element = useRef<HTMLDivElement>(null);
  const editor = useRef<Editor>(null);
  const tellChange = useEffectEvent(onChange);
  const tellSelection = useEffectEvent(onSelectionChange);
  useFocusChange(element, focused => onFocusChange(focused !== null));

  // biome-ignore lint/correctness/useExhaustiveDependencies: the editor is created once; later drafts go to `show`
  useLayoutEffect(() => {
    const created = new Editor(
      element.current!,
      html,
      draft => tellChange(draft),
      () => tellSelection(),
    );
    editor.current = created;
    return () => created.destroy();
  }, []);
  useLayoutEffect(() => editor.current!.show(html), [html]);
  useImperativeHandle(ref, () => editor.current!, []);

  return (
    // biome-ignore lint/a11y/useSemanticElements: a textarea cannot hold mentions
    <div
      {...others}
      ref={element}
      className={`${styles.input} ${focusVisibleDisabled}`}
      role="textbox"
      // With "auto", the text decides whether it runs from left to right, as in the bubble of the sent
      // message.
      dir={html ? 'auto' : undefined}
      tabIndex={0}
      contentEditable={disabled ? false : 'plaintext-only'}
      suppressContentEditableWarning
      aria-disabled={disabled}
      aria-multiline
      spellCheck
    />
  );
}
