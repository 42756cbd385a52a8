/** Gives page code the runtime's HTTP client. Each page sets it in its first module. */
import type { request } from '../../runtime/page/http';

export type { HttpAnswer, RequestOptions } from '../../runtime/page/http';

type SendRequest = typeof request;

let sendRequest: SendRequest | undefined;

export function openHttp(send: SendRequest): void {
  sendRequest = send;
}

export const sendHttpRequest: SendRequest = (url, options) => {
  if (!sendRequest) throw new Error('There is no connection to the HTTP client');
  return sendRequest(url, options);
};
