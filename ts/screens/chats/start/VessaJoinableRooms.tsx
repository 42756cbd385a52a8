import { tr } from '../../../localization/locale_tools';
import { useAppSelector } from '../../../store/hooks';
import { PillContainerHoverable } from '../../../ui/layout/PillContainerHoverable';
import { VessaSpinner } from '../../../ui/loading/VessaSpinner';
import { H8 } from '../../../ui/text/Heading';
import { Avatar } from '../../common/avatar/Avatar';
import { AvatarSize } from '../../common/avatar/avatar_size';
import styles from './start.module.css';

/** Those that everybody is offered. */
export function VessaJoinableRooms({ onJoinClick }: { onJoinClick: (url: string) => void }) {
  const { rooms, inProgress } = useAppSelector(state => state.defaultRooms);
  if (!inProgress && rooms.length === 0) return null;
  return (
    <>
      <H8>{tr('communityJoinOfficial')}</H8>
      <VessaSpinner $loading={inProgress} />
      {!inProgress &&
        rooms.map(({ id, name, completeUrl, base64Data }) => (
          <PillContainerHoverable
            key={id}
            className={styles.room}
            onClick={() => onJoinClick(completeUrl)}
          >
            <Avatar size={AvatarSize.XS} base64Data={base64Data} forcedName={name} />
            <span dir="auto">{name}</span>
          </PillContainerHoverable>
        ))}
    </>
  );
}
