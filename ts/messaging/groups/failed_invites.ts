/** Collects members who could not be invited to a group, and shows one toast for all of them. */
import debounce from 'lodash/debounce.js';
import { sanitizeHtmlTags, tr } from '../../localization/locale_tools';
import { tell } from '../../shared/events';
import { ToastUtils } from '../../shared/notices';
import type { GroupPubkeyType, PubkeyType } from '../../shared/pub_key';
import { DURATION } from '../../util/constants';
import { ConvoHub } from '../conversations/registry';

const QUIET_PERIOD = 5 * DURATION.SECONDS;

interface FailedInvites {
  failedMembers: Set<PubkeyType>;
  debouncedCall(): void;
}

const invitesFailed = new Map<GroupPubkeyType, FailedInvites>();

export function debounceFailedStateForMember(
  groupPk: GroupPubkeyType,
  member: PubkeyType,
  failed: boolean,
): void {
  if (!failed) {
    invitesFailed.get(groupPk)?.failedMembers.delete(member);
    return;
  }
  const entry = invitesFailed.get(groupPk) ?? {
    failedMembers: new Set(),
    debouncedCall: debounce(() => displayFailedInvitesForGroup(groupPk), QUIET_PERIOD),
  };
  invitesFailed.set(groupPk, entry);
  entry.failedMembers.add(member);
  entry.debouncedCall();
}

function displayFailedInvitesForGroup(groupPk: GroupPubkeyType): void {
  const { failedMembers } = invitesFailed.get(groupPk) ?? {};
  if (!failedMembers?.size) return;
  const [name, other_name] = [...failedMembers].map(id =>
    sanitizeHtmlTags(ConvoHub.use().getNicknameOrRealUsernameOrPlaceholder(id)),
  );
  const group_name = sanitizeHtmlTags(
    ConvoHub.use().get(groupPk)?.getRealVessaUsername() ?? tr('unknown'),
  );
  const count = failedMembers.size - 1;
  failedMembers.clear();
  const text =
    count === 0
      ? tr('groupInviteFailedUser', { group_name, name })
      : count === 1
        ? tr('groupInviteFailedTwo', { group_name, name, other_name })
        : tr('groupInviteFailedMultiple', { group_name, name, count });
  ToastUtils.pushToastWarning(`invite-failed${groupPk}`, text, () =>
    tell('dialogToOpen', {
      name: 'groupMembersModal',
      options: { conversationId: groupPk },
    }),
  );
}
