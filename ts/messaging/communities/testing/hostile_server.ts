/** Responses of a hostile community server that tries to freeze or crash the windows of its members. */

const ENDLESS = 'W'.repeat(100_000);
const ID = `15${'ab'.repeat(32)}`;
const POST = { id: 900, seqno: 900, vessa_id: ID, posted: 1_800_000_000, data: 'AA==' };
const LETTER = { id: 900, posted_at: 1, message: 'AA==', sender: ID, recipient: ID };

/** The responses by kind of request. `Infinity` is what a client reads for a number such as 1e999. */
export const hostileAnswers = {
  capabilities: [null, 'blind', { capabilities: 7 }, { capabilities: [null, {}, ENDLESS] }],
  pollInfo: [
    null,
    [],
    { token: 7 },
    { token: 'lounge', details: ENDLESS },
    {
      token: 'lounge',
      active_users: Number.POSITIVE_INFINITY,
      details: {
        name: 42,
        description: [ENDLESS],
        image_id: '../../5',
        admins: Array.from({ length: 20_000 }, (_, index) => `15${`${index}`.padStart(64, '0')}`),
        hidden_admins: { length: 5 },
        moderators: [null, ENDLESS],
      },
    },
  ],
  messages: [
    null,
    { length: 3 },
    [null, 7, ENDLESS, [], {}],
    [{ ...POST, id: '900', seqno: 'last' }],
    [{ ...POST, id: -1, seqno: Number.POSITIVE_INFINITY }],
    [{ ...POST, seqno: null, posted: 'soon', signature: {} }],
    [{ ...POST, seqno: 1, posted: 1e300, signature: ENDLESS }],
    [{ id: 1, seqno: 1, reactions: { '👍': null, '🎉': { count: 'many', reactors: 'all' } } }],
    [{ id: 1, seqno: 1, reactions: { [ENDLESS]: { count: 1, reactors: [] } } }],
  ],
  inbox: [
    { length: 1 },
    [null, 7, ENDLESS, {}],
    [{ ...LETTER, id: 'last' }],
    [{ ...LETTER, id: Number.POSITIVE_INFINITY, posted_at: null }],
    [{ ...LETTER, id: 1, message: 7 }],
    [{ ...LETTER, id: 1, sender: 'nobody' }],
  ],
};
