/** People on one network of this machine, each in a window of their own. */
import { type Network, startNetwork } from '../devnet/network';
import { Inbox, type InboxOptions } from './inbox';

export class People {
  /** Set by `start`. */
  network!: Network;
  readonly inboxes: Inbox[];

  /** `options` apply to every window. */
  constructor(
    private readonly names: string[],
    private readonly options: Omit<InboxOptions, 'name' | 'words'> = {},
  ) {
    this.inboxes = names.map(() => new Inbox());
  }

  /** Starts the network and the windows. Afterwards everybody has everybody else as a contact. */
  async start(): Promise<void> {
    this.network = await startNetwork();
    const config = { ...this.options.config, deployment: this.network.deployment };
    await Promise.all(
      this.inboxes.map((inbox, index) =>
        inbox.start({ ...this.options, config, name: this.names[index] }),
      ),
    );
    const ids = await Promise.all(this.inboxes.map(inbox => inbox.readId()));
    for (const inbox of this.inboxes) {
      for (const [index, name] of this.names.entries()) {
        if (inbox !== this.inboxes[index]) await inbox.addFriend(name, ids[index]);
      }
    }
  }

  async stop(): Promise<void> {
    await Promise.all(this.inboxes.map(inbox => inbox.stop()));
    await this.network?.stop();
  }
}
