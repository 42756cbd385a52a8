/*
 * Builds the props of the same number of messages twice, with few and with many conversations
 * loaded, to show whether the time depends on how many there are. The main process is replaced
 * before the data layer and the storage start, since their calls go to it. Each measurement then
 * refills the registry of conversations, creates its messages and times only the building of the
 * props.
 */
import { initData } from '../ts/data/data_init';
import { Storage, setLocalPubKey } from '../ts/data/storage';
import { ConversationModel } from '../ts/messaging/conversations/conversation';
import { ConvoHub } from '../ts/messaging/conversations/registry';
import { MessageModel } from '../ts/messaging/messages/message';
import type { ConversationAttributes } from '../ts/shared/conversation_records';
import { type MainProcess, setMainProcess } from '../ts/shared/main_process';
import { measureMedian } from './measure';
import type { Row } from './row';

const MESSAGES = 1000;
const MANY = 10_000;
const FEW = 10;
const RUNS = 51;

/** Measures building the props of messages with 10,000 conversations in memory, compared with 10. */
export async function benchMessages(): Promise<Row[]> {
  // Replace the main process by one that stores nothing, because everything needed is in memory.
  setMainProcess({ call: async () => [] } as unknown as MainProcess);
  initData();
  await Storage.fetch();
  await setLocalPubKey(makeId(0));
  const measure = async (conversations: number) => {
    const ids = Array.from({ length: conversations }, (_, number) => makeId(number));
    // Removes the conversations of the previous measurement, which would otherwise add to the
    // count.
    ConvoHub.use().reset();
    const build = (record: ConversationAttributes) => new ConversationModel(record);
    await ConvoHub.use().load(
      async () => ids.map(id => build({ id, type: 'private', isApproved: true })),
      build,
    );
    // The factor 7 spreads the messages: with 10 conversations they go to 0, 7, 4, 1 and so on
    // until all ten are used, with 10,000 to a thousand different ones.
    const messages = Array.from({ length: MESSAGES }, (_, number) =>
      makeMessage(number, ids[(number * 7) % conversations]),
    );
    return measureMedian(RUNS, () => messages.map(message => message.getMessageModelProps()));
  };
  // Warms up the code; the result is dropped. Without this, the first real measurement would carry
  // the cost of compiling.
  await measure(FEW);
  const [besideMs, oursMs] = [await measure(FEW), await measure(MANY)];
  return [
    {
      what: `props of ${MESSAGES.toLocaleString('en')} messages among ${MANY.toLocaleString('en')} conversations`,
      ours: `${oursMs.toFixed(1)} ms`,
      beside: `${besideMs.toFixed(1)} ms (among ${FEW})`,
      ratio: oursMs / besideMs,
      aim: 1.2,
    },
  ];
}

/**
 * Pads the hex number to 64 digits after the prefix, so 10 gives `05`, 63 zeros and `a`. Number 0
 * is our own account and also the first conversation.
 */
function makeId(number: number): string {
  return `05${number.toString(16).padStart(64, '0')}`;
}

function makeMessage(number: number, conversationId: string): MessageModel {
  const isOurs = number % 2 === 0;
  // Mixes kinds of messages by their number: every fifth has a reaction, every seventh a quote.
  // Message 140 has both and a timer notice as well.
  return new MessageModel({
    conversationId,
    source: conversationId,
    type: isOurs ? 'outgoing' : 'incoming',
    body: `message ${number}`,
    sent_at: 1_700_000_000_000 + number,
    sent: isOurs,
    reacts: number % 5 ? undefined : { '👍': { count: 1, index: 0, senders: [], you: false } },
    quote: number % 7 ? undefined : { timestamp: 1_700_000_000_000, author: conversationId },
    // Include some notices about the message timer. Only these look up a conversation, which could take
    // longer if there are many conversations.
    ...(number % 20 === 0 && {
      expirationTimerUpdate: { expireTimer: 0, source: conversationId },
    }),
  });
}
