import { getSodiumRenderer } from '../../../../identity';
import type { GroupPubkeyType } from '../../../../shared/pub_key';
import { fromHexToArray, stringToUint8Array } from '../../../../util/string';

/** Whether an admin of the group has signed the text. A signature of another length is refused with an error. */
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
