/**
 * Stores download jobs, so that they continue after a restart. The column `pending` contains whether a job is
 * running. The field `pending` in the JSON record may be outdated.
 */
import groupBy from 'lodash/groupBy.js';
import sortBy from 'lodash/sortBy.js';
import type { AttachmentDownloadJob } from '../../../shared/attachment_records';
import { DURATION } from '../../../util/constants';
import {
  ATTACHMENT_DOWNLOADS_TABLE,
  analyzeQuery,
  objectToJSON,
  parseJsonRows,
  toSqliteBoolean,
} from '../database_utility';
import { assertGlobalInstance } from '../sql_instance';
import { removeById } from './records';

/**
 * The longest pause before a failed download is tried again. If a job is planned for an even later time, the
 * clock was set back, so the job counts as due.
 */
const LONGEST_WAIT = DURATION.HOURS;

type Params = Record<string, string | number>;

/** Returns the jobs of the newest message first, and the files of each message in their order. */
export function getNextAttachmentDownloadJobs(
  limit: number,
  nowMs = Date.now(),
): AttachmentDownloadJob[] {
  const find = (condition: string) => {
    const query = `SELECT json FROM ${ATTACHMENT_DOWNLOADS_TABLE}
      WHERE pending = 0 AND ${condition} ORDER BY timestamp DESC LIMIT $limit`;
    const params = { limit, nowMs };
    return parseJsonRows<AttachmentDownloadJob>(
      analyzeQuery(assertGlobalInstance(), query, params).all<{ json: string }>(),
    );
  };
  const due = find('timestamp <= $nowMs');
  const jobs = [...due, ...find(`timestamp > $nowMs + ${LONGEST_WAIT}`)].slice(0, limit);
  return Object.values(groupBy(jobs, 'messageId')).flatMap(ofMessage => sortBy(ofMessage, 'index'));
}

export function saveAttachmentDownloadJob(job: AttachmentDownloadJob): void {
  const { id, pending, timestamp } = job;
  if (!id) throw new Error('saveAttachmentDownloadJob: Provided job did not have a truthy id');
  const query = `INSERT OR REPLACE INTO ${ATTACHMENT_DOWNLOADS_TABLE} (id, pending, timestamp, json)
    VALUES ($id, $pending, $timestamp, $json)`;
  run(query, { id, pending: toSqliteBoolean(pending), timestamp, json: objectToJSON(job) });
}

export function setAttachmentDownloadJobPending(id: string, pending: number): void {
  const query = `UPDATE ${ATTACHMENT_DOWNLOADS_TABLE} SET pending = $pending WHERE id = $id`;
  run(query, { id, pending: toSqliteBoolean(pending) });
}

/**
 * Ends the pauses of all downloads, so that they start at once. Call it after a restart and when the network
 * is back.
 */
export function resetAttachmentDownloadPending(nowMs = Date.now()): void {
  const query = `UPDATE ${ATTACHMENT_DOWNLOADS_TABLE} SET pending = 0, timestamp = MIN(timestamp, $nowMs)`;
  run(query, { nowMs });
}

export function removeAttachmentDownloadJob(id: string): void {
  removeById(ATTACHMENT_DOWNLOADS_TABLE, id);
}

export function removeAllAttachmentDownloadJobs(): void {
  run(`DELETE FROM ${ATTACHMENT_DOWNLOADS_TABLE}`, {});
}

function run(query: string, params: Params): void {
  analyzeQuery(assertGlobalInstance(), query, params).run();
}
