import { ATTACHMENT_DEFAULT_MAX_SIDE } from '../../messaging/attachments/attachment';

/** Of a photo that is shown without being asked for. */
export const MAX_PIXELS = ATTACHMENT_DEFAULT_MAX_SIDE ** 2;
