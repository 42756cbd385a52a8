/** Functions that all HTTP servers of the network share. */
import type { IncomingMessage, Server, ServerResponse } from 'node:http';
import { buffer } from 'node:stream/consumers';
import type { SlowLine } from './slow_line';

export interface Answer {
  status: number;
  body: string | Uint8Array;
  headers?: Record<string, string>;
  /** The slow connection over which the body is sent. By default, it is sent at once. */
  line?: SlowLine;
}

/** The size of a network packet. */
const PART_SIZE = 1500;

/** Throw this error to answer with status 400 and the error's message. */
export class BadRequest extends Error {}

/** Throw this error to close the connection without an answer. */
export class Refused extends Error {}

export const JSON_TYPE = { 'Content-Type': 'application/json' };

export function answerRequests(
  handle: (request: IncomingMessage, body: Buffer) => Promise<Answer>,
) {
  return async (request: IncomingMessage, response: ServerResponse) => {
    try {
      const answer = await handle(request, await buffer(request)).catch(answerBadRequest);
      const { status, headers, body, line } = answer;
      response.writeHead(status, headers);
      if (line) await sendSlowly(response, body, line);
      else response.end(body);
    } catch (error) {
      if (error instanceof Refused || !request.complete) {
        response.destroy();
      } else {
        console.error(error);
        response.writeHead(500).end('internal error of the local network, see its log');
      }
    }
  };
}

async function sendSlowly(response: ServerResponse, body: Answer['body'], line: SlowLine) {
  for (let start = 0; start < body.length && !response.destroyed; start += PART_SIZE) {
    const part = body.slice(start, start + PART_SIZE);
    await line.carry('down', part.length);
    response.write(part);
  }
  response.end();
}

export function answerBadRequest(error: unknown): Answer {
  if (error instanceof BadRequest) return { status: 400, body: error.message };
  throw error;
}

export function parseJson(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    throw new BadRequest('not JSON');
  }
}

export function close(server: Server): Promise<void> {
  return new Promise(resolve => {
    server.close(() => resolve());
    server.closeAllConnections();
  });
}
