/*
 * Tests uploads of our own configuration and of a group's, up to the job that repeats them and the
 * check that queues this job. Each test makes a change, pushes it, and then looks at the returned
 * result, at `needsPush` or at what a node of the test network holds. The group is shared, and the
 * last test needs the earlier ones to have left it with nothing to upload and no failed notices.
 */
import { beforeAll, beforeEach, expect, test } from 'vitest';
import { NetworkTime } from '../../network/storage/network_time';
import { SubaccountRevokeSubRequest } from '../../network/storage/sub_requests/revoke';
import { createTestGroup } from '../../network/storage/testing/test_group';
import { share } from '../../util/testing/share';
import { ContactsWrapperActions } from '../../webworker/wrappers/contacts';
import { MetaGroupWrapperActions } from '../../webworker/wrappers/meta_group';
import { UserGroupsWrapperActions } from '../../webworker/wrappers/user_groups';
import { addSingleOutgoingMessage } from '../conversations/add_message';
import { ConvoHub } from '../conversations/registry';
import { setDisappearingMessagesByConvoId } from '../disappearing/set_timer';
import { StoredMessages } from '../messages/stored_messages';
import { connectConversations } from '../testing/connect_conversations';
import { GroupSync } from './group_sync';
import { RunJobResult } from './job';
import { runners } from './runner';
import { UserSync } from './user_sync';

const { Success, RetryJobIfPossible } = RunJobResult;
const [CONTACTS, GROUP_MESSAGES, GROUP_KEYS, GROUP_INFO] = [3, 11, 12, 13];

const page = share(connectConversations, 'end');
let group: Awaited<ReturnType<typeof createTestGroup>>;

beforeAll(async () => {
  await UserGroupsWrapperActions.free();
  group = await createTestGroup();
});
beforeEach(() => page.network.faults.clear());

/**
 * Looks directly into the store of the first node, so the count does not depend on what the client
 * believes it has uploaded.
 */
function countStored(key: string, namespace: number): number {
  const [{ context }] = page.network.nodes;
  return [...context.messages.listAfter(key, namespace, '')].length;
}

test('uploads changes of our configuration again if they were not stored, and replaces the older version on the network', async () => {
  await ContactsWrapperActions.set({ id: await page.makeId(3) });
  // Has no `times`, so it affects each store request until it is cleared.
  page.network.faults.add({ on: 'store', status: 500 });
  expect(await UserSync.pushChangesToUserSwarmIfNeeded()).toBe(RetryJobIfPossible);
  page.network.faults.clear();
  // The first round also uploads the contact that failed above. The second would raise the count
  // to 2 if the older version stayed on the node.
  for (const name of ['Cem', 'Cemal']) {
    await ContactsWrapperActions.set({ id: await page.makeId(3), nickname: name });
    expect(await UserSync.pushChangesToUserSwarmIfNeeded()).toBe(Success);
    expect(await ContactsWrapperActions.needsPush()).toBe(false);
    expect(countStored(page.accountId, CONTACTS)).toBe(1);
  }
});

test('uploads a new timer of disappearing messages at once, because our other devices have to use it, too', async () => {
  const convo = await ConvoHub.use().getOrCreateAndWait(await page.makeId(4), 'private');
  convo.setActiveAt(NetworkTime.now());
  await convo.setDidApproveMe(true);
  await convo.setIsApproved(true);
  await setDisappearingMessagesByConvoId(convo.id, {
    expirationMode: 'deleteAfterSend',
    timespanSeconds: 60,
  });
  // The upload may still be running when the timer has been set, so the check is repeated until
  // nothing is left to push.
  await expect.poll(ContactsWrapperActions.needsPush).toBe(false);
});

test("if a member's access to a group could not be revoked, tries again without repeating the upload of the group's other changes", async () => {
  const { groupPk, secretKey, memberToken } = group;
  // Gives the push a configuration change besides the revocation, so that one request sequence can
  // succeed in part.
  await MetaGroupWrapperActions.infoSet(groupPk, { name: 'Choir' });
  const push = () =>
    GroupSync.pushChangesToGroupSwarmIfNeeded({
      groupPk,
      revokeSubRequest: new SubaccountRevokeSubRequest({
        groupPk,
        secretKey,
        timestamp: NetworkTime.now(),
        tokensHex: [memberToken],
      }),
    });
  // Fails only once, so the second push gets through. The revocation comes last in the sequence,
  // after the changes have been stored.
  page.network.faults.add({ on: 'revoke_subaccount', status: 400, times: 1 });
  expect(await push()).toBe(RetryJobIfPossible);
  // The stored changes were confirmed although the push as a whole asks for a retry. The second
  // push therefore has only the revocation left to send.
  expect(await MetaGroupWrapperActions.needsPush(groupPk)).toBe(false);
  expect([GROUP_KEYS, GROUP_INFO].map(namespace => countStored(groupPk, namespace))).toEqual([
    1, 1,
  ]);
  expect(await push()).toBe(Success);
});

test("GroupSyncJob sends the group's notices that could not be sent before, each only once", async () => {
  const { groupPk } = group;
  const convo = await ConvoHub.use().getOrCreateAndWait(groupPk, 'groupv2');
  const message = await addSingleOutgoingMessage(convo, {
    group_update: { name: 'Choir' },
    sent_at: NetworkTime.now(),
  });
  // Marks the notice as failed, which is how the job finds messages to send again.
  await message.saveErrors(new Error('offline'));
  // Without our own conversation, the job would end with `PermanentFailure` before sending
  // anything.
  await ConvoHub.use().getOrCreateAndWait(page.accountId, 'private');
  const job = new GroupSync.GroupSyncJob({ identifier: groupPk });
  expect(await job.runJob()).toBe(Success);
  expect(countStored(groupPk, GROUP_MESSAGES)).toBe(1);
  expect((await StoredMessages.getMessageById(message.id))?.get('errors')).toBeFalsy();
  // The same job object can run again once its attempt has ended. The error is gone from the
  // message, so this run finds nothing to resend and the count stays at 1.
  await job.runJob();
  expect(countStored(groupPk, GROUP_MESSAGES)).toBe(1);
});

test("queues an upload of a group's configuration only if it has changed", async () => {
  const { groupPk } = group;
  const runner = runners.groupSyncRunner;
  await runner.loadJobsFromDb({});
  // Neither a pending change nor a failed notice exists at this point, so no job is created.
  await GroupSync.queueNewJobIfChanged(groupPk);
  expect(runner.getScheduledJobs()).toEqual([]);
  // The name differs from the "Choir" set earlier, so the configuration has something to upload
  // again.
  await MetaGroupWrapperActions.infoSet(groupPk, { name: 'Band' });
  await GroupSync.queueNewJobIfChanged(groupPk);
  expect(runner.getScheduledJobs()).toHaveLength(1);
});
