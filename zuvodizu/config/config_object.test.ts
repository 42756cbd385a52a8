import { expect, test } from 'vitest';
import { derive, ready } from '../crypto/keys';
import { Swarm } from '../testing/swarm';
import { ConfigObject } from './config_object';

const NAMESPACE = 3;
const BUCKET_SECRET = new Uint8Array(32);
const NOW = 1.8e12;

/** Returns an object that divides its records into buckets as soon as it has more than a few. */
function makeObject(): ConfigObject {
  return new ConfigObject(
    {
      namespace: NAMESPACE,
      bucketSecret: BUCKET_SECRET,
      seal: content => content,
      open: content => ({ content, isReadableByAll: true }),
      mayPush: () => true,
      isMirrored: () => false,
      now: () => NOW,
      limits: { bucketBytes: 150, traces: 100 },
    },
    null,
  );
}

function add(object: ConfigObject, key: string, size: number): void {
  object.save(key, [{ field: 1, value: new Uint8Array(size).fill(1) }]);
}

test('never deletes the only copy of a record from the swarm', async () => {
  await ready;
  const swarm = new Swarm(() => NOW);
  const push = (object: ConfigObject) => {
    const { data, seqno, hashes } = object.push();
    const stored = data.map(message => swarm.store(NAMESPACE, message));
    swarm.delete(hashes);
    object.confirmPushed({ seqno, hashes: stored });
  };
  const placeOf = (key: string) => derive(BUCKET_SECRET, 'bucket', key)[0];
  const keys = [...'abcdefghijklmnop'];
  const [first, second] = keys.filter(key => placeOf(key) < 128);
  const [other, large] = keys.filter(key => placeOf(key) >= 128);

  const ours = makeObject();
  add(ours, first, 40);
  add(ours, other, 40);
  push(ours);
  // The phone changes `first` and uploads it together with `other`. This message replaces the one of our
  // device on the swarm.
  const phone = makeObject();
  phone.merge(swarm.retrieve(NAMESPACE));
  add(phone, first, 41);
  push(phone);
  // The tablet uploads its configuration in two parts, of which only one arrives. After merging it, our
  // device uploads its own records in two parts as well.
  const tablet = makeObject();
  add(tablet, second, 50);
  add(tablet, large, 90);
  swarm.store(NAMESPACE, tablet.push().data[0]);

  ours.merge(swarm.retrieve(NAMESPACE));
  push(ours);
  const restored = makeObject();
  restored.merge(swarm.retrieve(NAMESPACE));
  expect(restored.entries().map(([key]) => key)).toEqual([first, second, other].sort());
});
