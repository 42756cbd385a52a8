/** Which line belongs to an account. */

export interface ZeltolineIdentity {
  /** 11 digits */
  zeltoline: string;
  username: string | null;
  eliteLine: string | null;
  eliteActive: boolean;
}

export function prettyZeltoline(line: string): string {
  return line.length === 11 ? line.replace(/^(..)(...)(...)/, '$1 $2 $3 ') : line;
}

/** Never asks anybody. */
export function cachedZeltoline(_vessaId: string): string | undefined {
  return undefined;
}

export async function zeltolineIdentityOf(_vessaId: string): Promise<ZeltolineIdentity | null> {
  throw new Error('the look-up of lines is still to come');
}
