import path from 'node:path';
import type { Network } from '../devnet/network';
import startDisplay from '../tests/display';
import { type Inbox, startInbox } from '../tests/inbox';
import { getAppRootPath } from '../ts/node/settings/app_root_path';

interface InboxForMeasuring {
  /** The module to load into the page. Its path is relative to the repository. */
  module: string;
  /** The local network that the window uses. It is stopped after the measurement. */
  network?: Network;
}

/** Opens the main window for `measure`, and closes it afterwards. */
export async function withInbox<Result>(
  { module, network }: InboxForMeasuring,
  measure: (inbox: Inbox) => Promise<Result>,
): Promise<Result> {
  const stopDisplay = await startDisplay();
  const inbox = await startInbox({
    module: path.join(getAppRootPath(), module),
    config: network && { deployment: network.deployment },
  });
  try {
    return await measure(inbox);
  } finally {
    await inbox.stop();
    await network?.stop();
    stopDisplay();
  }
}
