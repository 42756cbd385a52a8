/**
 * The door through which storage reaches the models, which stand above it. They open it when the
 * page starts, and add their types to `ModelRegistry` by declaration merging, so that everybody who
 * loads a message gets the real model without storage importing it:
 *
 *     declare module './models' {
 *       interface ModelRegistry { message: MessageModel; messageAttributes: MessageAttributes }
 *     }
 */
import type { StoredConversation, StoredMessage } from '../shared/sql_operations';

// biome-ignore lint/suspicious/noEmptyInterface: the models fill it
export interface ModelRegistry {}

interface HasFiles {
  /** deletes the files that belong to it */
  cleanup(): Promise<unknown>;
}

export type MessageAttributes = ModelRegistry extends { messageAttributes: infer Attributes }
  ? Attributes
  : StoredMessage;

export type ConversationAttributes = ModelRegistry extends {
  conversationAttributes: infer Attributes;
}
  ? Attributes
  : StoredConversation;

export type MessageModel = ModelRegistry extends {
  message: infer Model extends HasFiles & { id: string };
}
  ? Model
  : HasFiles & StoredMessage;

export type ConversationModel = ModelRegistry extends { conversation: infer Model extends HasFiles }
  ? Model
  : HasFiles & StoredConversation;

export interface Models {
  /** with `skipTimerInit` in its attributes, a message does not start its countdown */
  buildMessage(attributes: MessageAttributes & { skipTimerInit?: boolean }): MessageModel;
  buildConversation(attributes: ConversationAttributes): ConversationModel;
  /** a saved message may be the next one to disappear */
  updateExpiringMessagesCheck(): void;
}

let models: Models | undefined;

export function openModels(newModels: Models): void {
  models = newModels;
}

export function getModels(): Models {
  if (!models) throw new Error('The models are not there yet');
  return models;
}

export function hasModels(): boolean {
  return models !== undefined;
}
