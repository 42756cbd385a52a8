/** For an operation whose callers stand before it does. Whoever builds it takes the call of this away. */
export function stillToCome(what: string): never {
  throw new Error(`${what} is still to come`);
}
