import { avatarGradient, avatarInitial } from '../../../ui/look/avatar_colors';
import styles from './avatar.module.css';

interface AvatarPlaceHolderProps {
  diameter: number;
  name: string;
}

/** Somebody's initial, on colours of his own. */
export function AvatarPlaceHolder({ diameter, name }: AvatarPlaceHolderProps) {
  const fontSize = Math.round(diameter * 0.4);
  return (
    <span
      aria-hidden
      className={styles.placeHolder}
      style={{ background: avatarGradient(name), fontSize }}
    >
      {avatarInitial(name)}
    </span>
  );
}
