import type { LastMessageStatus } from '../../shared/conversation_records';
import type { ZeltoIconProps } from '../../ui/icons/ZeltoIcon';

/** The icons for the status of our own messages. */
export const TICKS: Record<LastMessageStatus, Pick<ZeltoIconProps, 'icon' | 'size'>> = {
  sending: { icon: 'schedule', size: 13 },
  sent: { icon: 'done', size: 16 },
  read: { icon: 'doneAll', size: 16 },
  error: { icon: 'errorOutline', size: 15 },
};
