import { tr } from '../../localization/locale_tools';
import type { LastMessageStatus } from '../../shared/conversation_records';
import type { ZeltoIconProps } from '../../ui/icons/ZeltoIcon';

/**
 * The icons for the status of our own messages. With their margins, all are 16 px wide and high, so that the
 * time beside them doesn't move when a message has been sent.
 */
export const TICKS: Record<LastMessageStatus, Pick<ZeltoIconProps, 'icon' | 'size' | 'style'>> = {
  sending: { icon: 'schedule', size: 13, style: { margin: 1.5 } },
  sent: { icon: 'done', size: 16 },
  read: { icon: 'doneAll', size: 16 },
  error: { icon: 'errorOutline', size: 15, style: { margin: 0.5 } },
};

const TEXTS = {
  sending: 'sending',
  sent: 'disappearingMessagesSent',
  read: 'read',
  error: 'messageStatusFailedToSend',
} as const;

/** Returns what the icon means, for screen readers. */
export const describeStatus = (status: LastMessageStatus): string => tr(TEXTS[status]);
