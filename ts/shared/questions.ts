/**
 * What lower rooms have to ask of rooms above them. The page answers all of it when it starts; an answer
 * left out does not compile. Before adding one, look for a way without: move the function up, pass the
 * value in, or let the screen tell the lower room beforehand.
 *
 * Storage gives out the real models without importing them. Their rooms add the types:
 *
 *     declare module '../../shared/questions' {
 *       interface LoadedModels { message: MessageModel }
 *     }
 */
import type { ConversationAttributes } from './conversation_records';
import type { MessageAttributes } from './message_records';

// biome-ignore lint/suspicious/noEmptyInterface: the models fill it
export interface LoadedModels {}

interface HasId {
  id: string;
}

interface HasFiles extends HasId {
  /** deletes the files that belong to it */
  cleanup(): Promise<unknown>;
}

export type LoadedMessage = LoadedModels extends { message: infer Model extends HasId }
  ? Model
  : HasId & MessageAttributes;

export type LoadedConversation = LoadedModels extends { conversation: infer Model extends HasFiles }
  ? Model
  : HasFiles & ConversationAttributes;

export interface Questions {
  /** with `skipTimerInit`, a message does not start its countdown */
  buildMessage(attributes: MessageAttributes & { skipTimerInit?: boolean }): LoadedMessage;
  buildConversation(attributes: ConversationAttributes): LoadedConversation;
  /** a saved message may be the next one to disappear */
  checkExpiringMessages(): void;
  /** The configuration worker has died, and its objects with it. No object is used before its `init`. */
  rebuildConfigObjects(): Promise<unknown>;
}

let answers: Questions | undefined;

export function answerQuestions(newAnswers: Questions): void {
  answers = newAnswers;
}

export function ask(): Questions {
  if (!answers) throw new Error('Nobody can answer yet');
  return answers;
}

export function areQuestionsAnswered(): boolean {
  return answers !== undefined;
}
