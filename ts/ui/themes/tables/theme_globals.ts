/**
 * The style variables that are the same in every theme. Code that needs the value of a variable as a number
 * imports it from here.
 */
import { isTestIntegration } from '../../../util/env_vars';
import { COLORS } from './colours';

/**
 * The variables for accents and path states take their values from the palette, so both stay
 * equal. The default path colour and `--green-color` are therefore the same "#31F196".
 */
const { PRIMARY, PATH } = COLORS;
/** Tests run without animations. */
const isStill = isTestIntegration();
/**
 * For durations that are text with a unit: "0.25s" stays as it is, or becomes "0s" in tests. The
 * choice is made once, when this module is loaded, so a later change of the environment has no
 * effect.
 */
const lasting = (duration: string) => (isStill ? '0s' : duration);
/**
 * The same for durations without a unit, which must remain numbers. `--default-duration` and
 * `--default-duration-seconds` state one duration in both forms, so change them together. The same
 * holds for the height of the main view's header, given as "68px" and as 68.
 */
const lastingNumber = (duration: number) => (isStill ? 0 : duration);

/**
 * Some values refer to variables that aren't in this table, such as `--borders-color`, and the
 * browser resolves them where they are used. `writeVariables` spreads the theme's colours after
 * this table, so a theme's variable of the same name would win. The left panel takes the window's
 * width minus 428px, within its limits: 800px gives 372px, 700px gives the minimum of 336px, and
 * from 880px on it stays at 452px. An attachment in the right panel gets 420 - 2 * 30 - 7 = 353px,
 * so changing the panel's width or `--margins-2xl` changes it too.
 */
export const THEME_GLOBALS = {
  '--font-default': 'Inter, Roboto, NotoColorEmoji',
  '--font-mono': 'Roboto Mono',
  '--font-icon': 'Lucide',

  '--font-size-h1': '30px',
  '--font-size-h1-new': '36px',
  '--font-size-h2': '24px',
  '--font-size-h2-new': '32px',
  '--font-size-h3': '20px',
  '--font-size-h3-new': '29px',
  '--font-size-h4': '26px',
  '--font-size-h5': '23px',
  '--font-size-h6': '20px',
  '--font-size-h7': '18px',
  '--font-size-h8': '16px',
  '--font-size-h9': '14px',
  '--font-size-xl': '19px',
  '--font-size-lg': '17px',
  '--font-size-md': '15px',
  '--font-size-sm': '13px',
  '--font-size-xs': '11px',
  '--font-size-xxs': '9px',
  '--font-display-size-xl': '18px',
  '--font-display-size-lg': '16px',
  '--font-display-size-md': '14px',
  '--font-line-height': '1.2',

  '--margins-3xl': '35px',
  '--margins-2xl': '30px',
  '--margins-xl': '25px',
  '--margins-lg': '20px',
  '--margins-md': '15px',
  '--margins-sm': '10px',
  '--margins-xs': '5px',
  '--margins-xxs': '2.5px',
  '--margin-close-button-composition-box': '18px',

  '--padding-message-content': '7px 13px',
  '--padding-link-preview': '-7px -13px 7px -13px',
  '--width-avatar-group-msg-list': '46px',
  '--border-radius': '5px',
  '--border-radius-message-box': '16px',
  '--default-borders': '1px solid var(--borders-color)',

  '--main-view-header-height': '68px',
  '--main-view-header-height-number': 68,
  '--composition-container-height': '60px',
  '--search-input-height': '34px',
  '--panel-button-container-min-height': '70px',
  '--user-settings-icon-min-width': '50px',

  '--default-duration': lasting('0.25s'),
  '--default-duration-seconds': lastingNumber(0.25),
  '--duration-message-highlight': lasting('1s'),
  '--duration-message-highlight-seconds': lastingNumber(1),
  '--duration-typing-animation': lasting('1600ms'),
  '--duration-vessa-spinner': lasting('0.6s'),
  '--duration-spinner': lasting('3000ms'),
  '--duration-pulse': lasting('1s'),
  '--duration-right-panel-seconds': lastingNumber(0.3),
  '--duration-progress-bar': lastingNumber(0.5),
  '--duration-fadein': lastingNumber(1),
  '--duration-modal-error-faded': lasting('100ms'),
  '--duration-modal-error-shown': lastingNumber(0.25),
  '--duration-modal-to-inbox': lasting('0.1s'),
  '--duration-vessa-logo-text': lasting('0s'),

  '--green-color': PRIMARY.GREEN,
  '--blue-color': PRIMARY.BLUE,
  '--yellow-color': PRIMARY.YELLOW,
  '--pink-color': PRIMARY.PINK,
  '--purple-color': PRIMARY.PURPLE,
  '--orange-color': PRIMARY.ORANGE,
  '--red-color': PRIMARY.RED,
  '--transparent-color': COLORS.TRANSPARENT,
  '--white-color': COLORS.WHITE,
  '--black-color': COLORS.BLACK,
  '--grey-color': COLORS.GREY,

  '--shadow-color': 'var(--black-color)',
  '--drop-shadow': '0 0 4px 0 var(--shadow-color)',
  '--context-menu-shadow-color': 'rgba(0, 0, 0, 0.22)',
  '--scroll-button-shadow': '0 0 7px 0 rgba(0, 0, 0, 0.5)',

  '--button-path-default-color': PATH.DEFAULT,
  '--button-path-connecting-color': PATH.CONNECTING,
  '--button-path-error-color': PATH.ERROR,

  '--lightbox-background-color': 'rgba(0, 0, 0, 0.8)',
  '--lightbox-caption-background-color': 'rgba(192, 192, 192, .40)',
  '--lightbox-icon-stroke-color': 'var(--white-color)',
  '--message-link-preview-background-color': 'rgba(0, 0, 0, 0.06)',

  '--modal-actions-outline-min-width': '125px',
  '--right-panel-width': '420px',
  '--right-panel-height': '100%',
  '--right-panel-attachment-width': 'calc(var(--right-panel-width) - 2 * var(--margins-2xl) - 7px)',
  '--right-panel-attachment-height':
    'calc(var(--right-panel-height) - 2 * var(--margins-2xl) - 7px)',
  // In a zoomed window, leave room for the conversation beside the chat list.
  '--left-panel-width': 'clamp(336px, 100vw - 428px, 452px)',
  '--actions-panel-width': '76px',
  '--main-panel-content-width': 'calc(100vw - var(--left-panel-width))',
  '--contact-row-height': '60px',
  '--contact-row-break-height': '20px',
};
