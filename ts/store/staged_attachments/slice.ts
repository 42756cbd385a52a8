/** The files that were added to each conversation's composer, but not sent yet. */
import { createSlice, type PayloadAction } from '@reduxjs/toolkit';
import partition from 'lodash/partition.js';
import { log } from '../../util/logger';
import { chatMerged } from '../conversations/slice';
import { createSelector } from '../create_selector';
import type { InboxState } from '../store';

export interface StagedAttachment {
  stagedAttachmentId: string;
  file: File;
  size: number;
  contentType: string;
  fileName: string;
  /** The object URL of the preview. Empty if there is none. */
  url: string;
  videoUrl?: string;
  isVoiceMessage: boolean;
  fileSize: null;
  screenshot: null;
  thumbnail: null;
  /** Formatted for display. */
  duration?: string;
  /**
   * True while the message with this file is being created. If that fails, it is false again, and the next
   * message includes the file.
   */
  isBeingSent?: boolean;
}

interface StagedAttachmentsState {
  stagedAttachments: Record<string, StagedAttachment[]>;
}

export const getEmptyStagedAttachmentsState = (): StagedAttachmentsState => ({
  stagedAttachments: {},
});

export const stagedAttachmentsSlice = createSlice({
  name: 'stagedAttachments',
  initialState: getEmptyStagedAttachmentsState(),
  reducers: {
    addStagedAttachmentsInConversation(
      { stagedAttachments },
      { payload }: PayloadAction<{ conversationKey: string; newAttachments: StagedAttachment[] }>,
    ) {
      const { conversationKey, newAttachments } = payload;
      const present = stagedAttachments[conversationKey] ?? [];
      const all = [...present.filter(isWaiting), ...newAttachments];
      if (all.length > 1 && all.some(one => one.isVoiceMessage)) {
        log.warn(
          'Only one voice note can be staged, and it cannot be mixed with other attachments',
        );
        return;
      }
      const ids = new Set(present.map(one => one.stagedAttachmentId));
      const added = newAttachments.filter(one => !ids.has(one.stagedAttachmentId));
      if (added.length > 0) stagedAttachments[conversationKey] = [...present, ...added];
    },
    removeStagedAttachmentsInConversation(
      { stagedAttachments },
      { payload }: PayloadAction<{ conversationKey: string; ids: string[] }>,
    ) {
      const { conversationKey, ids } = payload;
      const left = stagedAttachments[conversationKey]?.filter(
        one => !ids.includes(one.stagedAttachmentId),
      );
      if (left?.length) stagedAttachments[conversationKey] = left;
      else delete stagedAttachments[conversationKey];
    },
    markAsBeingSent(
      { stagedAttachments },
      { payload }: PayloadAction<{ conversationKey: string; ids: string[]; isBeingSent: boolean }>,
    ) {
      for (const one of stagedAttachments[payload.conversationKey] ?? []) {
        if (payload.ids.includes(one.stagedAttachmentId)) one.isBeingSent = payload.isBeingSent;
      }
    },
  },
  extraReducers: builder =>
    // When a chat is merged into another one, move its files there. Files that are being sent stay, since
    // their message belongs to the old chat.
    builder.addCase(chatMerged, ({ stagedAttachments }, { payload: { from, to } }) => {
      const [waiting, leaving] = partition(stagedAttachments[from] ?? [], isWaiting);
      if (waiting.length === 0) return;
      stagedAttachments[from] = leaving;
      stagedAttachments[to] = [...(stagedAttachments[to] ?? []), ...waiting];
    }),
});

export const {
  addStagedAttachmentsInConversation,
  markAsBeingSent,
  removeStagedAttachmentsInConversation,
} = stagedAttachmentsSlice.actions;

const NOTHING: StagedAttachment[] = [];
const isWaiting = (attachment: StagedAttachment) => !attachment.isBeingSent;

const getStagedAttachments = (state: InboxState, conversationKey: string | undefined) =>
  state.stagedAttachments.stagedAttachments[conversationKey ?? ''] ?? NOTHING;

export const getStagedAttachmentsForCurrentConversation = (state: InboxState) =>
  getStagedAttachments(state, state.conversations.selectedConversation);

/** Returns the files that belong to the next message. */
export const getWaitingAttachments = createSelector([getStagedAttachments], staged =>
  staged.filter(isWaiting),
);
