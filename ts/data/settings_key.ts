/** The ids under which settings, flags and small records are stored in the database table `items`. */
export const SettingsKey = {
  settingsReadReceipt: 'read-receipt-setting',
  settingsTypingIndicator: 'typing-indicators-setting',
  settingsLinkPreview: 'link-preview-setting',
  hasLinkPreviewPopupBeenDisplayed: 'hasLinkPreviewPopupBeenDisplayed',
  notificationBeforeOff: 'notification-setting-before-off',
  hasGiphyIntegrationEnabled: 'hasGiphyIntegrationEnabled',
  hasBlindedMsgRequestsEnabled: 'hasBlindedMsgRequestsEnabled',
  /** What notifications show: "message", "name", "count" or "off". */
  settingsNotification: 'notification-setting',
  settingsAudioNotification: 'audio-notification-setting',
  settingsOpengroupPruning: 'prune-setting',
  // The main process stores these three in `config.json`, not in the database.
  settingsAutoUpdate: 'auto-update',
  mediaPermissions: 'media-permissions',
  callMediaPermissions: 'call-media-permissions',

  settingsTheme: 'settingsTheme',
  hasFollowSystemThemeEnabled: 'hasFollowSystemThemeEnabled',
  settingsMenuBar: 'hide-menu-bar',
  settingsSpellCheck: 'spell-check',
  spellCheckEnabled: 'spell-check',
  /** If true, Shift+Enter sends the message and Enter begins a new line. */
  hasShiftSendEnabled: 'hasShiftSendEnabled',
  audioAutoplay: 'audioAutoplay',
  /** From 0 to 1. */
  lightboxVideoVolume: 'lightboxVideoVolume',
  /** The skin tone, and how often each emoji is used. */
  emojiChoices: 'emojiChoices',
  settingsStartInTray: 'start-in-tray-setting',

  showOnboardingAccountJustCreated: 'showOnboardingAccountJustCreated',
  hideRecoveryPassword: 'hideRecoveryPassword',
  showRecoveryPhrasePrompt: 'showRecoveryPhrasePrompt',
  dismissedRecoveryPhrasePrompt: 'dismissedRecoveryPhrasePrompt',
  hideMessageRequests: 'hideMessageRequests',
  lastMessageGroupsRegenerated: 'lastMessageGroupsRegenerated',
  unsupportedMessageBannerTriggeredAtMs: 'unsupportedMessageBannerTriggeredAtMs',
  unsupportedMessageBannerOtherDeviceTriggeredAtMs:
    'unsupportedMessageBannerOtherDeviceTriggeredAtMs',
  unsupportedMessageBannerDismissedAtMs: 'unsupportedMessageBannerDismissedAtMs',
  /** True if the database was closed properly. Only the main process changes it. */
  lastShutdownWasGraceful: 'lastShutdownWasGraceful',

  hasSyncedInitialConfigurationItem: 'hasSyncedInitialConfigurationItem',
  /** True after an account was restored, until its configuration has been read from the network. */
  isFirstMergeMissing: 'isFirstMergeMissing',
  latestUserProfileEnvelopeTimestamp: 'latestUserProfileEnvelopeTimestamp',
  latestUserContactsEnvelopeTimestamp: 'latestUserContactsEnvelopeTimestamp',
  latestUserGroupEnvelopeTimestamp: 'latestUserGroupEnvelopeTimestamp',

  identityKey: 'identityKey',
  /** Our account id, followed by ".1". */
  numberId: 'number_id',
  /** 32 bytes in hex. Encrypts all attachment files. */
  localAttachmentEncryptionKey: 'local_attachment_encrypted_key',
  blocked: 'blocked',
  clearedConversations: 'clearedConversations',
  earlyChanges: 'earlyChanges',
  pendingMessages: 'pendingMessages',
  ringingCall: 'ringingCall',
  urlInteractions: 'urlInteractions',
  ctaInteractions: 'ctaInteractions',
} as const;

export const KNOWN_BLINDED_KEYS_ITEM = 'KNOWN_BLINDED_KEYS_ITEM';
export const SNODE_POOL_ITEM_ID = 'SNODE_POOL_ITEM_ID';
