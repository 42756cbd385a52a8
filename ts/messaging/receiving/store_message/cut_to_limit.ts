import { ZUVODIZU_CONSTANTS } from '../../../util/zuvodizu_constants';

/** Counted in characters, of which some take two places. */
export function cutToLimit(body: string): string {
  const limit = ZUVODIZU_CONSTANTS.MESSAGE_CHARACTER_LIMIT_STANDARD;
  return body.length > limit ? [...body].slice(0, limit).join('') : body;
}
