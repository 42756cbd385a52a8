/** Names of images for screen readers. */
export const AriaLabels = {
  quoteImageThumbnail: 'Thumbnail of image from quoted message',
  screenshotVideoInMsg: 'Screenshot of video in message',
  imageAttachmentAlt: 'Image attached to message',
  stagedAttachment: 'Staged attachment',
  imageSentInConversation: 'Image sent in conversation',
  imageStagedLinkPreview: 'Image of staged link preview',
  imageLinkPreview: 'Image of link preview',
};
