import { randomUUID } from 'node:crypto';
import path from 'node:path';
import { fileURLToPath } from 'node:url';
import { type Bus, getSessionBus } from '../desktop/dbus/bus';
import { Variant } from '../desktop/dbus/values';
import type { FileQuestion } from './file_tool';

const PORTAL = {
  destination: 'org.freedesktop.portal.Desktop',
  path: '/org/freedesktop/portal/desktop',
  interface: 'org.freedesktop.portal.FileChooser',
};
const CHOSEN = 0;
const CLOSED = 1;

type Response = [code: number, results: Map<string, Variant>];

/**
 * Shows the desktop's own file dialog. Resolves to null if the user has closed it, and to undefined if there is
 * none.
 */
export async function askPortal(question: FileQuestion): Promise<string | null | undefined> {
  try {
    const [code, results] = await request(await getSessionBus(), question);
    if (code === CLOSED) return null;
    if (code !== CHOSEN) return undefined;
    const [uri] = (results.get('uris')?.value ?? []) as string[];
    return uri ? fileURLToPath(uri) : null;
  } catch {
    return undefined;
  }
}

async function request(bus: Bus, { title, defaultPath }: FileQuestion): Promise<Response> {
  const token = `t${randomUUID().replaceAll('-', '')}`;
  const sender = bus.name.slice(1).replaceAll('.', '_');
  // Compute the path of the request in advance, because the user's answer may arrive before the desktop has
  // told us the path.
  const dialog = {
    path: `${PORTAL.path}/request/${sender}/${token}`,
    interface: 'org.freedesktop.portal.Request',
  };
  let resolve: (response: Response) => void;
  const answer = new Promise<Response>(take => {
    resolve = take;
  });
  const stop = await bus.listen({ ...dialog, member: 'Response' }, (...response: Response) =>
    resolve(response),
  );
  try {
    const options = {
      handle_token: new Variant('s', token),
      current_name: new Variant('s', path.basename(defaultPath)),
      // File names are bytes that end with a zero.
      current_folder: new Variant('ay', Buffer.from(`${path.dirname(defaultPath)}\0`)),
    };
    await bus.call(PORTAL, 'SaveFile', 'ssa{sv}', '', title, Object.entries(options));
    return await answer;
  } catch (error) {
    // If the desktop only answers late, it must not show its dialog in addition to the next one.
    bus.call({ destination: PORTAL.destination, ...dialog }, 'Close').catch(() => {});
    throw error;
  } finally {
    stop();
  }
}
