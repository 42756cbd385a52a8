/** What not every system can do. */
import { isMacOS, isWindows } from '../util/os';
import { getStartRecord } from './start_record';

const WINDOWS_7 = /^6\.1\./;

export const isHideMenuBarSupported = () => !isMacOS();

export const isAudioNotificationSupported = () =>
  !(isWindows() && WINDOWS_7.test(getStartRecord()?.osRelease ?? ''));
