import { CONVERSATION } from '../../util/constants';
import { cutAfterCharacters } from '../../util/string';

export function shortenDisplayName(displayName: string): string {
  const beginning = cutAfterCharacters(displayName, CONVERSATION.MAX_SHORTENED_NAME_LENGTH);
  return beginning === displayName ? displayName : `${beginning}…`;
}
