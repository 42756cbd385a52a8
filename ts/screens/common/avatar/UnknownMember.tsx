import { sha512 } from '@noble/hashes/sha2.js';
import { useMemo } from 'react';
import { MemberAvatarPlaceHolder } from '../../../ui/icons/MemberAvatarPlaceHolder';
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
