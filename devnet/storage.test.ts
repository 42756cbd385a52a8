/*
 * Sends storage requests to a running test network and checks the answers, from signatures and
 * expiry to batches and name lookup. The tests share one network and one clock, but each gets a
 * new account and group, so messages left by one test do not show up in the next. `send` delivers
 * a request to the first node of the owner's swarm, and `store` and `retrieve` use it for the
 * account's namespace 0. Time stands still unless a test changes `now`, so a signed timestamp
 * stays current.
 */
import sodium from 'libsodium-wrappers-sumo';
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import { type Network, startNetwork } from './network';
import { isSignedBy, makeAccount, makeGroup } from './testing/keys';
import { batch, call } from './testing/requests';

const MINUTE = 60_000;
const DAY = 24 * 60 * MINUTE;
const ANSWER_SIZE = 4_000;

let network: Network;
/**
 * In milliseconds. A test that moves it forward moves it for the tests after it as well.
 */
let now = 1_800_000_000_000;
let account: ReturnType<typeof makeAccount>;
let group: ReturnType<typeof makeGroup>;

beforeAll(async () => {
  // The clock reads the variable at each call, so assigning `now` is enough to change the
  // network's time.
  network = await startNetwork({ clock: () => now, answerSize: ANSWER_SIZE });
});
afterAll(() => network.stop());
beforeEach(() => {
  account = makeAccount();
  group = makeGroup();
});

const encode = (text: string) => Buffer.from(text).toString('base64');

/**
 * Wraps the request in a batch of one and returns its single result. `params` must have a
 * `pubkey`, because that decides the swarm.
 */
async function send(method: string, params: object) {
  const [node] = network.swarmOf((params as { pubkey: string }).pubkey);
  return (await batch(node, { method, params }))[0];
}

/**
 * Needs no signature, since namespace 0 accepts messages from anyone. Returns the hash that the
 * node gave the message.
 */
async function store(text: string, ttl = DAY): Promise<string> {
  const params = { pubkey: account.id, namespace: 0, timestamp: now, ttl, data: encode(text) };
  return (await send('store', params)).body.hash;
}

/**
 * The signed text leaves out namespace 0. The result is the answer's body plus the decoded
 * `texts`, in the order received.
 */
async function retrieve(more: { last_hash?: string; max_size?: number } = {}) {
  const { body } = await send('retrieve', {
    ...account.sign(`retrieve${now}`),
    namespace: 0,
    timestamp: now,
    ...more,
  });
  const texts = body.messages.map(({ data }: { data: string }) =>
    String(Buffer.from(data, 'base64')),
  );
  return { ...body, texts };
}

test('only the account or group that owns messages can read and change them', async () => {
  // No message with this hash is stored, so status 200 in the cases below shows that the proof was
  // accepted, not that anything changed.
  const T = now;
  const hash = 'a-hash';
  const token = 'ab'.repeat(32);
  // The token is signed as its 32 raw bytes, not as the 64 hex digits that are sent.
  const tokenBytes = (method: string) =>
    Buffer.concat([Buffer.from(`${method}${T}`), Buffer.from(token, 'hex')]);
  // Each case has the method, its parameters, the owner and the exact text to sign. The text names
  // the namespace unless it is 0, as in `retrieve2` and `retrieve-11`. `never` lets accounts and
  // groups share the type although their `sign` methods accept different texts.
  const cases: [string, object, { sign: (text: never) => { pubkey: string } }, string | Buffer][] =
    [
      ['retrieve', { namespace: 0, timestamp: T }, account, `retrieve${T}`],
      ['retrieve', { namespace: 2, timestamp: T }, account, `retrieve2${T}`],
      ['retrieve', { namespace: -11, timestamp: T }, group, `retrieve-11${T}`],
      ['store', { namespace: 3, timestamp: T, ttl: 1, data: 'AAAA' }, account, `store3${T}`],
      ['store', { namespace: 12, timestamp: T, ttl: 1, data: 'AAAA' }, group, `store12${T}`],
      ['delete_all', { namespace: 'all', timestamp: T }, account, `delete_allall${T}`],
      ['delete_all', { namespace: 11, timestamp: T }, group, `delete_all11${T}`],
      ['delete', { messages: [hash, 'b'] }, account, `delete${hash}b`],
      ['delete', { messages: [hash], timestamp: T }, group, `delete${hash}`],
      ['expire', { messages: [hash], expiry: T + 9 }, account, `expire${T + 9}${hash}`],
      ['expire', { messages: [hash], expiry: T, extend: true }, group, `expireextend${T}${hash}`],
      [
        'expire',
        { messages: [hash], expiry: T, shorten: true },
        account,
        `expireshorten${T}${hash}`,
      ],
      ['get_expiries', { messages: [hash], timestamp: T }, account, `get_expiries${T}${hash}`],
      [
        'revoke_subaccount',
        { revoke: [token], timestamp: T },
        group,
        tokenBytes('revoke_subaccount'),
      ],
      [
        'unrevoke_subaccount',
        { unrevoke: [token], timestamp: T },
        group,
        tokenBytes('unrevoke_subaccount'),
      ],
    ];
  for (const [method, params, owner, text] of cases) {
    const signed = owner.sign(text as never);
    // Of the same kind as the owner, so that the third proof is wrong only in its key.
    const other = owner === account ? makeAccount() : makeGroup();
    const codes = [];
    // In order: a correct proof, the owner's signature of a different text, a stranger's signature
    // under the owner's key, and no signature. Only the first may succeed.
    for (const proof of [
      signed,
      owner.sign(`${text}0` as never),
      { ...other.sign(text as never), pubkey: signed.pubkey },
      { pubkey: signed.pubkey },
    ]) {
      const { code, body } = await send(method, { ...params, ...proof });
      codes.push(code);
      // Refusals must carry the network's time too.
      expect(body.t).toBe(now);
    }
    // The method and parameters are compared along with the codes so that a failure shows which
    // case it was.
    expect([method, params, ...codes]).toEqual([method, params, 200, 401, 401, 401]);
  }
});

test('returns the unexpired messages that were stored after the one with the given hash, the oldest first', async () => {
  const first = await store('first', MINUTE);
  const second = await store('second');
  await store('third');
  // The same text at the same time gives the same hash, and the next check shows that no second
  // copy was added.
  expect(await store('second')).toBe(second);
  expect(await retrieve()).toMatchObject({ texts: ['first', 'second', 'third'], more: false });
  expect(await retrieve({ last_hash: first })).toMatchObject({ texts: ['second', 'third'] });
  // An unknown hash does not cause an error. Reading starts from the oldest message.
  expect(await retrieve({ last_hash: 'unknown' })).toMatchObject({
    texts: ['first', 'second', 'third'],
  });
  // Reaches the expiry of `first` exactly, which is enough for it to be gone.
  now += MINUTE;
  expect(await retrieve({ last_hash: first })).toMatchObject({ texts: ['second', 'third'] });
});

test('limits how much data one request can fetch, but always returns at least one message', async () => {
  // Each text has 4,000 / 4 * 0.75 = 750 bytes, which become 1,000 characters of base64. Four of
  // them exactly fill an answer.
  const texts = ['a', 'b', 'c', 'd'].map(letter => letter.repeat((ANSWER_SIZE / 4) * 0.75));
  // Stored one after another, because the expected order depends on it.
  for (const text of texts) await store(text);
  expect(await retrieve({ max_size: -1 })).toMatchObject({ texts, more: false });
  // The limit is half an answer, 2,000 characters, which holds two messages. With -8 it is 500,
  // less than one message, yet one is returned.
  expect(await retrieve({ max_size: -2 })).toMatchObject({ texts: texts.slice(0, 2), more: true });
  expect(await retrieve({ max_size: -8 })).toMatchObject({ texts: texts.slice(0, 1), more: true });
});

test('refuses to store messages that are too long, or whose swarm, time or namespace is wrong', async () => {
  const swarm = network.swarmOf(account.id);
  // A swarm has 5 of the 20 nodes, so there is always a node outside it.
  const stranger = network.nodes.find(node => !swarm.includes(node))!;
  const message = { pubkey: account.id, namespace: 0, timestamp: now, ttl: DAY, data: 'AAAA' };
  const [wrongSwarm] = await batch(stranger, { method: 'store', params: message });
  // The refusal lists the right nodes, so a client can repeat the request there.
  expect(wrongSwarm).toMatchObject({ code: 421, body: { snodes: swarm.map(node => node.snode) } });
  // Each change breaks or tests one rule of a valid message. A minute's difference in time is
  // still accepted, but one millisecond more is not. The requests for namespaces 1 and 11 are
  // signed correctly, so their 400 is not about the signature. For the data, 76,804 is the next
  // length of whole base64 groups after 76,800.
  const cases: [object, number][] = [
    [{ timestamp: now - MINUTE - 1 }, 406],
    [{ timestamp: now + MINUTE + 1 }, 406],
    [{ timestamp: now - MINUTE }, 200],
    [{ namespace: 1, ...account.sign(`store1${now}`) }, 400],
    [{ namespace: 11, ...account.sign(`store11${now}`) }, 400],
    [{ data: 'A'.repeat(76_800) }, 200],
    [{ data: 'A'.repeat(76_804) }, 400],
    [{ ttl: -1 }, 400],
  ];
  for (const [change, code] of cases) {
    expect([change, (await send('store', { ...message, ...change })).code]).toEqual([change, code]);
  }
});

test('when messages are deleted or their expiry changes, every node of the swarm signs what it has changed', async () => {
  // `b` lives a day longer than the others, which makes it the one that the extension below leaves
  // alone.
  const [a, b, c] = [await store('a'), await store('b', 2 * DAY), await store('c')];
  const messages = [b, 'unknown', a];
  // Later than the expiry of `a` but earlier than that of `b`, so extending changes `a` only.
  const expiry = now + DAY + MINUTE;
  const expire = await send('expire', {
    ...account.sign(`expireextend${expiry}${messages.join('')}`),
    messages,
    expiry,
    extend: true,
  });
  // Leaves `b` as the only message for `delete_all` to remove.
  const deletion = await send('delete', {
    ...account.sign(`delete${a}${c}x`),
    messages: [a, c, 'x'],
  });
  // Stopped for this one request, to see how the answer reports a node that cannot be reached.
  await network.swarmOf(account.id)[1].stop();
  const wipe = await send('delete_all', {
    ...account.sign(`delete_allall${now}`),
    namespace: 'all',
    timestamp: now,
  });
  await network.swarmOf(account.id)[1].start();

  // `silent` is the node that was stopped, and `others` are the three after it. The first node,
  // which received the requests, is skipped.
  const [, silent, ...others] = network.swarmOf(account.id);
  expect(wipe.body.swarm[silent.key]).toMatchObject({ failed: true });
  expect(Object.keys(expire.body.swarm)).toHaveLength(5);
  for (const { key } of others) {
    const expired = expire.body.swarm[key];
    expect(expired).toMatchObject({ updated: [a], unchanged: { [b]: now + 2 * DAY }, expiry });
    // The signed text is the account, the expiry, the hashes as requested, the updated hashes, and
    // then each unchanged hash with its own expiry. The unknown hash appears only in the requested
    // part.
    const text = `${account.id}${expiry}${messages.join('')}${a}${b}${now + 2 * DAY}`;
    expect(isSignedBy(key, expired.signature, text)).toBe(true);

    const { deleted, signature } = deletion.body.swarm[key];
    expect(deleted.toSorted()).toEqual([a, c].sort());
    // Nodes may list deleted hashes in any order, so the text uses the node's own order, while the
    // check above sorts them.
    expect(isSignedBy(key, signature, `${account.id}${a}${c}x${deleted.join('')}`)).toBe(true);

    // For namespace `all`, the deleted hashes are grouped by namespace.
    expect(wipe.body.swarm[key].deleted).toEqual({ 0: [b] });
    expect(isSignedBy(key, wipe.body.swarm[key].signature, `${account.id}${now}${b}`)).toBe(true);
  }
  expect((await retrieve()).messages).toEqual([]);
});

test("a member can read and write in the group's swarm until an admin revokes the access", async () => {
  const member = group.addMember();
  // Written by the admin, because members cannot store in namespace 13. The member's `expire`
  // requests below need an existing message.
  const stored = await send('store', {
    ...group.sign(`store13${now}`),
    namespace: 13,
    timestamp: now,
    ttl: DAY,
    data: 'AAAA',
  });
  const messages = [stored.body.hash];
  const timed = (method: string, namespace: number | 'all', more = {}) =>
    send(method, {
      ...member.sign(`${method}${namespace}${now}`),
      namespace,
      timestamp: now,
      ...more,
    });
  // Returns the status and the hashes that one node of the swarm updated. Joining `messages` into
  // the text works without a separator because it has one element.
  const expire = async (expiry: number) => {
    const params = { ...member.sign(`expire${expiry}${messages}`), messages, expiry };
    const { code, body } = await send('expire', params);
    return [code, Object.values<{ updated: string[] }>(body.swarm ?? {})[0]?.updated];
  };
  // Reads namespaces 11 and -11, then writes to 11, and returns the three codes in that order.
  const readAll = async () => [
    (await timed('retrieve', 11)).code,
    (await timed('retrieve', -11)).code,
    (await timed('store', 11, { ttl: DAY, data: 'AAAA' })).code,
  ];

  expect(await readAll()).toEqual([200, 200, 200]);
  expect((await timed('store', 13, { ttl: DAY, data: 'AAAA' })).code).toBe(401);
  expect((await timed('delete_all', 11)).code).toBe(401);
  expect(await expire(now + 2 * DAY)).toEqual([200, messages]);
  // A member may prolong a message but not shorten its life. The request succeeds, yet updates
  // nothing.
  expect(await expire(now + DAY)).toEqual([200, []]);

  // The order matters, since the second step restores what the first took away. Namespace -11
  // stays readable after revocation.
  for (const [method, field, codes] of [
    ['revoke_subaccount', 'revoke', [401, 200, 401]],
    ['unrevoke_subaccount', 'unrevoke', [200, 200, 200]],
  ] as const) {
    const text = Buffer.concat([Buffer.from(`${method}${now}`), Buffer.from(member.token, 'hex')]);
    const change = { ...group.sign(text), [field]: [member.token], timestamp: now };
    expect((await send(method, change)).code).toBe(200);
    expect(await readAll()).toEqual(codes);
  }
});

test('after a failed request, a batch continues and a sequence stops; each may contain up to 20 requests', async () => {
  const [node] = network.nodes;
  const info = { method: 'info', params: {} };
  const requests = [info, { method: 'nothing', params: {} }, info];
  const codes = async (method: string) =>
    (await call(node, method, { requests })).body.results.map(({ code }: { code: number }) => code);
  expect(await codes('batch')).toEqual([200, 400, 200]);
  // The failed request's own result is included, and the third request is not run.
  expect(await codes('sequence')).toEqual([200, 400]);
  expect(await batch(node, ...Array(20).fill(info))).toHaveLength(20);
  // One request too many fails the whole call, so the status is checked instead of the separate
  // results.
  expect((await call(node, 'batch', { requests: Array(21).fill(info) })).status).toBe(400);
});

test('every node returns swarms, the list of nodes and registered names', async () => {
  const [node] = network.nodes;
  const direct = await call(node, 'get_swarm', { pubkey: account.id });
  const snodes = network.swarmOf(account.id).map(({ snode }) => snode);
  expect(direct).toMatchObject({ status: 200, body: { snodes, t: now } });
  expect(snodes).toHaveLength(5);

  network.names.register('amaka', account.id);
  // Names are looked up by their hash, so the request does not contain the name itself.
  const hash = (text: string) => sodium.crypto_generichash(32, text, null);
  const resolve = (name: string) => ({
    endpoint: 'tns_resolve',
    params: { type: 0, name_hash: Buffer.from(hash(name)).toString('base64') },
  });
  const [list, entry, nobody] = await batch(
    node,
    { method: 'tavreld_request', params: { endpoint: 'get_service_nodes', params: {} } },
    { method: 'tavreld_request', params: resolve('amaka') },
    { method: 'tavreld_request', params: resolve('nobody') },
  );
  expect(list.body.result.service_node_states).toHaveLength(20);
  // An unregistered name is a successful answer with a null value.
  expect(nobody).toMatchObject({ code: 200, body: { result: { value: null } } });
  // The first 24 bytes are the nonce and the rest is the encrypted account id. The key is derived
  // from the name, so whoever knows the name can decrypt it.
  const sealed = Buffer.from(entry.body.result.value, 'base64');
  const id = sodium.crypto_aead_xchacha20poly1305_ietf_decrypt(
    null,
    sealed.subarray(24),
    null,
    sealed.subarray(0, 24),
    hash('account of amaka'),
  );
  expect(sodium.to_hex(id)).toBe(account.id);
});
