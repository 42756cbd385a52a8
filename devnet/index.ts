/**
 * Runs the local network until it is interrupted. With `--linger SECONDS` it ends that long after its last
 * user has left.
 */
import { writeFileSync } from 'node:fs';
import path from 'node:path';
import { parseArgs } from 'node:util';
import { announceNetwork, defaultFolder, joinRunningNetwork } from './join';
import { type Network, startNetwork } from './network';

const FIRST_PORT = 22_099;
const FIRST_USER_TIMEOUT_SECONDS = 10;

const { values } = parseArgs({
  options: { folder: { type: 'string' }, linger: { type: 'string' } },
});
const folder = values.folder ?? defaultFolder();
// With `--linger`, never join a running network: this process would count as a user, and the network would
// never end. If one is running, `startNetwork` fails because the folder is locked.
const running = values.linger ? null : await joinRunningNetwork(folder);
if (running) {
  console.log('The network is running already. This command counts as one of its users.');
  printSeed(running.deployment.SEED_URLS[0]);
  const stayer = setInterval(() => {}, 60_000);
  running.ended.then(() => clearInterval(stayer));
} else {
  const network = await startNetwork({ folder, firstPort: FIRST_PORT });
  announceNetwork(folder, network.deployment);
  for (const signal of ['SIGINT', 'SIGTERM']) process.once(signal, () => end(network));
  if (values.linger) endWhenUnused(network, Number(values.linger));
  console.log(`${network.nodes.length} service nodes are running. Their data is in ${folder}`);
  printSeed(network.seedUrl);
  const certificate = path.join(folder, 'site.pem');
  writeFileSync(certificate, network.site.certificate);
  console.log(
    `For link previews of ${network.site.origin}, start the application with NODE_EXTRA_CA_CERTS=${certificate}`,
  );
}

function printSeed(url: string): void {
  console.log(`LOCAL_DEVNET_SEED_URL=${url}`);
}

function endWhenUnused(network: Network, lingerSeconds: number): void {
  let timer = setTimeout(end, FIRST_USER_TIMEOUT_SECONDS * 1000, network);
  network.onUsersChanged(count => {
    clearTimeout(timer);
    if (count === 0) timer = setTimeout(end, lingerSeconds * 1000, network);
  });
}

async function end(network: Network): Promise<void> {
  await network.stop();
  process.exit(0);
}
