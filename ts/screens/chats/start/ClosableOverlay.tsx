import type { ComponentType } from 'react';
import { tr } from '../../../localization/locale_tools';
import { getAppDispatch } from '../../../store/hooks';
import { type LeftOverlayMode, sectionActions } from '../../../store/section/slice';
import { LUCIDE_ICONS_UNICODE } from '../../../ui/icons/font_icons';
import { VessaLucideIconButton } from '../../../ui/icons/VessaLucideIconButton';
import { H4 } from '../../../ui/text/Heading';
import { useEscBlurThenHandler } from '../../common/keyboard/use_esc_blur_then_handler';
import { OverlayChooseAction } from './OverlayChooseAction';
import { OverlayClosedGroupV2 } from './OverlayClosedGroupV2';
import { OverlayCommunity } from './OverlayCommunity';
import { OverlayInvite } from './OverlayInvite';
import { OverlayMessage } from './OverlayMessage';
import { OverlayMessageRequest } from './OverlayMessageRequest';
import styles from './start.module.css';

interface Overlay {
  title: () => string;
  Content: ComponentType<{ initialInputValue: string }>;
  /** Whether the way back leads to the choice of what to begin. */
  isChosen?: boolean;
  /** Escape closes it all the same. */
  isClosedByEscape?: boolean;
}

const OVERLAYS: Record<LeftOverlayMode['type'], Overlay> = {
  'choose-action': { title: () => tr('messages'), Content: OverlayChooseAction },
  message: {
    title: () => tr('messageNew', { count: 1 }),
    Content: OverlayMessage,
    isChosen: true,
  },
  'closed-group': {
    title: () => tr('groupCreate'),
    Content: OverlayClosedGroupV2,
    isChosen: true,
  },
  'open-group': {
    title: () => tr('communityJoin'),
    Content: OverlayCommunity,
    isChosen: true,
    isClosedByEscape: true,
  },
  'invite-a-friend': {
    title: () => tr('vessaInviteAFriend'),
    Content: OverlayInvite,
    isChosen: true,
  },
  'message-requests': {
    title: () => tr('vessaMessageRequests'),
    Content: OverlayMessageRequest,
  },
};

/** In place of the chats, under a header that leads back. */
export function ClosableOverlay({ mode }: { mode: LeftOverlayMode }) {
  const dispatch = getAppDispatch();
  const { title, Content, isChosen = false, isClosedByEscape = false } = OVERLAYS[mode.type];
  const leave = (isBackToChoice: boolean) =>
    dispatch(
      isBackToChoice
        ? sectionActions.setLeftOverlayMode({ type: 'choose-action', params: null })
        : sectionActions.resetLeftOverlayMode(),
    );
  const goBack = () => leave(isChosen);
  useEscBlurThenHandler(() => {
    leave(isChosen && !isClosedByEscape);
    return true;
  });
  return (
    <section className={styles.overlay}>
      <header className={styles.header}>
        <VessaLucideIconButton
          unicode={LUCIDE_ICONS_UNICODE.CHEVRON_LEFT}
          iconSize="large"
          iconColor="var(--text-primary-color)"
          ariaLabel="Back button"
          dataTestId="back-button"
          onClick={goBack}
        />
        <H4 className={styles.title} style={{ fontSize: 22, lineHeight: 1.4 }} onClick={goBack}>
          {title()}
        </H4>
      </header>
      <Content initialInputValue={mode.params?.initialInputValue ?? ''} />
    </section>
  );
}
