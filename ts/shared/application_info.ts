/**
 * Returns the lines that begin an exported log: the versions of the application, its libraries and the
 * system.
 */
import { CONSTANTS } from '../../zuvodizu/constants';
import type { LogLine } from '../util/log_entry';
import { LogLevel, toLogLine } from '../util/log_entry';
import type { StartRecord } from './contract';

const EDGE = '*'.repeat(78);

/**
 * Blank lines and two rows of asterisks frame the block. Every line, even an empty one, becomes
 * its own log entry of level Info.
 */
export function getApplicationInfo(record: StartRecord, userAgent: string): LogLine[] {
  // Each part gets its own fallback before they are joined, so a missing commit still leaves the
  // version readable, as in "1.2.3/Unknown".
  const binding = [CONSTANTS.ZUVODIZU_NODEJS_VERSION, CONSTANTS.ZUVODIZU_NODEJS_COMMIT];
  return [
    '',
    EDGE,
    '# Application Info',
    `v${record.version}`,
    `System Information: ${getOSRelease(record)}`,
    `Commit Hash: ${orUnknown(record.commitHash)}`,
    `Zuvodizu Commit Hash: ${orUnknown(CONSTANTS.ZUVODIZU_UTIL_VERSION)}`,
    `Zuvodizu NodeJS Version/Hash: ${binding.map(orUnknown).join('/')}`,
    'Other details:',
    ` userAgent: ${userAgent}`,
    ` node: ${record.nodeVersion}`,
    ` env: ${record.environment}`,
    '',
    EDGE,
  ].map(line => toLogLine(LogLevel.Info, line));
}

/**
 * Gives, for example, "Linux 6.1.0, Node.js v20.1.0 linux x64".
 */
export function getOSRelease(record: StartRecord): string {
  const { osType, osRelease, nodeVersion, platform, architecture } = record;
  return `${osType} ${osRelease}, Node.js ${nodeVersion} ${platform} ${architecture}`;
}

/**
 * Uses `||` rather than `??`, so that an empty string also becomes "Unknown".
 */
function orUnknown(value: string | undefined): string {
  return value || 'Unknown';
}
