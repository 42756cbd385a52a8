import sodium from 'libsodium-wrappers-sumo';
import { PellamService } from '../../../../protos';
import { MultiEncryptWrapperNode } from '../../../../zuvodizu/zuvodizu_util_nodejs';
import { toHex } from '../../../util/string';

interface NewPost {
  /** Used both as the id and as the change number of the post. */
  id: number;
  dataMessage: PellamService.DataMessage.$Properties;
  author?: { publicKey: Uint8Array; privateKey: Uint8Array };
  sigTimestamp?: number;
}

/** Signs a post as its author would, and returns it in the form in which the server sends it. */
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
