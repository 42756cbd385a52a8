import { assertUnreachable } from '../../shared/config_records';

/** The icons that we use from the icon font, as characters. */

const UPRIGHT = {
  ARROW_DOWN_TO_LINE: '\ue45a',
  ARROW_UP: '\ue04e',
  AT_SIGN: '\ue052',
  BAN: '\ue055',
  BUG: '\ue20c',
  CHECK: '\ue070',
  CHECK_CHECK: '\ue392',
  CHEVRON_DOWN: '\ue071',
  CHEVRON_UP: '\ue074',
  CIRCLE_ALERT: '\ue07b',
  CIRCLE_CHECK: '\ue226',
  CIRCLE_ELLIPSES: '\ue34a',
  CIRCLE_HELP: '\ue082',
  CIRCLE_PLUS: '\ue086',
  CIRCLE_X: '\ue088',
  CLAPERBOARD: '\ue29b',
  COPY: '\ue0a2',
  EYE: '\ue0be',
  EYE_OFF: '\ue0bf',
  FILE: '\ue0c4',
  GLOBE: '\ue0ec',
  HEART: '\ue0f6',
  IMAGE: '\ue0fa',
  IMAGE_PLAY: '\ue5e4',
  INFO: '\ue0ff',
  LINK: '\ue108',
  LOCK_KEYHOLE: '\ue536',
  LOG_OUT: '\ue112',
  MAIL: '\ue113',
  MAIL_OPEN: '\ue367',
  MAXIMIZE: '\ue116',
  MIC: '\ue11c',
  MOON: '\ue122',
  OCTAGON_X: '\ue12c',
  PAINTBRUSH_VERTICAL: '\ue2e8',
  PAUSE: '\ue132',
  PHONE: '\ue137',
  PHONE_CALL: '\ue138',
  PHONE_INCOMING: '\ue13a',
  PHONE_MISSED: '\ue13b',
  PHONE_OFF: '\ue13c',
  PHONE_OUTGOING: '\ue13d',
  PIN: '\ue259',
  PIN_OFF: '\ue2b6',
  PLAY: '\ue140',
  PLUS: '\ue141',
  QR_CODE: '\ue1df',
  RECTANGLE_ELLIPSES: '\ue21f',
  REFRESH_CW: '\ue149',
  REPEAT_2: '\ue416',
  SEARCH: '\ue155',
  SETTINGS: '\ue158',
  SMARTPHONE: '\ue167',
  SMILE: '\ue168',
  SMILE_PLUS: '\ue301',
  SQUARE: '\ue16b',
  SQUARE_CODE: '\ue16f',
  SQUARE_PLAY: '\ue486',
  SUN_MEDIUM: '\ue2b1',
  TIMER: '\ue1e0',
  TRASH2: '\ue18e',
  TRIANGLE_ALERT: '\ue193',
  USER_ROUND: '\ue46d',
  USER_ROUND_CHECK: '\ue46e',
  USER_ROUND_PEN: '\ue602',
  USER_ROUND_PLUS: '\ue471',
  USER_ROUND_X: '\ue472',
  USERS_ROUND: '\ue473',
  X: '\ue1b2',
} as const;

/** Mirrored in right-to-left languages, because they point in the direction of reading. */
const MIRRORED = {
  CHEVRON_LEFT: '\ue072',
  CHEVRON_RIGHT: '\ue073',
  EXTERNAL_LINK_ICON: '\ue4bd',
  MESSAGE_SQUARE: '\ue11b',
  MESSAGE_SQUARE_WARNING: '\ue57b',
  PENCIL: '\ue1f9',
  REPLY: '\ue22a',
  VOLUME_2: '\ue1ab',
  VOLUME_OFF: '\ue62b',
} as const;

export const LUCIDE_ICONS_UNICODE = { ...UPRIGHT, ...MIRRORED };
export type LucideUnicode = (typeof LUCIDE_ICONS_UNICODE)[keyof typeof LUCIDE_ICONS_UNICODE];

const all = new Set<string>(Object.values(LUCIDE_ICONS_UNICODE));
const mirrored = new Set<string>(Object.values(MIRRORED));

export function isLucideIcon(text: string): text is LucideUnicode {
  return all.has(text);
}

export function isIconToMirrorRtl(unicode: LucideUnicode): boolean {
  if (!all.has(unicode)) assertUnreachable(unicode as never, 'isIconToMirrorRtl: unknown case');
  return mirrored.has(unicode);
}
