import { useEffect, useState } from 'react';
import { GoogleChrome, MIME } from '../../../../messaging/attachments/content_types';
import { getAudioDuration, getVideoDuration } from '../../../../messaging/attachments/media_files';
import { getPropsForAttachment } from '../../../../messaging/messages/render_props/attachment_props';
import { StoredMessages } from '../../../../messaging/messages/stored_messages';
import type { AttachmentType, PropsForAttachment } from '../../../../shared/attachment_records';
import { useMessageAttachments, useMessageStatus } from '../../../../store/messages/hooks';
import { log } from '../../../../util/logger';

export interface DetailedAttachment extends PropsForAttachment {
  /** The URL of the uploaded file. */
  remoteUrl: string | undefined;
  duration?: string;
}

export interface MessageInfoDetails {
  /** The reason why the message was not sent. */
  errors: string | undefined;
  attachments: DetailedAttachment[];
}

/** Returns the details of a message. Reads them again when its files change, and when it is sent or fails. */
export function useMessageInfo(messageId: string | undefined): MessageInfoDetails | undefined {
  const attachments = useMessageAttachments(messageId);
  const status = useMessageStatus(messageId);
  const [loaded, setLoaded] = useState<{ messageId?: string; details?: MessageInfoDetails }>({});
  // biome-ignore lint/correctness/useExhaustiveDependencies: read the details again when one of these changes
  useEffect(() => {
    let isOld = false;
    getPropsForMessageInfo(messageId)
      .then(details => isOld || setLoaded({ messageId, details }))
      .catch(error => log.error('the details of a message could not be read:', error));
    return () => {
      isOld = true;
    };
  }, [messageId, attachments, status]);
  return loaded.messageId === messageId ? loaded.details : undefined;
}

async function getPropsForMessageInfo(
  messageId: string | undefined,
): Promise<MessageInfoDetails | undefined> {
  const message = messageId && (await StoredMessages.getMessageById(messageId));
  if (!message) return undefined;
  const attachments: DetailedAttachment[] = [];
  for (const attachment of message.getAttachments() ?? []) {
    attachments.push({
      ...getPropsForAttachment(attachment),
      remoteUrl: attachment.url,
      duration: await readDuration(attachment),
    });
  }
  return { errors: message.get('errors') || undefined, attachments };
}

/**
 * Returns the length of a sound or video as a text. Returns undefined if the file can't be read, so that the
 * other details are still shown.
 */
async function readDuration({ path, contentType }: AttachmentType): Promise<string | undefined> {
  if (!path || !contentType) return undefined;
  const isVideo = GoogleChrome.isVideoTypeSupported(contentType);
  if (!isVideo && !MIME.isAudio(contentType)) return undefined;
  const { url } = getPropsForAttachment({ path });
  try {
    return await (isVideo ? getVideoDuration : getAudioDuration)({ objectUrl: url, contentType });
  } catch (error) {
    log.warn('the length of a file could not be read:', error);
    return undefined;
  }
}
