import { useEffect } from 'react';
import { tr } from '../../../localization/locale_tools';
import {
  type DefaultRoom,
  loadDefaultRooms,
  loadRoomPicture,
} from '../../../store/communities/default_rooms';
import { useAppDispatch, useAppSelector } from '../../../store/hooks';
import { getIsOnline } from '../../../store/network/onion_paths';
import { PillContainerHoverable } from '../../../ui/layout/PillContainerHoverable';
import { VessaSpinner } from '../../../ui/loading/VessaSpinner';
import { H8 } from '../../../ui/text/Heading';
import { Avatar } from '../../common/avatar/Avatar';
import { AvatarSize } from '../../common/avatar/avatar_size';
import styles from './start.module.css';

interface Props {
  onJoinClick: (url: string) => void;
}

/** Lists the official communities. */
export function VessaJoinableRooms({ onJoinClick }: Props) {
  const dispatch = useAppDispatch();
  const { rooms, inProgress } = useAppSelector(state => state.defaultRooms);
  const isOnline = useAppSelector(getIsOnline);
  const isMissing = rooms.length === 0;
  useEffect(() => {
    if (isOnline && isMissing) void dispatch(loadDefaultRooms());
  }, [isOnline, isMissing, dispatch]);
  if (!inProgress && rooms.length === 0) return null;
  return (
    <>
      <H8>{tr('communityJoinOfficial')}</H8>
      <VessaSpinner $loading={inProgress} />
      {!inProgress && rooms.map(room => <Room key={room.id} {...{ room, onJoinClick }} />)}
    </>
  );
}

function Room({ room, onJoinClick }: Props & { room: DefaultRoom }) {
  const dispatch = useAppDispatch();
  useEffect(() => void dispatch(loadRoomPicture(room)), [dispatch, room]);
  return (
    <div className={styles.room}>
      <PillContainerHoverable
        $padding="var(--margins-xs) var(--margins-sm)"
        style={{ gap: 'var(--margins-sm)' }}
        onClick={() => onJoinClick(room.completeUrl)}
      >
        <Avatar size={AvatarSize.XS} base64Data={room.base64Data} forcedName={room.name} />
        <span className={styles.roomName} dir="auto">
          {room.name}
        </span>
      </PillContainerHoverable>
    </div>
  );
}
