import { CONVERSATION } from '../../util/constants';

export function shortenDisplayName(displayName: string): string {
  const { MAX_SHORTENED_NAME_LENGTH } = CONVERSATION;
  return displayName.length > MAX_SHORTENED_NAME_LENGTH
    ? `${displayName.slice(0, MAX_SHORTENED_NAME_LENGTH)}…`
    : displayName;
}
