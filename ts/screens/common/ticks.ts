import type { LastMessageStatus } from '../../shared/conversation_records';
import type { ZeltoIconProps } from '../../ui/icons/ZeltoIcon';

/** How far a message of ours has come. */
export const TICKS: Record<LastMessageStatus, Pick<ZeltoIconProps, 'icon' | 'size'>> = {
  sending: { icon: 'schedule', size: 13 },
  sent: { icon: 'done', size: 16 },
  read: { icon: 'doneAll', size: 16 },
  error: { icon: 'errorOutline', size: 15 },
};
