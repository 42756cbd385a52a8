import { ATTACHMENT_DEFAULT_MAX_SIDE } from '../../messaging/attachments/attachment';

/** Larger photos are not shown, because decoding them could fill the memory. */
export const MAX_PIXELS = ATTACHMENT_DEFAULT_MAX_SIDE ** 2;
