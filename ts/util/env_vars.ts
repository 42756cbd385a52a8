/**
 * Reads the run profile: environment variables with which developers and automated runs change how the
 * application behaves.
 */
import { readEnvironment } from './environment';

export function isDevProd(): boolean {
  return isInstanceNamed('devprod');
}

export function isTestNet(): boolean {
  return isInstanceNamed('testnet');
}

export function isTestIntegration(): boolean {
  return isInstanceNamed('test-integration');
}

export function isProd(): boolean {
  return !readEnvironment('NODE_APP_INSTANCE');
}

export function isUnitTest(): boolean {
  return Boolean(readEnvironment('IS_UNIT_TEST'));
}

export function isDebugMode(): boolean {
  return Boolean(readEnvironment('VESSA_DEV'));
}

function isInstanceNamed(profile: string): boolean {
  return Boolean(readEnvironment('NODE_APP_INSTANCE')?.includes(profile));
}
