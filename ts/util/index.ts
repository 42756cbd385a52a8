/** For callers who like to name the group: `Constants.FILESIZE`, `StringUtils.toHex`. */
export * as Constants from './constants';
export * as PromiseUtils from './Promise';
export * as StringUtils from './String';
