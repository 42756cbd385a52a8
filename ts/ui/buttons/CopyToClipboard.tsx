/*
 * Two buttons that write a text to the clipboard, one with a label and one with an icon. Both go
 * through `copyText`, which shows the notice only after the write has succeeded. A failure is
 * caught in the click handler and logged, and then `onCopyComplete` isn't called.
 */
import { useEffect, useState } from 'react';
import { tr } from '../../localization/locale_tools';
import { ToastUtils } from '../../shared/notices';
import { log } from '../../util/logger';
import { ModalBottomButtonWithBorder } from '../dialog/parts';
import { LUCIDE_ICONS_UNICODE } from '../icons/font_icons';
import {
  VessaLucideIconButton,
  type VessaLucideIconButtonProps,
} from '../icons/VessaLucideIconButton';
import { focusVisibleCloseOutline } from './focus_visible';
import type { VessaButtonProps } from './VessaButton';

const COPIED_FOR_MS = 5000;

interface CopyToClipboardButtonProps
  extends Pick<VessaButtonProps, 'buttonColor' | 'buttonType' | 'dataTestId' | 'disabled'> {
  /** The label of the button. A click copies `copyContent`, or the label if that is missing. */
  text?: string;
  copyContent?: string;
  onCopyComplete?: (text?: string) => void;
}

export function CopyToClipboardButton({
  text,
  copyContent,
  onCopyComplete,
  ...button
}: CopyToClipboardButtonProps) {
  const [isCopied, setIsCopied] = useState(false);
  // Goes back to the normal label after the delay, and cancels the timer if the component is
  // removed earlier. Another click in the meantime doesn't extend it, since `isCopied` stays true:
  // after clicks at 0 and 3 seconds, the label changes back at 5 seconds.
  useEffect(() => {
    if (!isCopied) return;
    const timer = setTimeout(() => setIsCopied(false), COPIED_FOR_MS);
    return () => clearTimeout(timer);
  }, [isCopied]);

  const copy = async () => {
    try {
      // With `||`, an empty `copyContent` also falls back to the label. If both are empty, the
      // error thrown below goes to this function's own `catch`.
      const content = copyContent || text;
      if (!content) throw new Error('Nothing to copy!');
      await copyText(content);
      setIsCopied(true);
      onCopyComplete?.(text);
    } catch (error) {
      log.error('CopyToClipboard:', error);
    }
  };
  return (
    <ModalBottomButtonWithBorder
      {...button}
      text={text || tr(isCopied ? 'copied' : 'copy')}
      onClick={copy}
    />
  );
}

interface CopyToClipboardIconProps
  extends Omit<VessaLucideIconButtonProps, 'focusVisibleEffect' | 'onClick' | 'unicode'> {
  copyContent: string;
  onCopyComplete?: (copyContent: string) => void;
}

export function CopyToClipboardIcon({
  copyContent,
  onCopyComplete,
  ...button
}: CopyToClipboardIconProps) {
  // Props before the spread are defaults that the caller can replace. Those after it are fixed.
  return (
    <VessaLucideIconButton
      padding="0"
      margin="0"
      ariaLabel={tr('copy')}
      {...button}
      unicode={LUCIDE_ICONS_UNICODE.COPY}
      focusVisibleEffect={focusVisibleCloseOutline}
      onClick={async () => {
        try {
          await copyText(copyContent);
          onCopyComplete?.(copyContent);
        } catch (error) {
          log.error('CopyToClipboard:', error);
        }
      }}
    />
  );
}

async function copyText(text: string) {
  await navigator.clipboard.writeText(text);
  ToastUtils.pushCopiedToClipBoard();
}
