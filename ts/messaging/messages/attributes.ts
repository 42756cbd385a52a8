import type { MessageAttributes } from '../../shared/message_records';
import { READ_MESSAGE_STATE } from '../../shared/message_records';
import { uuidV4 } from '../../util/uuid';

export type NewMessageAttributes = Omit<MessageAttributes, 'id'> & {
  id?: string;
  /** If true, creating the model does not set when the message expires. */
  skipTimerInit?: boolean;
};

/** Fills missing fields of the given record with default values, and returns it. */
export function fillMessageAttributesWithDefaults(record: NewMessageAttributes): MessageAttributes {
  record.expireTimer ??= 0;
  record.id ??= uuidV4();
  record.unread ??= READ_MESSAGE_STATE.read;
  // Remove two fields that older versions stored.
  Reflect.deleteProperty(record, 'delivered');
  Reflect.deleteProperty(record, 'delivered_to');
  return record as MessageAttributes;
}
