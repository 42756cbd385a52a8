/** How somebody gets an account: a free name, a line for it, then a password. */
import { generateMnemonic } from '../../identity/mnemonic';
import { fromUInt8ArrayToBase64 } from '../../util/string';
import { parseZeltoline } from '../lines/zeltoline';
import { accountKey, seedOfPrivateKey, vessaIdOfSeed, walletAddressOfSeed } from './keys';
import { passwordBody, passwordProblem } from './passwords';
import { detail, OFFLINE, readText, safeJson } from './requests';

/** A line that the service keeps for us until we have signed up. */
export interface ClaimedLine {
  /** 11 digits */
  number: string;
  username: string;
  /** goes back to the service as it came */
  hold: unknown;
  /** 13 words */
  privateKey: string;
  /** the 16 bytes that the words hold */
  seed: Uint8Array;
}

/** Null when nobody knows. */
export async function usernameAvailable(
  typedName: string,
): Promise<{ free: boolean; reason?: string } | null> {
  const username = normalizeUsername(typedName);
  if (!username) return null;
  const path = `/account/username/${encodeURIComponent(username)}`;
  const answer = await safeJson({ method: 'GET', path });
  if (answer?.status !== 200) return null;
  return { free: Boolean(answer.body?.available), reason: readText(answer.body, 'reason') };
}

/** With a former line the words stay, and with them the account and the wallet; only the number is new. */
export async function claimLine(
  typedName: string,
  formerLine?: ClaimedLine | null,
): Promise<{ line: ClaimedLine } | { error: string }> {
  const username = normalizeUsername(typedName);
  const privateKey = formerLine?.privateKey ?? (await generateMnemonic());
  const seed = seedOfPrivateKey(privateKey);
  if (!seed) return { error: "Couldn't make your private key. Try again." };
  const answer = await safeJson({
    method: 'POST',
    path: '/account/line',
    body: {
      username,
      vessa_id: await vessaIdOfSeed(seed),
      evm_address: walletAddressOfSeed(seed),
    },
  });
  if (!answer) return { error: OFFLINE };
  const number = parseZeltoline(readText(answer.body, 'number'));
  const hold = answer.body?.hold;
  if (answer.status !== 200 || !number || !hold) {
    return { error: detail(answer, "Couldn't get you a Zeltoline") };
  }
  return { line: { number, username, hold, privateKey, seed } };
}

export async function finishSignUp(
  line: ClaimedLine,
  password: string,
): Promise<{ token: string } | { error: string }> {
  const problem = passwordProblem(password);
  if (problem) return { error: problem };
  const answer = await safeJson({
    method: 'POST',
    path: '/account/signup',
    body: {
      number: line.number,
      hold: line.hold,
      account_key: fromUInt8ArrayToBase64(accountKey(line.seed)),
      ...(await passwordBody(password)),
    },
  });
  if (!answer) return { error: OFFLINE };
  const token = readText(answer.body, 'token');
  if (answer.status !== 200 || !token) {
    return { error: detail(answer, "Couldn't create your account") };
  }
  return { token };
}

function normalizeUsername(typedName: string): string {
  return typedName.trim().replace(/^@/, '').toLowerCase();
}
