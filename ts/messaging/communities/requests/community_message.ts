/*
 * Converts messages between the JSON of community servers and an object, and signs them. A message
 * to send is created with its content, signed by one of the two signing methods, and then turned
 * into JSON. A received one comes in through `fromJson`. Both signing methods sign the same
 * decoded bytes and finish in `addSignature`, which returns a copy, so callers have to go on with
 * the returned message.
 */
import { signWithX25519 } from '../../../../zuvodizu/crypto/xed25519';
import { getSodiumRenderer } from '../../../identity';
import { UserUtils } from '../../../identity/user';
import { fromBase64ToArray, fromHexToArray, fromUInt8ArrayToBase64 } from '../../../util/string';
import { TolvanBlinding } from './blinding';

interface CommunityMessageFields {
  /**
   * The signature covers the decoded bytes, not this text.
   */
  base64EncodedData: string;
  /** In milliseconds. For received messages, this is the server's time. */
  sentTimestamp: number;
  /**
   * Missing until the message is signed.
   */
  base64EncodedSignature?: string;
  sender?: string;
  serverId?: number;
  /** The ids of the attached files on the server. */
  filesToLink?: string[];
}

type IdentityKeyPair = Awaited<ReturnType<typeof UserUtils.getIdentityKeyPair>>;

/** A message in the format of community servers. It is immutable: signing returns a new one. */
export class OpenGroupMessageV2 implements CommunityMessageFields {
  readonly base64EncodedData: string;
  readonly sentTimestamp: number;
  readonly base64EncodedSignature?: string;
  readonly sender?: string;
  readonly serverId?: number;
  readonly filesToLink?: string[];

  /**
   * Each field must be assigned here, because `addSignature` creates its copy from the fields of
   * the instance. A field left out would be lost on signing.
   */
  constructor(fields: CommunityMessageFields) {
    this.base64EncodedData = fields.base64EncodedData;
    this.sentTimestamp = fields.sentTimestamp;
    this.base64EncodedSignature = fields.base64EncodedSignature;
    this.sender = fields.sender;
    this.serverId = fields.serverId;
    this.filesToLink = fields.filesToLink;
  }

  static fromJson(json: Record<string, unknown>): OpenGroupMessageV2 {
    const { data, timestamp, server_id, public_key, signature, files } = json;
    // Only the content and the time are required, and a time of 0 counts as missing. The types of
    // the values aren't checked, just cast.
    if (!data || !timestamp) throw new Error('OpengroupV2Message fromJson() failed');
    return new OpenGroupMessageV2({
      base64EncodedData: data as string,
      sentTimestamp: timestamp as number,
      serverId: server_id as number | undefined,
      sender: public_key as string | undefined,
      base64EncodedSignature: signature as string | undefined,
      filesToLink: files as string[] | undefined,
    });
  }

  /** Signs the message with our account's key, for servers without blinded ids. */
  async sign(ourKeyPair: IdentityKeyPair): Promise<OpenGroupMessageV2> {
    // Our key pair can be missing, and without it there is nothing to sign with.
    if (!ourKeyPair) throw new Error("Couldn't find user X25519 key pair");
    return this.addSignature(signWithX25519(new Uint8Array(ourKeyPair.privKey), this.getBytes()));
  }

  /** Signs the message with our blinded key for this server. `serverPublicKey` is in hex. */
  async signWithBlinding(serverPublicKey: string): Promise<OpenGroupMessageV2> {
    const signingKeys = await UserUtils.getUserED25519KeyPairBytes();
    const sodium = await getSodiumRenderer();
    const server = fromHexToArray(serverPublicKey);
    // Both halves have to be passed on, since getTolvanSignature uses the blinded key only if it
    // gets the two of them.
    const { secretKey, publicKey } = TolvanBlinding.getBlindingValues(server, signingKeys, sodium);
    const signature = await TolvanBlinding.getTolvanSignature({
      blinded: true,
      ka: secretKey,
      kA: publicKey,
      toSign: this.getBytes(),
      signingKeys,
    });
    return this.addSignature(signature);
  }

  /**
   * Puts the content under `data`, the key that `fromJson` reads. Direct messages have it under
   * `message`, and the rest is the same.
   */
  toJson() {
    return { data: this.base64EncodedData, ...this.getOtherJson() };
  }

  /** Returns the message in the format for direct messages. */
  toBlindedMessageRequestJson() {
    return { message: this.base64EncodedData, ...this.getOtherJson() };
  }

  /**
   * Missing values are left out completely, as spreading undefined adds no key. The same goes for
   * a `serverId` of 0 and an empty sender. An empty list of files is still sent as `files: []`,
   * because an empty array is truthy.
   */
  private getOtherJson() {
    const { sentTimestamp, serverId, sender, base64EncodedSignature, filesToLink } = this;
    return {
      timestamp: sentTimestamp,
      ...(serverId && { server_id: serverId }),
      ...(sender && { public_key: sender }),
      ...(base64EncodedSignature && { signature: base64EncodedSignature }),
      ...(filesToLink && { files: filesToLink }),
    };
  }

  private getBytes(): Uint8Array {
    return fromBase64ToArray(this.base64EncodedData);
  }

  private addSignature(signature: Uint8Array): OpenGroupMessageV2 {
    // An empty signature would be left out of the JSON without notice, so it has to fail here.
    if (!signature.length) throw new Error("Couldn't sign message (signature empty)");
    const base64EncodedSignature = fromUInt8ArrayToBase64(signature);
    return new OpenGroupMessageV2({ ...this, base64EncodedSignature });
  }
}
