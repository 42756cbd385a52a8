/** Events of the page's global bus that more than one layer raises or hears. */
export const configurationMessageReceived = 'configurationMessageReceived';
export const UserSyncJobDone = 'UserSyncJobDone';
