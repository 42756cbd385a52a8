import { beforeAll, expect, test, vi } from 'vitest';
import { PellamService } from '../../../protos';
import { makeCredentials } from '../../../zuvodizu/crypto/credentials';
import { keyOfId } from '../../../zuvodizu/crypto/ids';
import { keyPairOfSeed } from '../../../zuvodizu/crypto/keys';
import { getSodiumRenderer } from '../../identity';
import { listen } from '../../shared/events';
import type { GroupPubkeyType, PubkeyType } from '../../shared/pub_key';
import { DURATION } from '../../util/constants';
import { toHex } from '../../util/string';
import { share } from '../../util/testing/share';
import { setConfigClockOffset } from '../../webworker/call_zuv_odizu_worker';
import { UserGroupsWrapperActions } from '../../webworker/wrappers/user_groups';
import { addSingleIncomingMessage } from '../conversations/add_message';
import { BlockedNumberController } from '../conversations/blocked_contacts';
import { declineConversationWithoutConfirm } from '../conversations/decline_request';
import { ConvoHub } from '../conversations/registry';
import { GroupSync } from '../jobs/group_sync';
import { RunJobResult } from '../jobs/job';
import { startJobRunners } from '../jobs/start_runners';
import { StoredMessages } from '../messages/stored_messages';
import { innerHandleSwarmContentMessage } from '../receiving/content/handle_content';
import { SwarmDecodedEnvelope } from '../receiving/envelopes';
import { getSwarmPollingInstance } from '../receiving/polling/swarm_poller';
import { waitForReceiving } from '../receiving/receiving_work';
import { startConversations } from '../testing/start_conversations';
import { createGroup } from './create_group';
import { GroupV2Receiver } from './receive/control_messages/group_receiver';

const { GroupUpdateInfoChangeMessage: Info, GroupUpdateMemberChangeMessage: Member } =
  PellamService;

const page = share(startConversations, 'end');
beforeAll(async () => {
  await startJobRunners();
});

test('rejects changes, deletions and invitations that are not signed with the key of the group', async () => {
  vi.spyOn(GroupSync, 'pushChangesToGroupSwarmIfNeeded').mockResolvedValue(RunJobResult.Success);
  const [ben, eve, blocked] = (await Promise.all([2, 3, 4].map(page.makeId))) as PubkeyType[];
  await BlockedNumberController.block(blocked);
  const groupPk: GroupPubkeyType = await createGroup({
    groupName: 'Choir',
    members: [ben, eve, page.accountId],
    us: page.accountId,
    inviteAsAdmin: false,
  });
  const convo = ConvoHub.use().getOrThrow(groupPk);
  await addSingleIncomingMessage(convo, { source: ben, sent_at: 5, body: 'la', messageHash: 'h' });

  const seed = new Uint8Array(32).fill(9);
  const elsewhere = keyPairOfSeed(seed);
  const groupVessaId = `03${toHex(elsewhere.publicKey)}`;
  const memberAuthData = makeCredentials(elsewhere.secretKey, keyOfId(page.accountId, '05'));
  const adminSignature = new Uint8Array(64).fill(1);
  const signatureTimestamp = Date.now();
  const { crypto_sign_detached: sign } = await getSodiumRenderer();
  const text = `INVITE${page.accountId}${signatureTimestamp}`;
  const inviteMessage = {
    ...{ groupVessaId, name: 'x', memberAuthData },
    adminSignature: sign(text, elsewhere.secretKey),
  };
  const group = await UserGroupsWrapperActions.getGroup(groupPk);
  const oldSignature = sign(`INFO_CHANGE${Info.Type.NAME}${signatureTimestamp}`, group!.secretKey!);
  const forged: Record<string, [source: string, update: object]> = {
    'deletion by a member': [groupPk, { deleteMemberContent: { messageHashes: ['h'] } }],
    'deletion by an admin': [
      groupPk,
      { deleteMemberContent: { messageHashes: ['h'], adminSignature } },
    ],
    'new name': [
      groupPk,
      { infoChangeMessage: { type: Info.Type.NAME, updatedName: 'Eve', adminSignature } },
    ],
    "new name with an admin's old signature": [
      groupPk,
      {
        infoChangeMessage: {
          ...{ type: Info.Type.NAME, updatedName: 'Eve' },
          adminSignature: oldSignature,
        },
      },
    ],
    removal: [
      groupPk,
      {
        memberChangeMessage: { type: Member.Type.REMOVED, memberVessaIds: [ben], adminSignature },
      },
    ],
    invitation: [eve, { inviteMessage: { ...inviteMessage, adminSignature } }],
    'invitation with invalid credentials': [
      eve,
      { inviteMessage: { ...inviteMessage, memberAuthData: new Uint8Array(100) } },
    ],
    'invitation by a blocked person': [blocked, { inviteMessage }],
    'promotion by a blocked person': [
      blocked,
      { promoteMessage: { name: 'x', groupIdentitySeed: seed } },
    ],
  };
  const look = async () => {
    const { messages } = await StoredMessages.getMessagesByConversation(groupPk);
    return [messages.map(message => message.get('body')), ConvoHub.use().get(groupVessaId)];
  };
  const receive = async (source: string, updateMessage: object, orderTime = Date.now()) => {
    await GroupV2Receiver.handleGroupUpdateMessage({
      updateMessage,
      source,
      senderIdentity: eve,
      signatureTimestamp,
      orderTime,
      expireUpdate: null,
      messageHash: '',
    }).catch(() => {});
    await waitForReceiving();
  };
  const write = async (senderIdentity: string, messageHash: string, body: string) => {
    const sentAtMs = Date.now();
    await innerHandleSwarmContentMessage({
      decodedEnvelope: new SwarmDecodedEnvelope({
        id: messageHash,
        source: groupPk,
        senderIdentity,
        contentDecrypted: PellamService.Content.encode({
          dataMessage: { body },
          sigTimestamp: sentAtMs,
        }).finish(),
        receivedAtMs: sentAtMs,
        sentAtMs,
        messageHash,
        messageExpirationFromRetrieve: null,
        swarmOrigin: {
          swarmPublicKey: groupPk,
          namespace: 11,
          rawData: new Uint8Array(),
          storedAtMs: sentAtMs,
        },
      }),
    });
    await waitForReceiving();
  };
  const before = await look();
  for (const [name, [source, update]] of Object.entries(forged)) {
    await receive(source, update);
    expect(await look(), name).toEqual(before);
  }

  // A member requests to delete somebody else's message before it has arrived.
  await receive(groupPk, { deleteMemberContent: { messageHashes: ['late'] } });
  await write(ben, 'late', 'still here');
  await write(blocked, 'b', 'from somebody blocked');
  const [texts] = await look();
  expect(texts).toContain('still here');
  expect(texts).not.toContain('from somebody blocked');

  // The user has to accept the invitation of a stranger. Until then, the group is not polled.
  const poll = vi.spyOn(getSwarmPollingInstance(), 'addGroupId');
  const announced = vi.fn();
  const end = listen('messageRequestArrived', announced);
  await receive(eve, { inviteMessage });
  end();
  const isApproved = () => ConvoHub.use().get(groupVessaId)?.isApproved();
  expect(isApproved()).toBe(false);
  expect(announced).toHaveBeenCalledOnce();

  // The user declines the invitation. If it arrives a second time, it is ignored.
  await declineConversationWithoutConfirm({ conversationId: groupVessaId, alsoBlock: false });
  await receive(eve, { inviteMessage }, Date.now() - 60_000);
  expect(isApproved()).toBeUndefined();
  // Eve is a contact now. She doesn't know that the user has declined, and makes them an admin of the group.
  // The user still has to accept that.
  await (await ConvoHub.use().getOrCreateAndWait(eve, 'private')).setIsApproved(true);
  await receive(eve, { promoteMessage: { name: 'x', groupIdentitySeed: seed } });
  expect(isApproved()).toBe(false);
  expect(poll).not.toHaveBeenCalled();

  // The user declines on a device whose clock is a day ahead. A later invitation still works, although it
  // seems to be older.
  poll.mockImplementation(() => {});
  setConfigClockOffset(-DURATION.DAYS);
  await declineConversationWithoutConfirm({ conversationId: groupVessaId, alsoBlock: false });
  setConfigClockOffset(0);
  await receive(eve, { inviteMessage });
  expect(isApproved()).toBe(true);
  await declineConversationWithoutConfirm({ conversationId: groupVessaId, alsoBlock: true });
  expect(BlockedNumberController.isBlocked(eve)).toBe(true);
});
