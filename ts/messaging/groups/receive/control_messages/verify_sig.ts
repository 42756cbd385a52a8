import { getSodiumRenderer } from '../../../../identity';
import type { GroupPubkeyType } from '../../../../shared/pub_key';
import { fromHexToArray, stringToUint8Array } from '../../../../util/string';

/**
 * Returns true if an admin of the group has signed the text. Throws if the signature has the wrong length.
 */
export async function verifySig(
  text: string,
  signature: Uint8Array | null | undefined,
  groupPk: GroupPubkeyType,
): Promise<boolean> {
  const sodium = await getSodiumRenderer();
  return sodium.crypto_sign_verify_detached(
    signature ?? new Uint8Array(),
    stringToUint8Array(text),
    fromHexToArray(groupPk.slice(2)),
  );
}
