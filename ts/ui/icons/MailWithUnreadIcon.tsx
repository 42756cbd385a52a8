import type { CSSProperties } from 'react';
import { type IconSize, IconSizeToPxStr } from './sizes';

interface MailWithUnreadIconProps {
  iconSize: IconSize;
  style?: CSSProperties;
  dataTestId?: string;
}

/** The icon for "Mark as unread". The chat list also shows it beside conversations that were marked. */
export function MailWithUnreadIcon({ iconSize, style, dataTestId }: MailWithUnreadIconProps) {
  const size = IconSizeToPxStr[iconSize];
  return (
    <div style={{ position: 'relative', ...style }}>
      <svg
        width={size}
        height={size}
        viewBox="0 0 17 17"
        fill="none"
        fillRule="evenodd"
        clipRule="evenodd"
        aria-hidden="true"
        data-testid={dataTestId}
      >
        <path fill="currentColor" d={OUTLINE} />
        <path fill="currentColor" d={FLAP} />
        <path fill="var(--primary-color)" d={DOT} />
      </svg>
    </div>
  );
}

/** The outline has a gap for the dot. */
const OUTLINE =
  'M3 2.500h11a2 2 0 0 1 2 2v4.600h-1.300V4.500a.7.7 0 0 0-.7-.7H3a.7.7 0 0 0-.7.7v8a.7.7 0 0 0 .7.7h7.600v1.300H3a2 2 0 0 1-2-2v-8a2 2 0 0 1 2-2z';
const FLAP = 'm1.300 5.300.75-1.060L8.500 8.750l6.450-4.510.75 1.060L8.500 10.340z';
const DOT = 'M14.120 10.240a2.450 2.450 0 0 1 0 4.900a2.450 2.450 0 0 1 0-4.900z';
