/** The type of a server's answer, and functions that check it. All server clients use them. */

export interface OnionV4Result {
  status_code: number;
  /** The body, parsed by its content type. Null for binary data and unknown types. */
  body: unknown;
  bodyBinary: Uint8Array<ArrayBuffer> | null;
}

/** What a community server answers if a request must be signed with a blinded id, and was not. */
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
