import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { Errors } from '../../util/describe_error';
import type { LogLine } from '../../util/log_entry';
import { log } from '../../util/logger';
import { replaceFile } from '../fs_utility';
import { getLogFromData } from './export_text';
import { readLogFolder } from './stored_logs';

/** Functions of the application that the export needs. */
export interface ExportDesk {
  /** Asks the main window for log lines about its state. Null if there is no main window. */
  askMainWindow: (() => Promise<LogLine[]>) | null;
  desktopPath: string;
  /** Asks the user where to save. Resolves to undefined if they cancel. */
  chooseFile: (options: {
    title: string;
    defaultPath: string;
  }) => Promise<string | null | undefined>;
  /** Tells the user that no file was saved. */
  showFailure: () => unknown;
}

/** Saves all logs to a file that the user chooses. Logs and shows errors instead of rejecting. */
export async function exportLogs(folder: string, desk: ExportDesk): Promise<void> {
  if (!desk.askMainWindow) {
    log.info('Logs were requested, but the main window is missing');
    return;
  }
  const additionalData = await desk.askMainWindow().catch(reportSilentWindow);
  const logEntries = readForExport(folder);
  if (!logEntries) {
    await desk.showFailure();
    return;
  }
  try {
    const time = new Date().toISOString().replaceAll(':', '_');
    const path = await desk.chooseFile({
      title: 'Save debug log',
      defaultPath: join(desk.desktopPath, `vessa_debug_${time}.txt`),
    });
    if (!path) {
      log.info('The user did not choose a file for the debug log');
      return;
    }
    const start = performance.now();
    await save(path, getLogFromData({ logEntries }, additionalData));
    const tookMs = Math.round(performance.now() - start);
    console.info(`[log] Exported logs to ${path} from ${folder} took: ${tookMs}ms`);
  } catch (error) {
    log.error(`Error saving debug log ${Errors.toString(error)}`);
    await desk.showFailure();
  }
}

/** Called if the main window does not answer. The log is then exported without information on the window. */
function reportSilentWindow(error: unknown): LogLine[] {
  log.warn(`The main window did not answer the request for log data: ${Errors.toString(error)}`);
  return [];
}

function readForExport(folder: string): LogLine[] | null {
  try {
    mkdirSync(folder, { recursive: true });
    log.info(`Trying to loading log data in ${folder}`);
    return readLogFolder(folder);
  } catch (error) {
    log.error(`Problem loading log data in ${folder}: ${Errors.toString(error)}`);
    return null;
  }
}

async function save(
  path: string,
  { content, lineCount }: ReturnType<typeof getLogFromData>,
): Promise<void> {
  console.info(`[log] About to save logs to ${path}`);
  console.info(`[log] About to write to exported file ${lineCount} lines`);
  await replaceFile(path, content);
}
