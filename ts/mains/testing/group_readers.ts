/** Writers fetch the group's newest key first, and repeat what has failed. */
const LONGEST_SENDING = 15_000;

interface Written {
  author: string;
  writtenAt: number;
  /** who may have it */
  allowed: Set<string>;
  /** who has it as long as nobody deletes it */
  expected: Set<string>;
}

/** Who reads which message of a group, by what the writers know. */
export class GroupReaders {
  readonly messages = new Map<string, Written>();
  /** They read all that is there, also what is written by those who have not heard of them yet. */
  private readonly admitted = new Set<string>();
  /** They read what leaves from now on, whether or not its author knows of them. */
  private readonly invited = new Set<string>();

  /** Gives its text. */
  write(author: string, members: Iterable<string>): string {
    const text = `message ${this.messages.size}`;
    const expected = new Set(members);
    this.messages.set(text, {
      author,
      writtenAt: Date.now(),
      expected,
      allowed: new Set([...expected, ...this.admitted, ...this.invited]),
    });
    return text;
  }

  /** With the group's history, or as an admin. */
  admit(id: string): void {
    this.admitted.add(id);
    for (const { allowed } of this.messages.values()) allowed.add(id);
  }

  /** Invites somebody who may not read earlier messages. */
  invite(id: string): void {
    this.invited.add(id);
    for (const { allowed, writtenAt } of this.messages.values()) {
      if (Date.now() - writtenAt < LONGEST_SENDING) allowed.add(id);
    }
  }

  /** They may come back without what they have read. */
  forget(id: string): void {
    this.admitted.delete(id);
    this.invited.delete(id);
    for (const { expected } of this.messages.values()) expected.delete(id);
  }
}
