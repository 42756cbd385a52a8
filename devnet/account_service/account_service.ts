/**
 * The account service, which also answers requests to the simulated blockchain. Clients connect to it
 * directly, not through onion paths.
 */
import { createServer } from 'node:http';
import type { Database } from 'better-sqlite3';
import type { Context } from '../context';
import { HOSTS } from '../deployment';
import { answerRequests, BadRequest, close, JSON_TYPE, parseJson, Refused } from '../http';
import { LOOPBACK, type Ports } from '../ports';
import { logRequest } from '../request_log';
import { Accounts, type Answer, type Fields } from './accounts';
import { CallRelay } from './call_relay';
import { Chain } from './chain';
import { Payments } from './payments';

/**
 * Serves accounts, payments, call relays and the simulated blockchain from one HTTP server. A
 * request is reduced to a method and a short path, which selects a handler from a table; the
 * handler's reply then passes through the faults that a test may have set. The parts share one
 * database and one clock, and are returned with the server so that callers can also use them
 * directly. Stopping closes the server and the relay but leaves the database to the caller.
 */
export interface AccountService {
  origin: string;
  accounts: Accounts;
  chain: Chain;
  payments: Payments;
  /** If not empty, signed-in clients get these call relays instead of the network's own. */
  relays: object[];
  callRelay: CallRelay;
  stop: () => Promise<void>;
}

const HTML_TYPE = { 'Content-Type': 'text/html; charset=utf-8' };

interface Call {
  token: string;
  /** The third part of the URL's path, such as the user name to check. */
  id: string;
  /** The fields in the body or in the query. */
  fields: Fields;
}

/** The answer to a request. A string is sent as an HTML page. */
type Reply = Answer | string;

export async function startAccountService(
  context: Context,
  database: Database,
  ports: Ports,
): Promise<AccountService> {
  // The order matters: accounts need the chain, and payments need both.
  const chain = new Chain(database, context);
  const accounts = new Accounts(database, chain, context.clock);
  const payments = new Payments(database, chain, accounts, context.clock);
  // The handler below and the returned object share this array. Callers must change its contents,
  // because assigning a new array to the returned object would not reach the handler.
  const relays: object[] = [];
  const callRelay = new CallRelay();
  const endpoints: Record<string, (call: Call) => Reply | Promise<Reply>> = {
    'GET /account/username': ({ id }) => accounts.checkUsername(id),
    'POST /account/line': ({ fields }) => accounts.holdLine(fields),
    'POST /account/signup': ({ fields }) => accounts.signUp(fields),
    'GET /account/prelogin': ({ id }) => accounts.tellSalt(id),
    'POST /account/login': ({ fields }) => accounts.logIn(fields),
    'POST /account/reset': ({ fields }) => accounts.resetPassword(fields),
    'GET /zeltoline/vessa': ({ id }) => accounts.describe(id),
    'GET /calling/relays': async ({ token }) => {
      if (!accounts.findSignedIn(token)) return { status: 401, body: {} };
      // The real relay is started only when no replacements are listed.
      const listed = relays.length > 0 ? relays : [await callRelay.describe()];
      return { status: 200, body: { relays: listed } };
    },
    'POST /evm': ({ fields }) => ({ status: 200, body: answerRpc(chain, fields) }),
    'GET /naira/config': payments.config,
    'GET /naira/checkout': ({ id, fields }) => payments.checkOut(id, fields),
  };
  // Wraps each payment request in a sign-in check. The handler gets the Zeltoline that belongs to
  // the token instead of the token itself, and an unknown token ends in 401 before the handler
  // runs.
  for (const [what, request] of Object.entries(payments.requests)) {
    endpoints[what] = ({ token, ...call }) => {
      const line = accounts.findSignedIn(token);
      return line ? request({ ...call, line, origin }) : { status: 401, body: {} };
    };
  }

  const server = createServer(
    answerRequests(async ({ method, url = '', headers }, body) => {
      // The origin is declared further down, but this runs only for requests, which come after the
      // server listens.
      const { pathname, searchParams } = new URL(url, origin);
      const [folder, page, third = '', fourth] = pathname
        .slice(1)
        .split('/')
        .map(decodeURIComponent);
      // The third part is normally an id and the fourth an action: "GET /account/username/amaka"
      // becomes "GET /account/username" with the id "amaka". A third part "quote" is itself the
      // action, so the id stays empty.
      const [id, action] = third === 'quote' ? ['', third] : [third, fourth];
      const what = `${method} /${[folder, page, action].filter(Boolean).join('/')}`;
      // A body takes precedence; the query is read only when the body is empty.
      const fields = (
        body.length > 0 ? parseJson(String(body)) : Object.fromEntries(searchParams)
      ) as Fields;
      const token = headers.authorization?.replace(/^Bearer /, '') ?? '';
      const answer = endpoints[what];
      if (!answer) throw new BadRequest('no such page');
      // The second name is the method field, which calls to the chain carry. A fault can thus aim
      // at one kind of chain call, although they share one path.
      return answerWithFaults(context, [what, fields.method], () => answer({ token, id, fields }));
    }),
  );
  const origin = `http://${LOOPBACK}:${await ports.listen(server, HOSTS.accounts)}`;
  const stop = async () => {
    await Promise.all([close(server), callRelay.stop()]);
  };
  return { origin, accounts, chain, payments, relays, callRelay, stop };
}

/**
 * Answers a request with the faults set for it. The order decides their effect: a status fault
 * replaces the handler, so nothing is stored, while a lost answer comes after the handler, so its
 * changes remain although the client gets no reply.
 */
async function answerWithFaults(
  { faults, requests, clock }: Context,
  names: string[],
  answer: () => Reply | Promise<Reply>,
) {
  const entry = logRequest(requests, { at: HOSTS.accounts, what: names[0] });
  await faults.delay(HOSTS.accounts, names);
  const fault = faults.take('status', HOSTS.accounts, names);
  const reply = fault
    ? { status: fault.status, body: (fault.body ?? {}) as object }
    : await answer();
  if (faults.take('loseAnswer', HOSTS.accounts, names)) throw new Refused();
  // Pages leave here, so the change fault does not apply to them and their log entry gets no
  // status.
  if (typeof reply === 'string') return { status: 200, headers: HTML_TYPE, body: reply };
  const { status, body } = reply;
  entry.status = status;
  const lie = faults.take('change', HOSTS.accounts, names);
  // The date comes from the context's clock, so it agrees with the times that accounts and
  // payments use.
  const headers = { ...JSON_TYPE, Date: new Date(clock()).toUTCString() };
  return { status, headers, body: JSON.stringify(lie ? lie.change(body) : body) };
}

/** Answers a call to the chain. Errors are part of the answer, whose status is always 200. */
function answerRpc(chain: Chain, { id, method, params }: Record<string, unknown>): object {
  const head = { jsonrpc: '2.0', id };
  try {
    return { ...head, result: chain.answer(String(method), params as unknown[]) };
  } catch (error) {
    return { ...head, error: { code: -32000, message: (error as Error).message } };
  }
}
