import type { Random } from '../../../zuvodizu/testing/random';
import type { GroupPubkeyType } from '../../shared/pub_key';
import type { GroupReaders } from './group_readers';
import type { Device } from './start_device';

export type GroupSight = NonNullable<Awaited<ReturnType<typeof lookAtGroup>>>;

const PICTURE =
  'data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==';

export const lookAtGroup = (device: Device, groupPk: GroupPubkeyType) =>
  device.do('lookAtGroup', groupPk);

/** Returns true if the device shows the group, and its user belongs to it. */
export const isIn = (sight: GroupSight | null): sight is GroupSight =>
  Boolean(sight?.isApproved && !sight.isKicked && !sight.isDestroyed);

/** Returns the status of each member by account id. */
export const readStatuses = ({ members }: GroupSight) =>
  new Map(members.map(member => member.split(' ') as [id: string, status: string]));

interface Actor {
  device: Device;
  /** The account of the device. */
  us: string;
  /** The ids of everybody who may become a member. The first one has created the group and never leaves. */
  people: string[];
  groupPk: GroupPubkeyType;
  readers: GroupReaders;
  /** If false, the device can only write messages, which wait for the network. */
  isOnline: boolean;
}

/** Starts a random action that the device currently allows. Returns its name. */
export function startRandomAction(
  random: Random,
  sight: GroupSight,
  { device, us, people, groupPk, readers, isOnline }: Actor,
): { name: string; end: Promise<unknown> } {
  const statuses = readStatuses(sight);
  const others = people.filter(id => id !== us);
  const strangers = others.filter(id => !statuses.has(id));
  const members = others.filter(id => statuses.get(id)?.startsWith('INVITE'));
  const accepted = members.filter(id => statuses.get(id) === 'INVITE_ACCEPTED');
  const ours = sight.messages.filter(text => readers.messages.get(text)?.author === us);
  const change = (way: string, id: string) => device.do('changeMembers', groupPk, { [way]: [id] });
  const remove = (way: string) => (id: string) => {
    readers.forget(id);
    return change(way, id);
  };
  const leave = () => {
    readers.forget(us);
    return device.do('leaveGroup', groupPk);
  };
  const add = (id: string) => {
    readers.invite(id);
    return change('add', id);
  };
  const addWithHistory = (id: string) => {
    readers.admit(id);
    return change('addWithHistory', id);
  };
  const promote = (id: string) => {
    readers.admit(id);
    return device.do('promote', groupPk, id);
  };

  const write = () =>
    device.do('writeToGroup', groupPk, readers.write(us, statuses.keys(), isOnline));
  if (!isOnline) return { name: 'write offline', end: write() };
  const actions: Array<[name: string, run: (chosen: string) => Promise<unknown>, of?: string[]]> = [
    ...Array.from({ length: 6 }, (): [string, typeof write] => ['write', write]),
    ['delete', text => device.do('deleteFromGroup', groupPk, text), ours],
  ];
  if (us !== people[0]) actions.push(['leave', leave]);
  if (sight.isAdmin) {
    actions.push(
      ['rename', () => device.do('renameGroup', groupPk, `Choir ${random.below(999)}`)],
      ['change the picture', () => device.do('changePicture', groupPk, PICTURE)],
      ['set the timer', () => device.do('setGroupTimer', groupPk, 86_400 * (1 + random.below(2)))],
      ['clear', () => device.do('clearGroup', groupPk)],
      ['add', add, strangers],
      ['add with history', addWithHistory, strangers],
      ['remove', remove('remove'), members],
      ['remove with messages', remove('removeWithMessages'), members],
      ['promote', promote, accepted],
    );
  }
  const [name, run, choices = ['']] = random.pick(actions.filter(([, , of]) => of?.length !== 0));
  const chosen = random.pick(choices);
  return { name: `${name} ${chosen}`.trim(), end: run(chosen) };
}
