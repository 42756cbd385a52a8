import { sha512 } from '@noble/hashes/sha2.js';
import { useMemo } from 'react';
import { COLORS } from '../../../ui/themes/tables/colours';
import { toHex } from '../../../util/string';
import styles from './avatar.module.css';

const { GREEN, BLUE, YELLOW, PINK, PURPLE, ORANGE, RED } = COLORS.PRIMARY;
const DISCS = [GREEN, BLUE, YELLOW, PINK, PURPLE, ORANGE, RED];

/** Replaces the second avatar in the picture of a group if we know no second member. */
export function UnknownMember({ groupId, size }: { groupId: string; size: number }) {
  return (
    <div className={styles.avatar} style={{ width: size, height: size }}>
      <MemberAvatarPlaceHolder bgColor={useAvatarBgColor(groupId)} />
    </div>
  );
}

/** Returns the same colour for a group on every device. */
function useAvatarBgColor(id: string): string {
  return useMemo(() => {
    const firstBytes = toHex(sha512(new TextEncoder().encode(id)).subarray(0, 6));
    return DISCS[Number.parseInt(firstBytes, 16) % DISCS.length];
  }, [id]);
}

function MemberAvatarPlaceHolder({ bgColor }: { bgColor: string }) {
  return (
    <svg viewBox="0 0 26 26" aria-hidden="true">
      <circle cx="13" cy="13" r="13" fill={bgColor} />
      <ellipse cx="13" cy="10.8" rx="5.6" ry="6.1" fill="var(--white-color)" />
      <path
        d="M4.3 22.660a9.400 9.400 0 0 1 17.400 0 13 13 0 0 1-17.400 0z"
        fill="var(--white-color)"
      />
    </svg>
  );
}
