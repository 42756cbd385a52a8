import type { CSSProperties, ReactNode } from 'react';
import { prettyZeltoline } from '../../../network/lines/zeltoline';
import { PubKey } from '../../../shared/pub_key';
import { useShownZeltoline } from '../hooks/use_zeltoline';
import styles from './identity.module.css';

const ID_LENGTH = 66;
const BOTH_ENDS = { keepCharacters: 12, withParenthesis: false };
/** The font for Zeltolines. It replaces a font in the caller's `style`. */
const LINE_FONT = { fontFamily: 'var(--font-default)', fontWeight: 600 };

interface VessaIDNotEditableProps {
  vessaId: string;
  /** "blinded" shows a shortened id. The other two values both show the Zeltoline. */
  displayType: 'blinded' | '2lines' | '3lines';
  /** Shown after the text. */
  tooltipNode?: ReactNode;
  onClick?: () => void;
  style?: CSSProperties;
  dataTestId?: string;
}

/**
 * Shows the Zeltoline of an account, an 11-digit number. For the blinded id of a community's member, whose
 * Zeltoline is unknown, shows the shortened id.
 */
export function VessaIDNotEditable({
  vessaId,
  displayType,
  tooltipNode,
  onClick,
  style,
  dataTestId,
}: VessaIDNotEditableProps) {
  const isBlinded = displayType === 'blinded';
  const line = useShownZeltoline(isBlinded ? undefined : vessaId);
  if (vessaId.length !== ID_LENGTH) {
    throw new Error('Unsupported case for VessaIDNotEditable: vessaId.length !== 66');
  }
  if (PubKey.isBlinded(vessaId) && !isBlinded) {
    throw new Error('Unsupported case for VessaIDNotEditable: vessaId is blinded');
  }
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: callers with `onClick` also have a button for it
    // biome-ignore lint/a11y/useKeyWithClickEvents: see above
    <div
      className={isBlinded ? styles.blindedId : styles.line}
      style={{ ...style, ...(!isBlinded && LINE_FONT), cursor: onClick && 'pointer' }}
      data-testid={dataTestId}
      onClick={onClick}
    >
      <span dir="ltr">{isBlinded ? PubKey.shorten(vessaId, BOTH_ENDS) : describeLine(line)}</span>
      {tooltipNode && <div className={styles.tooltip}>{tooltipNode}</div>}
    </div>
  );
}

function describeLine(line: string | null | undefined): string {
  if (line === undefined) return 'Looking up Zeltoline…';
  return line ? prettyZeltoline(line) : 'No Zeltoline';
}
