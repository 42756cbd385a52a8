import punycode from 'punycode/';
import { tr } from '../../../localization/locale_tools';
import { vessaIdForZeltoline } from '../../../network/lines/line_registry';
import { parseZeltoline, prettyZeltoline } from '../../../network/lines/zeltoline';
import { TNSResolve } from '../../../network/storage/tns_resolve';
import { PubKey } from '../../../shared/pub_key';
import { NotFoundError } from '../../../util/errors';
import { log } from '../../../util/logger';

type FoundAccount = { id: string } | { error: string };

/** Finds an account by its id, its Zeltoline (an 11-digit number) or its registered name. Never rejects. */
export async function findAccount(typed: string): Promise<FoundAccount> {
  const line = parseZeltoline(typed);
  if (line) return findByLine(line);
  const text = punycode.toASCII(typed.trim());
  const id = text.toLowerCase();
  if (PubKey.is05Pubkey(id)) return { id };
  // Refuse ids that don't belong to a person, such as those of groups.
  if (!text || PubKey.validate(id) || PubKey.is03Pubkey(id)) {
    return { error: tr('accountIdErrorInvalid') };
  }
  if (!new RegExp(TNSResolve.tnsNameRegex).test(text))
    return { error: tr('tnsErrorNotRecognized') };
  return findByName(text);
}

async function findByLine(line: string): Promise<FoundAccount> {
  try {
    const id = await vessaIdForZeltoline(line);
    return id ? { id } : { error: `Zeltoline ${prettyZeltoline(line)} doesn't exist` };
  } catch (error) {
    log.warn('could not look up a Zeltoline:', error);
    return {
      error: `Couldn't look up Zeltoline ${prettyZeltoline(line)}. Check your connection.`,
    };
  }
}

async function findByName(name: string): Promise<FoundAccount> {
  try {
    const id = await TNSResolve.getVessaIDForTnsName(name);
    return PubKey.is05Pubkey(id) ? { id } : { error: tr('tnsErrorNotRecognized') };
  } catch (error) {
    if (error instanceof NotFoundError) return { error: tr('tnsErrorNotRecognized') };
    log.warn('could not look up a name:', error);
    return { error: tr('tnsErrorUnableToSearch') };
  }
}
