/** Measures redacting log lines, compared with a loop over their characters. */
import { cleanArgs } from '../ts/util/logger';
import { prepareRedaction } from '../ts/util/privacy';
import type { Row } from './row';

const SIZE = 10_000_000;
const ROUNDS = 5;

export async function benchLogging(): Promise<Row[]> {
  prepareRedaction('/opt/zelto-app');
  const lines = makeLogLines();
  const ours = measure(lines, line => cleanArgs([line]).length);
  const beside = measure(lines, countSpaces);
  return [
    {
      what: `redact ${(SIZE / 1e6).toFixed()} MB of log lines (${lines.length})`,
      ours: `${ours.toFixed()} ms`,
      beside: `${beside.toFixed()} ms (a loop over their characters)`,
      ratio: ours / beside,
    },
  ];
}

/** Returns lines of plain words, as in a real log, with some texts that have to be redacted. */
function makeLogLines(): string[] {
  const id = `05${'3f'.repeat(32)}`;
  const samples = [
    '[SwarmPolling] polled 12 conversations, the next poll is in 5 seconds',
    `(...${id.slice(-8)}) handled a message of 1234 bytes in 17 ms`,
    `conversation ${id} has 3 unread messages`,
    'the guard node 10.20.30.40:22021 answered 200 after 312 ms',
    'GET https://files.example.org/file/1234567#d took 220 ms',
    '{"type":"dataMessage","hasBody":true,"attachments":[{"size":1234,"width":800}]}',
    'Error: ENOENT: no such file\n    at open (/opt/zelto-app/dist/main.js:120:17)',
  ];
  const lines: string[] = [];
  for (let length = 0; length < SIZE; length += lines[lines.length - 1].length) {
    lines.push(`${lines.length} ${samples[lines.length % samples.length]}`);
  }
  return lines;
}

function countSpaces(line: string): number {
  let count = 0;
  for (let i = 0; i < line.length; i++) {
    count += Number(line.charCodeAt(i) === 32);
  }
  return count;
}

/** Returns the shortest time of several rounds. Uses the results, so that the engine can't skip the work. */
function measure(lines: string[], work: (line: string) => number): number {
  const times = Array.from({ length: ROUNDS }, () => {
    const start = performance.now();
    const sum = lines.reduce((total, line) => total + work(line), 0);
    return sum > 0 ? performance.now() - start : Number.NaN;
  });
  return Math.min(...times);
}
