/** Tells which features the operating system supports. */
import { isMacOS, isWindows } from '../util/os';
import { getStartRecord } from './start_record';

const WINDOWS_7 = /^6\.1\./;

export const isHideMenuBarSupported = () => !isMacOS();

export const isAudioNotificationSupported = () =>
  !(isWindows() && WINDOWS_7.test(getStartRecord()?.osRelease ?? ''));
