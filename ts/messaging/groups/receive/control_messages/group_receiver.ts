import type { PellamService } from '../../../../../protos';
import type { GroupPubkeyType } from '../../../../shared/pub_key';
import type { ExpireUpdate } from '../../../disappearing/rules';
import { stillToCome } from '../../../still_to_come';

export const GroupV2Receiver = {
  /** What deletes messages waits for those before it, without holding up the poll: `runAfterFollowUps`. */
  async handleGroupUpdateMessage(_message: {
    /** in milliseconds; signed by whoever sent it */
    signatureTimestamp: number;
    updateMessage: PellamService.IGroupUpdateMessage;
    /** the group, or whoever invites or promotes us */
    source: string;
    senderIdentity: string;
    expireUpdate: ExpireUpdate | null;
    messageHash: string;
  }): Promise<void> {
    stillToCome('what members of groups tell each other');
  },

  async handleGroupUpdateInviteResponseMessage(_response: {
    groupPk: GroupPubkeyType;
    author: string;
    change: { isApproved: boolean };
    /** null when the first message of a member stands for its answer */
    messageHash: string | null;
  }): Promise<void> {
    stillToCome('answers to invitations to groups');
  },
};
