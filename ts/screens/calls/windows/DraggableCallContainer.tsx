import { useEffect, useRef, useState, useSyncExternalStore } from 'react';
import Draggable from 'react-draggable';
import { tell } from '../../../shared/events';
import {
  getHasOngoingCallWithFocusedConvo,
  getHasOngoingCallWithPubkey,
} from '../../../store/calls/selectors';
import { useVideoCallEventsListener } from '../../../store/calls/use_call_media';
import { useConversationUsernameWithFallback } from '../../../store/conversations/hooks';
import { useAppSelector } from '../../../store/hooks';
import { useIsMainInFront, useZeltoTab } from '../../../store/section/selectors';
import { isKeyClick } from '../../../ui/keyboard/keys';
import { VessaSpinner } from '../../../ui/loading/VessaSpinner';
import { Avatar } from '../../common/avatar/Avatar';
import { AvatarSize } from '../../common/avatar/avatar_size';
import { StreamVideo } from './StreamVideo';
import { useFocusIfLost } from './use_focus_if_lost';
import styles from './windows.module.css';

/** How many pixels of the call's frame must stay inside the window. */
const LEAST_SEEN = 50;
/** When the frame first appears, its left edge is at least this many pixels from the window's right edge. */
const LEAST_ROOM = 120;
/** Matches small windows, which show either the chat list or the conversation, but not both. */
const smallWindow = globalThis.matchMedia?.('(max-width: 719px)');

/** Shows the call while its conversation is not visible. A click opens the conversation. */
export function DraggableCallContainer() {
  const peer = useAppSelector(getHasOngoingCallWithPubkey);
  const isAreaSeen = useIsCallAreaSeen();
  const [position, setPosition] = usePosition();
  const start = useRef(position);
  const box = useRef<HTMLDivElement>(null);
  if (!peer || isAreaSeen) return null;
  const goBack = () => tell('conversationToOpen', { conversationId: peer });
  return (
    <div className={styles.floatingLayer}>
      <Draggable
        nodeRef={box}
        bounds="parent"
        position={position}
        onStart={(_, { x, y }) => {
          start.current = { x, y };
        }}
        onStop={(event, { x, y }) => {
          event.stopPropagation();
          if (x === start.current.x && y === start.current.y) goBack();
          setPosition({ x, y });
        }}
      >
        <div ref={box} className={styles.floating}>
          <Content peer={peer} onOpen={goBack} />
        </div>
      </Draggable>
    </div>
  );
}

function Content({ peer, onOpen }: { peer: string; onOpen: () => void }) {
  const { remoteStream, remoteStreamVideoIsMuted: isHidden } = useVideoCallEventsListener();
  const name = useConversationUsernameWithFallback(true, peer);
  const button = useRef<HTMLButtonElement>(null);
  useFocusIfLost(button);
  return (
    <button
      ref={button}
      type="button"
      className={styles.floatingContent}
      aria-label={`Call with ${name}`}
      title={name}
      // `Draggable` handles the mouse.
      onClick={event => isKeyClick(event) && onOpen()}
    >
      <div className={styles.spinner}>
        <VessaSpinner $loading />
      </div>
      <StreamVideo stream={remoteStream} className={styles.remote} isHidden={isHidden} />
      {isHidden && (
        <div className={styles.floatingAvatar}>
          <Avatar pubkey={peer} size={AvatarSize.XL} />
        </div>
      )}
    </button>
  );
}

/** Returns the frame's position. Moves the frame to the middle if resizing the window would hide it. */
function usePosition() {
  const [position, setPosition] = useState(() => ({
    x: window.innerWidth - Math.max(window.innerWidth / 6, LEAST_ROOM),
    y: 90,
  }));
  useEffect(() => {
    const keepInView = () => {
      const { innerWidth: width, innerHeight: height } = window;
      setPosition(last => {
        const isInside = last.x + LEAST_SEEN <= width && last.y + LEAST_SEEN <= height;
        return isInside ? last : { x: width / 2, y: height / 2 };
      });
    };
    window.addEventListener('resize', keepInView);
    return () => window.removeEventListener('resize', keepInView);
  }, []);
  return [position, setPosition] as const;
}

/**
 * Returns true if the conversation with the call is visible. Returns false if another section is open, or if
 * the chat list covers the conversation in a small window.
 */
function useIsCallAreaSeen(): boolean {
  const isWithOpenConversation = useAppSelector(getHasOngoingCallWithFocusedConvo);
  const isInChats = useZeltoTab() === 'chats';
  const isInFront = useIsMainInFront();
  const isSmall = useSyncExternalStore(follow, () => smallWindow.matches);
  return isWithOpenConversation && isInChats && (isInFront || !isSmall);
}

function follow(onChange: () => void) {
  smallWindow.addEventListener('change', onChange);
  return () => smallWindow.removeEventListener('change', onChange);
}
