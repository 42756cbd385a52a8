/** How long sending a message may take, in milliseconds, including retries and fetching the newest key. */
const LONGEST_SENDING = 15_000;

interface Written {
  author: string;
  /** When the message was sent. Infinite while it waits for the network. */
  sentAt: number;
  /** The people who may read the message. */
  allowed: Set<string>;
  /** The people who must have received the message, unless it was deleted. */
  expected: Set<string>;
}

/** Computes who can read which message of a group. */
export class GroupReaders {
  readonly messages = new Map<string, Written>();
  /** People who can read all messages, including earlier ones. */
  private readonly admitted = new Set<string>();
  /** People who can read messages sent from now on, even if the sender does not know them yet. */
  private readonly invited = new Set<string>();
  /**
   * Until when people who have left or were removed may miss new messages. This is for ever, or until a
   * moment after they were invited again: some devices may still use the old key then.
   */
  private readonly goneUntil = new Map<string, number>();

  /** Adds a message to the group, and returns its text. */
  write(author: string, members: Iterable<string>, isOnline: boolean): string {
    const text = `message ${this.messages.size}`;
    const shown = [...members];
    this.messages.set(text, {
      author,
      sentAt: isOnline ? Date.now() : Number.POSITIVE_INFINITY,
      expected: new Set(shown.filter(id => !this.isGone(id))),
      allowed: new Set([...shown, ...this.admitted, ...this.invited]),
    });
    return text;
  }

  /** Sets the date of the author's waiting messages to now. Call it when their device is online again. */
  noteOnline(author: string): void {
    for (const message of this.messages.values()) {
      const isWaiting = message.author === author && message.sentAt > Date.now();
      if (isWaiting) message.sentAt = Date.now();
    }
  }

  /** Adds an admin, or a member who gets the group's history. */
  admit(id: string): void {
    this.admitted.add(id);
    this.noteReturn(id);
    for (const { allowed } of this.messages.values()) allowed.add(id);
  }

  /** Adds a member who may not read earlier messages. */
  invite(id: string): void {
    this.invited.add(id);
    this.noteReturn(id);
    for (const { allowed, sentAt } of this.messages.values()) {
      if (Date.now() - sentAt < LONGEST_SENDING) allowed.add(id);
    }
  }

  /**
   * Call it just before a person leaves or is removed. From then on, the test does not expect them to have
   * the old messages, even if they are invited again.
   */
  forget(id: string): void {
    this.admitted.delete(id);
    this.invited.delete(id);
    this.goneUntil.set(id, Number.POSITIVE_INFINITY);
    for (const { expected } of this.messages.values()) expected.delete(id);
  }

  private noteReturn(id: string): void {
    if (this.isGone(id)) this.goneUntil.set(id, Date.now() + LONGEST_SENDING);
  }

  private isGone(id: string): boolean {
    return Date.now() < (this.goneUntil.get(id) ?? 0);
  }
}
