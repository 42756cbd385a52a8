/** What the clients of all servers look for in an answer. */

export interface OnionV4Result {
  status_code: number;
  /** parsed as the content type says; null for bytes and for unknown types */
  body: unknown;
  bodyBinary: Uint8Array<ArrayBuffer> | null;
}

/** The text with which a community server refuses requests under our own id. */
export const invalidAuthRequiresBlinding =
  'Invalid authentication: this server requires the use of blinded ids';

export function batchGlobalIsSuccess(result: { status_code?: unknown } | null | undefined) {
  const status = parseBatchGlobalStatusCode(result);
  return status !== undefined && status >= 200 && status <= 300;
}

export function parseBatchGlobalStatusCode(
  result: { status_code?: unknown } | null | undefined,
): number | undefined {
  const status = result?.status_code;
  return typeof status === 'number' ? status : undefined;
}

export function isOnionV4JSONSnodeResponse(
  response: unknown,
): response is OnionV4Result & { body: Record<string, unknown> } {
  const body = (response as { body?: unknown } | null | undefined)?.body;
  return typeof body === 'object' && body !== null;
}
