/** Functions that all HTTP servers of the network share. */
import type { IncomingMessage, Server, ServerResponse } from 'node:http';
import { buffer } from 'node:stream/consumers';
import { setTimeout } from 'node:timers/promises';

export interface Answer {
  status: number;
  body: string | Uint8Array;
  headers?: Record<string, string>;
  /** The speed at which the body is sent. By default, it is sent at once. */
  bytesPerMs?: number;
}

const PART_SIZE = 10_000;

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
      const { status, headers, body, bytesPerMs } = answer;
      response.writeHead(status, headers);
      if (bytesPerMs) await sendSlowly(response, body, bytesPerMs);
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

async function sendSlowly(response: ServerResponse, body: Answer['body'], bytesPerMs: number) {
  for (let start = 0; start < body.length && !response.destroyed; start += PART_SIZE) {
    response.write(body.slice(start, start + PART_SIZE));
    await setTimeout(PART_SIZE / bytesPerMs);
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
