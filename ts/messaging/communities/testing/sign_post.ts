import sodium from 'libsodium-wrappers-sumo';
import { PellamService } from '../../../../protos';
import { MultiEncryptWrapperNode } from '../../../../zuvodizu/zuvodizu_util_nodejs';
import { toHex } from '../../../util/string';

interface NewPost {
  /** The id and the change number of the post. */
  id: number;
  dataMessage: PellamService.DataMessage.$Properties;
  author?: { publicKey: Uint8Array; privateKey: Uint8Array };
  sigTimestamp?: number;
}

/** Signs a post like its author, and returns it like the server. */
export function signPost({
  id,
  dataMessage,
  author = sodium.crypto_sign_seed_keypair(new Uint8Array(32).fill(7)),
  sigTimestamp = Date.now(),
}: NewPost) {
  const plaintext = PellamService.Content.encode({ sigTimestamp, dataMessage }).finish();
  const [data] = MultiEncryptWrapperNode.encryptForCommunity([{ plaintext }]).encryptedData;
  return {
    id,
    seqno: id,
    vessa_id: `15${toHex(author.publicKey)}`,
    posted: sigTimestamp / 1000,
    data: Buffer.from(data).toString('base64'),
    signature: Buffer.from(sodium.crypto_sign_detached(data, author.privateKey)).toString('base64'),
  };
}
