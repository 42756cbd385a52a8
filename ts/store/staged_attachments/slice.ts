/** The files that wait in each conversation's composer. */
import { createSlice } from '@reduxjs/toolkit';

export interface StagedAttachment {
  stagedAttachmentId: string;
  file: File;
  /** in bytes */
  size: number;
  contentType: string;
  fileName: string;
  /** of its picture; empty where there is none */
  url: string;
  videoUrl?: string;
  isVoiceMessage: boolean;
  fileSize: null;
  screenshot: null;
  thumbnail: null;
  /** as it is shown */
  duration?: string;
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
  reducers: {},
});
