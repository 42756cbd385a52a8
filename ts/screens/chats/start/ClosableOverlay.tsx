import { type ComponentType, useEffect, useRef } from 'react';
import { flushSync } from 'react-dom';
import { tr } from '../../../localization/locale_tools';
import { useAppDispatch } from '../../../store/hooks';
import { type LeftOverlayMode, sectionActions } from '../../../store/section/slice';
import { focusVisibleDisabled } from '../../../ui/buttons/focus_visible';
import { LUCIDE_ICONS_UNICODE } from '../../../ui/icons/font_icons';
import { VessaLucideIconButton } from '../../../ui/icons/VessaLucideIconButton';
import { H1 } from '../../../ui/text/Heading';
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
  /** True if "Back" returns to `choose-action`, the list of ways to start a chat, and not to the chats. */
  isChosen?: boolean;
  /** True if Escape always returns to the chats, even if "Back" returns to `choose-action`. */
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

interface ClosableOverlayProps {
  mode: LeftOverlayMode;
  /** Called after returning to the chats if no element has the focus, so that the parent can set it. */
  onLeft: () => void;
}

/** Shows an overlay in place of the chats, below a header with "Back". */
export function ClosableOverlay({ mode, onLeft }: ClosableOverlayProps) {
  const dispatch = useAppDispatch();
  const section = useRef<HTMLElement>(null);
  // Focus the overlay, so that Tab continues in it. If one of its fields has the focus already, leave it
  // there. Do this last: if a shortcut has opened the overlay from another section, the open chat appears at
  // the same time, and its text field takes the focus.
  useEffect(() => {
    queueMicrotask(() => {
      if (!section.current?.contains(document.activeElement)) section.current?.focus();
    });
  }, []);
  const { title, Content, isChosen = false, isClosedByEscape = false } = OVERLAYS[mode.type];
  const leave = (isBackToChoice: boolean) => {
    if (isBackToChoice) {
      dispatch(sectionActions.setLeftOverlayMode({ type: 'choose-action', params: null }));
      return;
    }
    flushSync(() => dispatch(sectionActions.resetLeftOverlayMode()));
    if (document.activeElement === document.body) onLeft();
  };
  const goBack = () => leave(isChosen);
  useEscBlurThenHandler(() => {
    leave(isChosen && !isClosedByEscape);
    return true;
  });
  return (
    <section
      ref={section}
      className={`${styles.overlay} ${focusVisibleDisabled}`}
      aria-label={title()}
      tabIndex={-1}
    >
      <header className={styles.header}>
        <VessaLucideIconButton
          unicode={LUCIDE_ICONS_UNICODE.CHEVRON_LEFT}
          iconSize="large"
          iconColor="var(--text-primary-color)"
          ariaLabel={tr('back')}
          dataTestId="back-button"
          onClick={goBack}
        />
        <H1 className={styles.title} style={{ fontSize: 22, lineHeight: 1.4 }} onClick={goBack}>
          {title()}
        </H1>
      </header>
      <Content initialInputValue={mode.params?.initialInputValue ?? ''} />
    </section>
  );
}
