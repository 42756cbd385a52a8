import { ZUVODIZU_CONSTANTS } from '../../../util/zuvodizu_constants';

/** The limit is in characters, of which some take two places in the string. */
export function cutToLimit(body: string): string {
  const limit = ZUVODIZU_CONSTANTS.MESSAGE_CHARACTER_LIMIT_STANDARD;
  return body.length > limit ? [...body].slice(0, limit).join('') : body;
}
