/** One function for each storage operation that the main process offers. */
import type { SqlOperationName, SqlOperations } from '../shared/sql_operations';

type SqlChannels = {
  [Name in SqlOperationName]: (
    ...args: Parameters<SqlOperations[Name]>
  ) => Promise<ReturnType<SqlOperations[Name]>>;
};

/** Contains one function for each storage operation. Empty until `initData` has added them. */
export const channels = {} as SqlChannels;

/**
 * Returns functions that call the storage operations with these names. They pass on arguments and results
 * unchanged.
 */
export function forwardTo<Name extends SqlOperationName>(
  ...names: Name[]
): Pick<SqlChannels, Name> {
  const forward = (name: Name) => {
    const run = (...args: unknown[]) =>
      (channels[name] as (...args: unknown[]) => Promise<unknown>)(...args);
    return [name, run];
  };
  return Object.fromEntries(names.map(forward));
}
