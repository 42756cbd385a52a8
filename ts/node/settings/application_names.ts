/*
 * Takes these values from `package.json`, so they are changed there.
 */
import { name, productName, version } from '../../../package.json';

export const APP_NAME = productName;
export const APP_VERSION = version;
export const PACKAGE_NAME = name;
