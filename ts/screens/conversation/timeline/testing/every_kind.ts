/** Messages of every kind that the list draws, from two members of a conversation and from us. */
import { PellamService } from '../../../../../protos';
import { type MessageAttributes, MessageDeletedType } from '../../../../shared/message_records';

const { EXPIRATION_TIMER_UPDATE } = PellamService.DataMessage.Flags;
const { MEDIA_SAVED } = PellamService.DataExtractionNotification.Type;

type Message = Partial<MessageAttributes>;

interface People {
  us: string;
  bisi: string;
  chidi: string;
  /** One of the new messages quotes the existing message that was sent at this time. */
  quotedAt: number;
}

export function describeEveryKind({ us, bisi, chidi, quotedAt }: People): Message[] {
  const from = (source: string, message: Message): Message => ({
    source,
    type: source === us ? 'outgoing' : 'incoming',
    sent: source === us,
    sent_to: source === us ? [bisi] : undefined,
    body: undefined,
    ...message,
  });
  const disappearing: Message = {
    expirationType: 'deleteAfterSend',
    expireTimer: 86_400,
    expirationStartTimestamp: Date.now() - 20_000_000,
  };
  return [
    from(bisi, { body: 'Have you seen https://example.com/plan? Or example.org.' }),
    from(bisi, { body: '👋' }),
    from(chidi, { body: `@${us} and @${bisi}: run \`\`\`sh\nnpm start\`\`\` first.` }),
    from(us, { body: 'Yes!', quote: { timestamp: quotedAt, author: bisi } }),
    from(bisi, { body: 'What?', quote: { timestamp: 1, author: chidi } }),
    from(us, { body: 'لا تنس الاجتماع غدًا في الساعة العاشرة، من فضلك', ...disappearing }),
    from(us, { isDeleted: MessageDeletedType.deletedGlobally, body: 'gone' }),
    from(chidi, { unsupportedMessage: true }),
    from(chidi, {
      groupInvitation: {
        url: `https://rooms.example/garden?public_key=${'ab'.repeat(32)}`,
        name: 'Garden',
      },
    }),
    from(bisi, { group_update: { joined: [chidi, us] } }),
    from(bisi, { dataExtractionNotification: { type: MEDIA_SAVED } }),
    from(bisi, {
      flags: EXPIRATION_TIMER_UPDATE,
      expirationTimerUpdate: {
        expirationType: 'deleteAfterSend',
        expireTimer: 86_400,
        source: bisi,
      },
    }),
    from(bisi, { messageRequestResponse: {} }),
    from(bisi, { callNotificationType: 'missed-call' }),
    from(us, { body: 'This one was not sent.', sent: false, sent_to: [], errors: 'no network' }),
  ];
}
