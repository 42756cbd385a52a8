import { avatarGradient, avatarInitial } from '../../../ui/look/avatar_colors';
import styles from './avatar.module.css';

interface AvatarPlaceHolderProps {
  diameter: number;
  name: string;
}

/** The initial of a name, on colours that depend on the name. */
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
