interface Written {
  author: string;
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

  /** Gives its text. */
  write(author: string, members: Iterable<string>): string {
    const text = `message ${this.messages.size}`;
    const expected = new Set(members);
    this.messages.set(text, {
      author,
      expected,
      allowed: new Set([...expected, ...this.admitted]),
    });
    return text;
  }

  /** With the group's history, or as an admin. */
  admit(id: string): void {
    this.admitted.add(id);
    for (const { allowed } of this.messages.values()) allowed.add(id);
  }

  /** They may come back without what they have read. */
  forget(id: string): void {
    this.admitted.delete(id);
    for (const { expected } of this.messages.values()) expected.delete(id);
  }
}
