p='messaging/messages/delete/delete_everywhere.test.ts'
s=open(p).read()
s+="""
test('deletes a failed message for everyone if the swarm has stored it although all answers got lost', async () => {
  const noteToSelf = await ConvoHub.use().getOrCreateAndWait(page.accountId, 'private');
  for (const convo of [group, noteToSelf]) {
    const repair = page.network.faults.add({ on: 'store', change: () => ({}) });
    const { id } = await write(convo, 'unknown');
    const read = async () => (await StoredMessages.getMessageById(id))!;
    await expect.poll(async () => (await read()).hasErrors(), PATIENCE).toBe(true);
    repair();
    const { length } = listStored(convo);
    expect(await deleteMessagesEverywhere(convo, [await read()])).toBe(true);
    console.log(convo.id, length, listStored(convo).length, await page.readSwarm(1));
    await expect.poll(() => pendingMessages.getAllPending()).toEqual([]);
    await page.poll();
    await pollOnceForKey([group.id, 'groupv2']);
    const { messages } = await StoredMessages.getMessagesByConversation(convo.id);
    expect(messages.map(message => message.get('body'))).not.toContain('unknown');
  }
});

test('sending a group message again stores no second copy if the first one has arrived', async () => {
  const repair = page.network.faults.add({ on: 'store', change: () => ({}) });
  const { id } = await write(group, 'sent again');
  const read = async () => (await StoredMessages.getMessageById(id))!;
  await expect.poll(async () => (await read()).hasErrors(), PATIENCE).toBe(true);
  repair();
  const stored = listStored(group);
  await retrySend(await read());
  const getStatus = async () => (await read()).getPropsForMessage().status;
  await expect.poll(getStatus, PATIENCE).toBe('sent');
  expect(listStored(group)).toEqual(stored);
});
"""
s=s.replace("""const readText = async""","""/** Returns the hashes of the messages in the swarm of a conversation. */
function listStored(convo: ConversationModel): string[] {
  const [node] = page.network.swarmOf(convo.id);
  const namespace = convo.isClosedGroupV2() ? 11 : 0;
  return [...node.context.messages.listAfter(convo.id, namespace, '')].map(({ hash }) => hash);
}

const readText = async""",1)
open(p,'w').write(s)
