import { ZUVODIZU_CONSTANTS } from '../../../util/zuvodizu_constants';

/**
 * Shortens a text to the greatest length of a message. The limit counts characters, some of which take two
 * places in the string.
 */
export function cutToLimit(body: string): string {
  const limit = ZUVODIZU_CONSTANTS.MESSAGE_CHARACTER_LIMIT_STANDARD;
  return body.length > limit ? [...body].slice(0, limit).join('') : body;
}
