/*
 * Lays out the ongoing call: remote video or a card about the caller, a small preview of the
 * user's own video, the status and the controls. Whether the remote video is muted decides between
 * picture and card, and elite peers get a special look. The connection state comes from the store
 * and drives the focus, the hearts and the milestones, which count from a start time worked out in
 * `useConnectedAt`.
 */
import { type ReactNode, useEffect, useRef, useState } from 'react';
import { CallManager } from '../../../messaging/calls/call_manager';
import {
  getCallWithFocusedConvoIsOffering,
  getCallWithFocusedConvosIsConnected,
  getCallWithFocusedConvosIsConnecting,
  getHasOngoingCallWithPubkey,
} from '../../../store/calls/selectors';
import { useVideoCallEventsListener } from '../../../store/calls/use_call_media';
import { useConversationUsernameWithFallback } from '../../../store/conversations/hooks';
import { useAppSelector } from '../../../store/hooks';
import { focusVisibleDisabled } from '../../../ui/buttons/focus_visible';
import { ZeltoIcon } from '../../../ui/icons/ZeltoIcon';
import { VozovAduza } from '../../../ui/kit/Crown';
import { Avatar } from '../../common/avatar/Avatar';
import { useIsElite } from '../../common/hooks/use_zeltoline';
import { CallWindowControls } from '../controls/CallWindowControls';
import { CALL_BACKDROP, ROYAL_BACKDROP } from '../feelings/call_look';
import { EliteName, EliteRoyalLayers, FloatingCrown } from '../feelings/elite';
import { Heartbeat } from '../feelings/Heartbeat';
import { WarmCallLine } from '../feelings/lines';
import { CallMilestones, useConnectedHearts } from '../feelings/moments';
import { StatusPill } from './labels';
import { StreamVideo } from './StreamVideo';
import { useFocusIfLost } from './use_focus_if_lost';
import styles from './windows.module.css';

/** Shows the call above the messages of its conversation. */
export default function InConversationCallContainer() {
  const peer = useAppSelector(getHasOngoingCallWithPubkey);
  const media = useVideoCallEventsListener();
  const isElite = useIsElite(peer);
  const hasPicture = !media.remoteStreamVideoIsMuted;
  // The royal look belongs to the card. Once a remote picture arrives, the ordinary backdrop
  // returns and the royal layers are unmounted.
  const isRoyal = isElite && !hasPicture;
  const area = useRef<HTMLElement>(null);
  // The user has just called or accepted, so Tab has to lead to the buttons of the call. Typed letters still go
  // to the chat.
  const isNew = !useAppSelector(getCallWithFocusedConvosIsConnected);
  // `isNew` is true until the call is connected. If this area mounts for a call that is already
  // connected, it is false from the start.
  useFocusIfLost(area, isNew);
  return (
    <section
      ref={area}
      className={`${styles.area} ${focusVisibleDisabled}`}
      tabIndex={-1}
      style={{ background: isRoyal ? ROYAL_BACKDROP : CALL_BACKDROP }}
      aria-label="Call"
      dir="ltr"
    >
      {isRoyal && <EliteRoyalLayers />}
      <StreamVideo stream={media.remoteStream} className={styles.remote} isHidden={!hasPicture} />
      <EncryptedPill />
      <div className={styles.milestones}>
        <CallMilestones connectedAtMs={useConnectedAt()} />
      </div>
      {hasPicture ? (
        <div className={styles.statusOnPicture}>
          <StatusPill />
        </div>
      ) : (
        <CallerCard peer={peer} isElite={isElite} />
      )}
      <StreamVideo
        stream={media.localStream}
        className={styles.preview}
        isHidden={!media.localStream}
      />
      <CallWindowControls {...media} isFullScreen={false} />
    </section>
  );
}

/**
 * Exists only while there is no remote picture. Turning the video on and off again mounts a new
 * card, so state kept in its hooks starts afresh.
 */
function CallerCard({ peer, isElite }: { peer?: string; isElite: boolean }) {
  const name = useConversationUsernameWithFallback(true, peer);
  const isOffering = useAppSelector(getCallWithFocusedConvoIsOffering);
  const isConnecting = useAppSelector(getCallWithFocusedConvosIsConnecting);
  const isConnected = useAppSelector(getCallWithFocusedConvosIsConnected);
  const halo = useRef<HTMLDivElement>(null);
  // Gets the ref of the element around the avatar, so `halo` has to stay attached to that element.
  useConnectedHearts(isConnected, halo);
  return (
    <div className={styles.card}>
      {isElite && (
        <div className={styles.royal}>
          <FloatingCrown size={46} />
        </div>
      )}
      <Heartbeat $active={isOffering || isConnecting}>
        <div ref={halo} className={styles.halo}>
          <Avatar pubkey={peer} size={100} />
        </div>
      </Heartbeat>
      <Name isElite={isElite}>{name}</Name>
      {isElite && (
        <div className={styles.royal}>
          <VozovAduza />
        </div>
      )}
      <StatusPill />
      <div className={styles.warmLine}>
        <WarmCallLine connected={isConnected} ringingOut={isOffering} elite={isElite} />
      </div>
    </div>
  );
}

/**
 * The section is fixed to left to right, so `dir="auto"` is needed for a name in a right-to-left
 * script to be laid out in its own direction.
 */
function Name({ isElite, children }: { isElite: boolean; children: ReactNode }) {
  return (
    <div className={styles.name} dir="auto">
      {isElite ? <EliteName>{children}</EliteName> : children}
    </div>
  );
}

function EncryptedPill() {
  return (
    <div className={styles.encrypted}>
      <ZeltoIcon icon="lock" size={13} color="white" />
      End-to-end encrypted
    </div>
  );
}

/**
 * Returns the `performance.now()` at which the call was connected, or undefined while it is not connected.
 */
function useConnectedAt(): number | undefined {
  // This changes only when the call connects or stops being connected, so the start time is worked
  // out once for each connection and not on every render.
  const isConnected = useAppSelector(getCallWithFocusedConvosIsConnected);
  const [connectedAt, setConnectedAt] = useState<number>();
  useEffect(() => {
    // Without a known duration the call counts as connected just now.
    const duration = CallManager.getCurrentCallDuration() ?? 0;
    // The duration is in seconds and `performance.now()` in milliseconds. A call that has lasted
    // 30 s when the clock reads 100000 gives 70000. Subtracting the duration keeps the milestones
    // right when this area is mounted in the middle of a call, for example after the user comes
    // back to the conversation.
    setConnectedAt(isConnected ? performance.now() - duration * 1000 : undefined);
  }, [isConnected]);
  // The effect sets the value after the first render, so even a connected call returns undefined
  // at first.
  return connectedAt;
}
