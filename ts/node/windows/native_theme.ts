/**
 * Reads from the desktop's portal whether its colours are dark, because the browser does not follow that
 * setting.
 */
import { getSessionBus } from '../../../runtime/desktop/dbus/bus';
import { Variant } from '../../../runtime/desktop/dbus/values';

const SETTINGS = {
  destination: 'org.freedesktop.portal.Desktop',
  path: '/org/freedesktop/portal/desktop',
  interface: 'org.freedesktop.portal.Settings',
};
const COLOR_SCHEME = ['org.freedesktop.appearance', 'color-scheme'] as const;
const DARK = 1;

/** Resolves to true if the desktop uses dark colours, and to false if it does not answer. */
export async function prefersDarkColors(): Promise<boolean> {
  try {
    const bus = await getSessionBus();
    const [value] = await bus.call(SETTINGS, 'Read', 'ss', ...COLOR_SCHEME);
    return isDark(value);
  } catch {
    return false;
  }
}

export async function watchNativeTheme(listener: (prefersDark: boolean) => void): Promise<void> {
  const { path, interface: name } = SETTINGS;
  const hear = (group: string, key: string, value: unknown) => {
    if (group === COLOR_SCHEME[0] && key === COLOR_SCHEME[1]) listener(isDark(value));
  };
  const bus = await getSessionBus().catch(() => undefined);
  await bus?.listen({ path, interface: name, member: 'SettingChanged' }, hear).catch(() => {});
}

/**
 * Returns true if the desktop's setting means dark colours. Some desktops put the value into two D-Bus
 * variants, one inside the other.
 */
function isDark(value: unknown): boolean {
  return value instanceof Variant ? isDark(value.value) : value === DARK;
}
