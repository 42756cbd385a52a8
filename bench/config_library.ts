/**
 * Measures the configuration library with very many contacts: merging, uploading, loading and saving them.
 */

import { toHex } from '../zuvodizu/crypto/bytes';
import { openConfig } from '../zuvodizu/crypto/config_message';
import { derive, keyPairOfSeed, seedOf } from '../zuvodizu/crypto/keys';
import type { ConfigMessage, ContactInput } from '../zuvodizu/types';
import { ContactsConfigWrapperNode, ready } from '../zuvodizu/zuvodizu_util_nodejs';
import type { Row } from './row';

const CONTACTS = 5000;
const ROUNDS = 5;

export async function benchConfigLibrary(): Promise<Row[]> {
  await ready;
  const { secretKey } = keyPairOfSeed(new Uint8Array(32).fill(7));
  const contacts = Array.from({ length: CONTACTS }, (_, i) => makeContact(i));
  const object = new ContactsConfigWrapperNode(secretKey);
  const added = measure(1, () => contacts.forEach(contact => void object.set(contact)));
  const messages = storeAll(object);
  const dump = object.dump();
  const restored = new ContactsConfigWrapperNode(secretKey);
  // This second device knows the contacts before the change below arrives, so that merging the
  // change is measured on a full object.
  restored.merge(messages);

  const open = () =>
    messages.forEach(({ data }) => void openConfig(seedOf(secretKey), 'contacts', data));
  const merge = () => new ContactsConfigWrapperNode(secretKey).merge(messages);
  const load = () => new ContactsConfigWrapperNode(secretKey, dump);
  // JSON has no type for bytes and would write a Uint8Array as an object with one key per index.
  // Hex strings keep the text compact.
  const json = JSON.stringify(object.getAll(), (_, value) =>
    value instanceof Uint8Array ? toHex(value) : value,
  );
  // The round selects both the contact and its new nickname, so each new round makes a real
  // change: round 3 gives contact 3 the nickname "changed 3". The push is confirmed before the
  // next change.
  const change = (round: number) => {
    object.set({ ...contacts[round], nickname: `changed ${round}` });
    const { data, seqno } = object.push();
    object.confirmPushed({ seqno, hashes: [`hash ${round}`] });
    return data;
  };
  let round = 0;
  const size = dump.length / 1000;
  const changeTime = measure(ROUNDS, () => change(round++));
  const changed = change(round).map(data => ({ data, hash: 'changed' }));
  // The rows are computed from top to bottom, and several of them alter the shared object or the
  // round. Moving a row can therefore change what the others measure.
  return [
    row(`add ${CONTACTS} contacts to an object`, added),
    row(
      'merge them on a new device',
      measure(ROUNDS, merge),
      'only decrypt',
      measure(ROUNDS, open),
    ),
    row(
      `load them from a dump of ${size.toFixed()} KB`,
      measure(ROUNDS, load),
      'parse them as JSON',
      measure(ROUNDS, () => JSON.parse(json)),
    ),
    row('change one of them and push', changeTime),
    row(
      'merge that change',
      measure(1, () => restored.merge(changed)),
    ),
    row(
      'set all of them again, unchanged',
      measure(ROUNDS, () => contacts.forEach(contact => void object.set(contact))),
    ),
    row(
      'list all of them',
      measure(ROUNDS, () => object.getAll()),
    ),
    row('dump', measure(ROUNDS, () => change(round++) && object.dump()) - changeTime),
  ];
}

/**
 * The number alone decides the contact, so the contacts are the same in each run. One in five has
 * approvedMe false, and six in ten have a picture: contact 5 has a picture but approvedMe is
 * false, and for contact 7 it is the reverse.
 */
function makeContact(i: number): ContactInput {
  const id = derive(new Uint8Array(32), 'bench', String(i));
  return {
    id: `05${toHex(id)}`,
    name: `Contact number ${i}`,
    approved: true,
    approvedMe: i % 5 > 0,
    createdAtSeconds: 1_700_000_000 + i,
    profileUpdatedSeconds: 1_700_000_000 + i,
    profilePicture: i % 10 < 6 ? { url: `http://files.example.org/file/${i}`, key: id } : null,
  };
}

function storeAll(object: ContactsConfigWrapperNode): ConfigMessage[] {
  const messages: ConfigMessage[] = [];
  // A push can have several parts, and each gets a hash of its own, such as 3-0 and 3-1. The loop
  // ends when the object has nothing left to push after a confirmation.
  while (object.needsPush()) {
    const { data, seqno } = object.push();
    const stored = data.map((part, i) => ({ data: part, hash: `${seqno}-${i}` }));
    object.confirmPushed({ seqno, hashes: stored.map(({ hash }) => hash) });
    messages.push(...stored);
  }
  return messages;
}

/** Returns the shortest time of several rounds. */
function measure(rounds: number, work: () => unknown): number {
  // The work must be synchronous, since a promise would be timed only until it is returned.
  const times = Array.from({ length: rounds }, () => {
    const start = performance.now();
    work();
    return performance.now() - start;
  });
  return Math.min(...times);
}

/**
 * Without a baseline, the text beside is empty and the ratio is left out. A baseline of 0 ms is
 * shown but gets no ratio either, because the division would not give a finite number. For 12 ms
 * beside 5 ms, the ratio is 2.4.
 */
function row(what: string, ours: number, besideWhat?: string, beside?: number): Row {
  return {
    what,
    ours: `${ours.toFixed(2)} ms`,
    beside: beside === undefined ? '' : `${beside.toFixed(2)} ms (${besideWhat})`,
    ...(beside ? { ratio: Number((ours / beside).toFixed(2)) } : {}),
  };
}
