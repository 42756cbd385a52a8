/** The registry of all conversations. It has one model for each, which all callers share. */
import difference from 'lodash/difference.js';
import {
  type ConversationAttributes,
  ConversationTypeEnum,
} from '../../shared/conversation_records';
import { tell } from '../../shared/events';
import { PubKey } from '../../shared/pub_key';
import { log } from '../../util/logger';
import { getKnownAccount } from '../communities/blinded_ids';
import type { ConversationModel } from './conversation';

type BuildConversation = (record: ConversationAttributes) => ConversationModel;

const NOT_LOADED = 'ConvoHub.use().get() needs complete initial fetch';

export class ConvoController {
  /** All conversations by id: first those from the database, then new ones. */
  private readonly conversations = new Map<string, ConversationModel>();
  private isLoaded = false;
  private loading: Promise<void> | undefined;
  private build: BuildConversation | undefined;

  /**
   * Returns the conversation with this id. Throws until all conversations are loaded, so that no caller works
   * with an incomplete list.
   */
  get(id: string): ConversationModel | undefined {
    if (!this.isLoaded) throw new Error(NOT_LOADED);
    return this.conversations.get(id);
  }

  getUnsafe(id: string): ConversationModel | undefined {
    return this.get(id);
  }

  /**
   * Returns the chat with this person. For a blinded id, that is the chat with the account behind it, if we
   * know the account.
   */
  findChat(id: string): ConversationModel | undefined {
    const accountId = getKnownAccount(id);
    return (accountId && this.get(accountId)) || this.get(id);
  }

  getOrThrow(id: string): ConversationModel {
    const convo = this.get(id);
    if (!convo) throw new Error(`Conversation ${id} does not exist on ConvoHub.use().get()`);
    return convo;
  }

  getConversations(): ConversationModel[] {
    return [...this.conversations.values()];
  }

  /**
   * Returns the conversation with this id, or creates it. An existing one keeps its type. The
   * `initialPromise` of a new one resolves when the conversation is stored. If storing it fails, the promise
   * rejects, and the conversation is removed again.
   */
  getOrCreate(id: string, type: ConversationTypeEnum): ConversationModel {
    if (typeof id !== 'string') throw new TypeError("'id' must be a string");
    if (!Object.values(ConversationTypeEnum).includes(type)) {
      throw new TypeError(`'type' must be 'private' or 'group' or 'groupv2' but got: '${type}'`);
    }
    if (type === ConversationTypeEnum.GROUPV2 && !PubKey.is03Pubkey(id)) {
      throw new Error(
        'required v3 closed group but the pubkey does not match the 03 prefix for them',
      );
    }
    return this.get(id) ?? this.create([id], type)[0];
  }

  /** Creates those conversations that don't exist yet, with a single event for the screens. */
  createMissing(ids: string[], type: ConversationTypeEnum): void {
    const missing = ids.filter(id => !this.get(id));
    if (missing.length > 0) this.create(missing, type);
  }

  async getOrCreateAndWait(
    id: string | PubKey,
    type: ConversationTypeEnum,
  ): Promise<ConversationModel> {
    await this.loading;
    if (!id) throw new Error('getOrCreateAndWait: invalid id passed.');
    const convo = this.getOrCreate(id instanceof PubKey ? id.key : id, type);
    await convo.initialPromise;
    return convo;
  }

  getNicknameOrRealUsernameOrPlaceholder(pubKey: string): string {
    const convo = this.get(pubKey) ?? this.findChat(pubKey);
    return convo?.getNicknameOrRealUsernameOrPlaceholder() ?? PubKey.shorten(pubKey);
  }

  /** Loads all conversations with `fetchAll`. From then on, `build` creates the models of new ones. */
  load(fetchAll: () => Promise<ConversationModel[]>, build: BuildConversation): Promise<void> {
    if (this.conversations.size > 0) throw new Error('ConversationController: Already loaded!');
    this.build = build;
    this.loading = this.fill(fetchAll);
    return this.loading;
  }

  loadPromise(): Promise<void> | undefined {
    return this.loading;
  }

  reset(): void {
    this.loading = Promise.resolve();
    this.isLoaded = false;
    tell('conversationsRemoved', [...this.conversations.keys()]);
    this.conversations.clear();
  }

  /**
   * Removes the model of a conversation. The caller must delete the row and everything else that belongs to
   * the conversation.
   */
  drop(id: string): void {
    this.conversations.delete(id);
  }

  private create(ids: string[], type: ConversationTypeEnum): ConversationModel[] {
    const { build } = this;
    if (!build) throw new Error(NOT_LOADED);
    const convos = ids.map(id => build({ id, type }));
    for (const convo of convos) this.conversations.set(convo.id, convo);
    const saves = convos.map(saveNewConversation);
    const told = Promise.allSettled(saves).then(results => {
      const saved = convos.filter((_, index) => results[index].status === 'fulfilled');
      // Remove those that were not saved. Otherwise the next caller would get them with the same error.
      for (const convo of difference(convos, saved)) {
        if (this.conversations.get(convo.id) === convo) this.drop(convo.id);
      }
      if (saved.length === 0) return;
      tell(
        'conversationsAdded',
        saved.map(convo => convo.getConversationModelProps()),
      );
    });
    for (const [index, convo] of convos.entries()) {
      convo.initialPromise = told.then(() => saves[index]);
      // Prevents an "unhandled rejection"; callers that wait for the promise still get the error.
      convo.initialPromise.catch(() => {});
    }
    return convos;
  }

  private async fill(fetchAll: () => Promise<ConversationModel[]>): Promise<void> {
    try {
      for (const convo of await fetchAll()) this.conversations.set(convo.id, convo);
      this.isLoaded = true;
    } catch (error) {
      log.error('ConversationController: initial fetch failed', error);
      throw error;
    }
  }
}

const controller = new ConvoController();

export const ConvoHub = { use: () => controller };

async function saveNewConversation(convo: ConversationModel): Promise<void> {
  try {
    await convo.commit();
  } catch (error) {
    log.error(`Conversation save failed! ${convo.id} ${convo.get('type')}`, error);
    throw error;
  }
}
