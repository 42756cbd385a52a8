/**
 * A client for servers that answer with JSON. If a request fails, it returns a response with an `error`. It
 * rejects only when the time-out for all attempts together has passed.
 */

import { UserUtils } from '../../identity/user';
import { DURATION } from '../../util/constants';
import { getFeatureFlag } from '../../util/feature_flags';
import { logDebugWithCat } from '../../util/log_with_category';
import { excerpt, log } from '../../util/logger';
import { timeoutWithAbort } from '../../util/promise';
import { safeParseWithSchema, z } from '../../util/schema_validation';
import { FetchDestination } from '../insecure_node_fetch';
import { OnionSending } from '../onions/onion_send';
import {
  batchGlobalIsSuccess,
  isOnionV4JSONSnodeResponse,
  type OnionV4Result,
} from '../onions/server_answer';
import { NetworkTime } from '../storage/network_time';
import { signBlinded } from './blind_signed_headers';

interface BackendServer {
  /** The server's name in log lines. */
  name: string;
  /** The beginning of all URLs on this server. */
  url: string;
  /** The X25519 key in hex. */
  xPkHex: string;
  /** The time-out for each attempt. */
  requestTimeoutMs?: number;
  /** The time-out for all attempts together. */
  abortControllerTimeoutMs?: number;
}

interface BackendRequest {
  /** The URL path with the query. */
  path: string;
  method: string;
  bodyGetter?: () => Promise<string | null>;
  blindSignRequest: boolean;
}

export const VessaBackendBaseResponseSchema = z.object({
  status_code: z.number(),
  error: z.string().optional(),
  /** The server's time in seconds. */
  t: z.number(),
});

type BackendResponse = z.infer<typeof VessaBackendBaseResponseSchema>;

const FAILED_STATUS = 500;

export class VessaBackendServerApi {
  private readonly requestTimeoutMs: number;
  private readonly overallTimeoutMs: number;

  constructor(
    private readonly server: BackendServer,
    requestTimeoutMs?: number,
    overallTimeoutMs?: number,
  ) {
    this.requestTimeoutMs = server.requestTimeoutMs || requestTimeoutMs || 10 * DURATION.SECONDS;
    this.overallTimeoutMs =
      server.abortControllerTimeoutMs || overallTimeoutMs || 30 * DURATION.SECONDS;
  }

  async makeRequest(request: BackendRequest): Promise<BackendResponse & Record<string, unknown>> {
    const shouldLog = getFeatureFlag('debugServerRequests');
    const { path, method, blindSignRequest } = request;
    logDebugWithCat(this.prefix, path, shouldLog, { method, blindSignRequest });
    const result = await this.send(request);
    logDebugWithCat(this.prefix, path, shouldLog, 'status', result?.status_code);

    if (!isOnionV4JSONSnodeResponse(result)) {
      return this.fail(path, `returned a non json response: ${excerpt(result)}`);
    }
    const { status_code, body } = result;
    if (!batchGlobalIsSuccess(result)) return this.fail(path, `failed with status ${status_code}`);
    const t = typeof body.t === 'number' ? body.t : NetworkTime.nowSeconds();
    return { ...body, status_code, t };
  }

  /**
   * Sends a request and checks the answer with `withZodSchema`. Returns null if the answer does not match. If
   * the status is not 200, returns only the fields that all answers have, such as `error`.
   */
  async makeRequestWithSchema<Schema extends z.ZodType<BackendResponse>>({
    withZodSchema,
    ...request
  }: BackendRequest & { withZodSchema: Schema }): Promise<
    z.output<Schema> | BackendResponse | null
  > {
    const response = await this.makeRequest(request);
    const schema = response.status_code === 200 ? withZodSchema : VessaBackendBaseResponseSchema;
    const parsed = safeParseWithSchema(schema, response);
    if (parsed.success) return parsed.data;
    log.error(
      this.prefix,
      request.path,
      z.prettifyError(parsed.error) || 'Failed to parse response',
    );
    return null;
  }

  /** Sends a request and returns the body of the answer as bytes, also if the status reports a failure. */
  async makeRequestReturningRawBody(
    request: BackendRequest & { contentType?: string },
  ): Promise<{ status_code: number; bodyBinary: Uint8Array<ArrayBuffer> | null }> {
    const result = await this.send(request);
    if (result) return { status_code: result.status_code, bodyBinary: result.bodyBinary };
    log.error(this.prefix, request.path, 'makeRequestReturningRawBody: returned no response');
    return { status_code: FAILED_STATUS, bodyBinary: null };
  }

  getGenericErrorResponse(error: string): BackendResponse {
    return { status_code: FAILED_STATUS, error, t: NetworkTime.nowSeconds() };
  }

  /** Returns the headers that sign a request. Throws if we have no keys to sign with. */
  async getBlindSignedHeaders(
    method: string,
    path: string,
    body: string | null,
  ): Promise<Record<string, string>> {
    const { privKeyBytes } = await UserUtils.getUserED25519KeyPairBytes();
    return signBlinded(privKeyBytes, { method, path, body });
  }

  private get prefix(): string {
    return `[${this.server.name}]`;
  }

  /** Sends a request. Resolves to null if there is no answer. */
  private async send({
    path,
    method,
    bodyGetter,
    blindSignRequest,
    contentType,
  }: BackendRequest & { contentType?: string }): Promise<OnionV4Result | null> {
    const body = (await bodyGetter?.()) ?? null;
    const signature = blindSignRequest
      ? await this.getBlindSignedHeaders(method, path, body)
      : undefined;
    const controller = new AbortController();
    const answer = OnionSending.sendViaOnionV4ToNonSnodeWithRetries(
      this.server.xPkHex,
      new URL(path, this.server.url),
      {
        method,
        headers: { ...signature, ...(contentType && { 'Content-Type': contentType }) },
        body,
        useV4: true,
      },
      false,
      controller.signal,
      this.requestTimeoutMs,
      FetchDestination.VESSA_SERVER,
      this.server.name,
    );
    return timeoutWithAbort(answer, this.overallTimeoutMs, controller);
  }

  private fail(path: string, message: string): BackendResponse {
    log.error(this.prefix, path, message);
    return this.getGenericErrorResponse(message);
  }
}
