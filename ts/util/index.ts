/** For callers who like to name the group: `Constants.FILESIZE`, `StringUtils.toHex`. */
export * as Constants from './constants';
export * as PromiseUtils from './promise';
export * as StringUtils from './string';
