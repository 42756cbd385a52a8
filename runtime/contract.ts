/**
 * What an application's main process and its pages agree on. Each member but the last maps names
 * to function types; the functions' parameters and answers are what travels.
 */
export type Contract = {
  /** Calls that pages make and the main process answers. */
  pageCalls: object;
  /** Notices from pages to the main process: no answer. */
  pageNotices: object;
  /** Calls that the main process makes and a page answers. */
  mainCalls: object;
  /** Notices from the main process to a page: no answer. */
  mainNotices: object;
  /** What a page knows before its first script runs. */
  startRecord: unknown;
};

export type Name<Functions> = keyof Functions & string;

export type Arguments<Function> = Function extends (...args: infer Args) => unknown ? Args : never;

/** What a caller gets, whether the function type says so with a promise or without. */
export type Answer<Function> = Function extends (...args: never[]) => infer Result
  ? Awaited<Result>
  : never;

/** A handler may answer at once or later. */
export type MayWait<Result> = Result | Promise<Result>;
