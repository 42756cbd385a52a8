/**
 * Names the two release channels and checks whether an unknown value is one.
 */
export const STABLE_CHANNEL = 'stable';
export const ALPHA_CHANNEL = 'alpha';

export type ReleaseChannel = typeof STABLE_CHANNEL | typeof ALPHA_CHANNEL;

export function isReleaseChannel(value: unknown): value is ReleaseChannel {
  return value === STABLE_CHANNEL || value === ALPHA_CHANNEL;
}
