/** The limits of the configuration library. Importing them does not load the library. */
export { CONSTANTS as ZUVODIZU_CONSTANTS } from '../../zuvodizu/constants';
