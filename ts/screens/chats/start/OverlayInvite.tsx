import { useEffect, useRef, useState } from 'react';
import { tr } from '../../../localization/locale_tools';
import { VessaButtonColor, VessaButtonType } from '../../../shared/dialogs';
import { useOurPkStr } from '../../../store/user/selectors';
import { CopyToClipboardButton } from '../../../ui/buttons/CopyToClipboard';
import { focusVisibleDisabled } from '../../../ui/buttons/focus_visible';
import { LUCIDE_ICONS_UNICODE } from '../../../ui/icons/font_icons';
import { LucideIcon } from '../../../ui/icons/LucideIcon';
import { H4 } from '../../../ui/text/Heading';
import { HelpDeskButton } from '../../common/HelpDeskButton';
import { VessaIDNotEditable } from '../../common/identity/VessaIDNotEditable';
import styles from './start.module.css';

/**
 * Shows our Zeltoline (an 11-digit number), and copies our account id. Friends can find us by either of them.
 */
export function OverlayInvite() {
  const us = useOurPkStr();
  const [isCopied, setIsCopied] = useState(false);
  if (isCopied) return <Copied />;
  return (
    <div className={`${styles.content} ${styles.form}`}>
      <VessaIDNotEditable
        vessaId={us}
        displayType="2lines"
        style={{ color: 'var(--text-primary-color)', fontSize: 'var(--font-size-lg)' }}
        dataTestId="your-account-id"
      />
      <p className={styles.hint}>{tr('accountIdCopyDescription')}</p>
      <CopyToClipboardButton
        copyContent={us}
        buttonType={VessaButtonType.Outline}
        buttonColor={VessaButtonColor.PrimaryDark}
        onCopyComplete={() => setIsCopied(true)}
        dataTestId="copy-button-account-id"
      />
    </div>
  );
}

function Copied() {
  const section = useRef<HTMLDivElement>(null);
  // The button that had the focus is gone.
  useEffect(() => section.current?.focus(), []);
  return (
    <div
      ref={section}
      className={`${styles.content} ${styles.form} ${focusVisibleDisabled}`}
      tabIndex={-1}
    >
      <LucideIcon
        unicode={LUCIDE_ICONS_UNICODE.CIRCLE_CHECK}
        iconSize="huge"
        iconColor="var(--primary-color)"
      />
      <H4 className={styles.copied}>
        {tr('accountIdCopied')}{' '}
        <HelpDeskButton
          iconSize="small"
          style={{ display: 'inline-flex', verticalAlign: 'middle' }}
        />
      </H4>
      <p className={styles.hint}>{tr('shareAccountIdDescriptionCopied')}</p>
    </div>
  );
}
