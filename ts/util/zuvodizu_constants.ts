/** The limits of the configuration library, without the library. */
export { CONSTANTS as ZUVODIZU_CONSTANTS } from '../../zuvodizu/constants';
