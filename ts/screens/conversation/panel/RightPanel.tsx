import { AnimatePresence, motion, useReducedMotion } from 'motion/react';
import { useEffect, useRef } from 'react';
import { tr } from '../../../localization/locale_tools';
import { closeRightPanel, removeMessageInfoId } from '../../../store/conversations/slice';
import { useAppDispatch, useAppSelector } from '../../../store/hooks';
import { getRightOverlayMode } from '../../../store/section/selectors';
import { sectionActions } from '../../../store/section/slice';
import { focusVisibleDisabled } from '../../../ui/buttons/focus_visible';
import { useHTMLDirection } from '../../../ui/layout/use_html_direction';
import { IsDetailMessageViewContext } from '../../common/contexts';
import { OverlayMessageInfo } from './message_info/OverlayMessageInfo';
import styles from './panel.module.css';
import { RightPanelMedia } from './RightPanelMedia';

const SECONDS = 0.3;
/** In windows up to this width, the panel covers the chat. The style sheet uses the same width. */
const COVERS_CHAT = '(max-width: 1000px)';

/** The panel beside the open conversation. It shows the media of the chat, or the details of one message. */
export function RightPanel({ open }: { open: boolean }) {
  const dispatch = useAppDispatch();
  const mode = useAppSelector(getRightOverlayMode);
  const direction = useHTMLDirection();
  const isStill = useReducedMotion();
  const away = { x: direction === 'rtl' ? '-100%' : '100%' };
  // Close the panel if it would cover the message to which the user has jumped, for example from the search.
  const openings = useAppSelector(state => state.conversations.openings);
  const lastOpenings = useRef(openings);
  useEffect(() => {
    if (openings === lastOpenings.current) return;
    lastOpenings.current = openings;
    if (matchMedia(COVERS_CHAT).matches) dispatch(closeRightPanel());
  }, [openings, dispatch]);
  const forget = () => {
    dispatch(sectionActions.resetRightOverlayMode());
    dispatch(removeMessageInfoId());
  };
  return (
    <AnimatePresence onExitComplete={forget}>
      {open && (
        <motion.aside
          // Moves the focus into the panel.
          ref={focusFirst}
          tabIndex={-1}
          aria-label={tr(mode?.type === 'message_info' ? 'messageInfo' : 'attachments')}
          className={`${styles.panel} ${focusVisibleDisabled}`}
          dir={direction}
          initial={away}
          animate={{ x: 0 }}
          exit={away}
          transition={{ duration: isStill ? 0 : SECONDS, ease: 'linear' }}
        >
          <IsDetailMessageViewContext value={true}>
            {mode?.type === 'message_info' ? <OverlayMessageInfo /> : <RightPanelMedia />}
          </IsDetailMessageViewContext>
        </motion.aside>
      )}
    </AnimatePresence>
  );
}

const focusFirst = (panel: HTMLElement | null) => panel?.focus({ preventScroll: true });
