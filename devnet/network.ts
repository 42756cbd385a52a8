/** Starts a whole network in this process. */
import { randomBytes } from 'node:crypto';
import { mkdirSync } from 'node:fs';
import path from 'node:path';
import Database from 'better-sqlite3';
import { ready } from '../zuvodizu/crypto/keys';
import { type AccountService, startAccountService } from './account_service/account_service';
import { makeCertificate } from './certificate';
import { type Context, findSwarm, type NetworkNode } from './context';
import { type Deployment, describeDeployment, HOSTS } from './deployment';
import { Faults } from './faults';
import { makeIdentity } from './identity';
import { NameRegistry } from './names';
import { Ports } from './ports';
import { SeedNode } from './seed_node';
import { type CommunityServer, makeCommunityServer } from './servers/communities/community_server';
import { openRooms } from './servers/communities/rooms';
import { makeFileServer, type Releases } from './servers/file_server';
import { makeInformationServer } from './servers/network_information';
import { startOnionServer } from './servers/onion_server';
import { ServiceNode } from './service_node';
import { MessageStore } from './storage/message_store';
import { Settings } from './storage/settings';
import { startWebSite, type WebSite } from './web_site/web_site';

const NODE_COUNT = 20;
const ANSWER_SIZE = 4_000_000;

export interface NetworkOptions {
  /**
   * The folder where keys, ports, messages and files are stored for the next start. Without it, nothing is
   * stored.
   */
  folder?: string;
  clock?: () => number;
  /**
   * The seed node's port. The other parts of the network get the ports after it. Without this option, or if a
   * port is in use, any free port is taken.
   */
  firstPort?: number;
  nodeCount?: number;
  answerSize?: number;
}

export interface Network
  extends Pick<Context, 'nodes' | 'faults' | 'requests' | 'hosts' | 'names'> {
  seedUrl: string;
  deployment: Deployment;
  /** The newest versions of the application, as the file servers report them. Change them to test updates. */
  releases: Releases;
  accountService: AccountService;
  communities: CommunityServer;
  /** A community without blinded ids, in which members have their account ids. */
  plainCommunities: CommunityServer;
  /** A web site for link previews. Tests can add pages. */
  site: WebSite;
  /** Returns the nodes that store the messages of an account or group. */
  swarmOf: (id: string) => NetworkNode[];
  /** Sets the function that is called with the number of joined applications each time it changes. */
  onUsersChanged: (listener: (count: number) => void) => void;
  stop: () => Promise<void>;
}

export async function startNetwork(options: NetworkOptions = {}): Promise<Network> {
  await ready;
  const database = openState(options.folder);
  const settings = new Settings(database);
  const ports = new Ports(settings, options.firstPort ?? 0);
  const seed = readSeed(settings);
  const identityOf = (name: string) => makeIdentity(seed, name);
  const certificate = makeCertificate();

  const context: Context = {
    clock: options.clock ?? Date.now,
    nodes: [],
    messages: new MessageStore(database),
    names: new NameRegistry(database),
    faults: new Faults(),
    requests: [],
    hosts: new Map(),
    answerSize: options.answerSize ?? ANSWER_SIZE,
  };
  const releases: Releases = { stable: '0.1.0', alpha: '0.1.0' };
  const fileServer = (host: string) => makeFileServer(host, database, context.clock, releases);
  const communityServer = (host: string, ...capabilities: string[]) =>
    makeCommunityServer(context, host, identityOf(host), capabilities, openRooms(database, host));
  const communities = communityServer(HOSTS.communities, 'tolvan', 'blind', 'reactions');
  const plainCommunities = communityServer(HOSTS.plainCommunities, 'tolvan');
  const servers = {
    [HOSTS.communities]: communities.handle,
    [HOSTS.plainCommunities]: plainCommunities.handle,
    [HOSTS.files]: fileServer(HOSTS.files),
    [HOSTS.moreFiles]: fileServer(HOSTS.moreFiles),
    [HOSTS.information]: makeInformationServer(context),
  };

  const seedNode = new SeedNode(context, () => deployment);
  const seedUrl = await seedNode.start(ports);
  const accountService = await startAccountService(context, database, ports);
  const site = await startWebSite(context, ports, readSiteCertificate(settings));
  const deployment = describeDeployment(seedUrl, accountService.origin, site.origin, identityOf);
  for (let index = 0; index < (options.nodeCount ?? NODE_COUNT); index++) {
    context.nodes.push(new ServiceNode(context, identityOf(`node ${index}`), certificate, ports));
  }
  await Promise.all(context.nodes.map(node => node.start()));
  const running = await Promise.all(
    Object.entries(servers).map(([host, handle]) =>
      startOnionServer(context, ports, host, identityOf(host), handle),
    ),
  );

  return {
    ...context,
    seedUrl,
    deployment,
    releases,
    accountService,
    communities,
    plainCommunities,
    site,
    swarmOf: id => findSwarm(context, id),
    onUsersChanged: listener => {
      seedNode.onUsersChanged = listener;
    },
    stop: async () => {
      const parts = [seedNode, accountService, site, ...context.nodes, ...running];
      await Promise.all(parts.map(part => part.stop()));
      database.close();
    },
  };
}

/** Opens the database with the whole state of the network. Without a folder, it is in memory. */
function openState(folder?: string): Database.Database {
  if (folder) mkdirSync(folder, { recursive: true });
  const database = new Database(folder ? path.join(folder, 'state.sqlite') : ':memory:', {
    timeout: 0,
  });
  try {
    // The lock keeps a second network from using the folder. It is released even if the process is killed.
    database.pragma('locking_mode = exclusive');
    database.pragma('journal_mode = wal');
    database.pragma('synchronous = off');
    database.exec('begin exclusive; commit');
    return database;
  } catch (error) {
    database.close();
    if ((error as { code?: string }).code !== 'SQLITE_BUSY') throw error;
    throw new Error(`another network already uses ${folder}`);
  }
}

function readSeed(settings: Settings): Uint8Array {
  const stored = settings.read<string>('seed') ?? randomBytes(32).toString('hex');
  settings.write('seed', stored);
  return Buffer.from(stored, 'hex');
}

/**
 * Returns the stored certificate of the web site, or creates it. It must stay the same when the network
 * restarts: applications that are still running trust only the old one.
 */
function readSiteCertificate(settings: Settings): ReturnType<typeof makeCertificate> {
  const stored =
    settings.read<ReturnType<typeof makeCertificate>>('site certificate') ?? makeCertificate();
  settings.write('site certificate', stored);
  return stored;
}
