/** Downloads the files of received messages in the background, those of the newest messages first. */
import pick from 'lodash/pick.js';
import { Data } from '../../data/data';
import { isNetworkOnline } from '../../network/onions/network_status';
import type { AttachmentDownloadJob, AttachmentType } from '../../shared/attachment_records';
import type { OpenGroupV2Room } from '../../shared/community_records';
import { listen } from '../../shared/events';
import { DURATION } from '../../util/constants';
import { log } from '../../util/logger';
import { uuidV4 } from '../../util/uuid';
import type { ConversationModel } from '../conversations/conversation';
import { readExpiryClock } from '../disappearing/expiry_clock';
import type { MessageModel } from '../messages/message';
import { StoredMessages } from '../messages/stored_messages';
import { findRoom } from '../sending/upload_files';
import { changeMessageFiles } from './change_message_files';
import { runDownloadJob } from './download_job';

/**
 * How many downloads from one server run at once. Each server has its own limit, so that a community server
 * that hangs does not hold up the photos in other chats.
 */
const MOST_FROM_ONE_SERVER = 3;
/** How many due jobs to read at once. Those whose server is busy are skipped. */
const SEARCHED_JOBS = 100;
const TICK_INTERVAL = DURATION.MINUTES;
/**
 * How many of the newest messages are searched for files whose download was not queued. After a long absence,
 * thousands of messages may arrive at once.
 */
const SEARCHED_MESSAGES = 5000;

/** The running download jobs by their ids. */
const running = new Map<string, AttachmentDownloadJob>();
/** Jobs whose result could not be stored. The database may still list them as running. */
const interrupted = new Set<string>();
let nextTick: ReturnType<typeof setInterval> | undefined;

export const AttachmentDownloads = {
  /** Starts the downloads. Call this whenever the page has connected to the network. */
  async start(): Promise<void> {
    nextTick ??= setInterval(startWaitingJobs, TICK_INTERVAL);
    await Data.resetAttachmentDownloadPending();
    await startDueJobs();
    await queueForgottenFiles();
  },

  /** Starts no more downloads. Running ones continue. */
  stop(): void {
    clearInterval(nextTick);
    nextTick = undefined;
  },
};

// Failed downloads wait for up to half an hour, so start them at once when the network is back.
let wasOnline = isNetworkOnline();
listen('networkStatusChanged', ({ isOnline }) => {
  const isBack = isOnline && !wasOnline;
  wasOnline = isOnline;
  if (isBack && nextTick) {
    AttachmentDownloads.start().catch(error =>
      log.warn('restarting the waiting downloads failed:', error),
    );
  }
});

/**
 * Queues the downloads of messages that were stored just before the application ended. Otherwise their files
 * would never arrive.
 */
async function queueForgottenFiles(): Promise<void> {
  for (const message of await StoredMessages.getMessagesWithUnqueuedFiles(SEARCHED_MESSAGES)) {
    const convo = message.getConversation();
    if (convo) await queueAttachmentDownloads(message, convo);
  }
}

/**
 * Queues the downloads of a message's files. If the user doesn't trust the sender, the files wait for a
 * click, and the pictures of link previews are removed.
 */
export async function queueAttachmentDownloads(
  { id, attributes: { attachments, preview } }: MessageModel,
  convo: ConversationModel,
): Promise<void> {
  if (!attachments?.length && !preview?.some(({ image }) => image)) return;
  const room = findRoom(convo.id);
  await changeMessageFiles(id, async message => {
    if (message.isTrustedForAttachmentDownload()) {
      await queueFiles(message, room);
    } else {
      log.info('No downloading attachments yet as this user is not trusted for now.');
      // These files are not being downloaded. If they were pending, they would show a spinner in place of the
      // download button once the user trusts the sender.
      message.setAttachments(message.getAttachments()?.map(one => ({ ...one, pending: false })));
      message.setPreview(
        message.getPreview()?.map(one => (one.image ? { ...one, image: null } : one)),
      );
    }
  });
  if (!isBusy(getServer(room))) await startDueJobs();
}

async function queueFiles(message: MessageModel, room: OpenGroupV2Room | undefined) {
  const queue = async (
    type: AttachmentDownloadJob['type'],
    index: number,
    attachment: AttachmentType,
  ): Promise<AttachmentType> => {
    if (attachment.path || attachment.error) return { ...attachment, pending: false };
    // The download is already queued.
    if (attachment.downloadJobId) return attachment;
    const downloadJobId = uuidV4();
    await Data.saveAttachmentDownloadJob({
      id: downloadJobId,
      messageId: message.id,
      type,
      index,
      attachment,
      queuedAt: readExpiryClock(),
      timestamp: Date.now(),
      pending: 0,
      attempts: 0,
      isOpenGroupV2: room !== undefined,
      openGroupV2Details: room && pick(room, 'serverUrl', 'roomId'),
    });
    return { ...attachment, pending: true, downloadJobId };
  };
  const attachments = message
    .getAttachments()
    ?.map((one, index) => queue('attachment', index, one));
  const previews = message
    .getPreview()
    ?.map(async (one, index) =>
      one.image ? { ...one, image: await queue('preview', index, one.image) } : one,
    );
  // Wait for both lists together. If we waited for one after the other and both failed, the second error
  // would be unhandled.
  await Promise.all([...(attachments ?? []), ...(previews ?? [])]);
  if (attachments) message.setAttachments(await Promise.all(attachments));
  if (previews) message.setPreview(await Promise.all(previews));
}

async function startWaitingJobs(): Promise<void> {
  try {
    for (const id of interrupted) {
      await Data.setAttachmentDownloadJobPending(id, false);
      interrupted.delete(id);
    }
  } catch (error) {
    log.warn('the database still cannot store the results of downloads:', error);
    return;
  }
  await startDueJobs();
}

/** Returns the URL of the community server, or an empty text for the file server. */
const getServer = (room: AttachmentDownloadJob['openGroupV2Details']) => room?.serverUrl ?? '';

const isBusy = (server: string) =>
  [...running.values()].filter(job => getServer(job.openGroupV2Details) === server).length >=
  MOST_FROM_ONE_SERVER;

/** The files of a message are downloaded one after the other, so that the first one is there soon. */
const isMessageBusy = (id: string) =>
  [...running.values()].some(({ messageId }) => messageId === id);

/** Starts the downloads that are due, up to the limit of each server. Never rejects. */
async function startDueJobs(): Promise<void> {
  if (!nextTick) return;
  const due = await Data.getNextAttachmentDownloadJobs(SEARCHED_JOBS).catch(error => {
    log.warn('reading the due downloads failed:', error);
    return [];
  });
  // No `await` from here on, so that no job is started twice.
  for (const job of due) {
    const server = getServer(job.openGroupV2Details);
    if (!nextTick || isMessageBusy(job.messageId) || isBusy(server)) continue;
    running.set(job.id, job);
    void runDownloadJob(job)
      .finally(() => running.delete(job.id))
      .then(
        retryDelay => {
          if (retryDelay) setTimeout(startDueJobs, retryDelay);
          return startDueJobs();
        },
        // Don't start other jobs now: the database may still list this one as due, so it would run and fail
        // again and again.
        error => {
          interrupted.add(job.id);
          log.error(`the download for message ${job.messageId} was interrupted:`, error);
        },
      );
  }
}
