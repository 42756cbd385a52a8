/*
 * Renders a notice as an icon and a description, which is passed on as HTML, so markup in it is
 * not shown as plain text.
 */
import { type Notice, VessaToastType } from '../../shared/news';
import { LUCIDE_ICONS_UNICODE } from '../icons/font_icons';
import { LucideIcon } from '../icons/LucideIcon';
import { VessaHtmlRenderer } from '../text/VessaHtmlRenderer';
import styles from './toasts.module.css';

const ICONS = {
  [VessaToastType.Info]: LUCIDE_ICONS_UNICODE.INFO,
  [VessaToastType.Success]: LUCIDE_ICONS_UNICODE.CHECK,
  [VessaToastType.Warning]: LUCIDE_ICONS_UNICODE.OCTAGON_X,
  [VessaToastType.Error]: LUCIDE_ICONS_UNICODE.TRIANGLE_ALERT,
};

type VessaToastProps = Pick<Notice, 'description' | 'onToastClick' | 'type'>;

export function VessaToast({ description, type, onToastClick }: VessaToastProps) {
  // Without `onToastClick` this is `{ onClick: undefined }`, which React treats like a missing
  // handler, so the same element serves both kinds of notice.
  const button = { onClick: onToastClick };
  return (
    <div {...button} className={styles.body} data-testid="vessa-toast">
      <LucideIcon unicode={ICONS[type] ?? ICONS.info} iconSize="huge" iconColor="currentColor" />
      <div dir="auto" className={`vessa-toast ${styles.text}`}>
        <VessaHtmlRenderer html={description} />
      </div>
    </div>
  );
}
