/**
 * Lists all calls and notices between an application's main process and its pages. Each property except
 * `startRecord` maps their names to function types, which define the parameters and results.
 */
export type Contract = {
  /** Calls that pages make and the main process answers. */
  pageCalls: object;
  /** Notices from pages to the main process, which get no answer. */
  pageNotices: object;
  /** Calls that the main process makes and a page answers. */
  mainCalls: object;
  /** Notices from the main process to a page, which get no answer. */
  mainNotices: object;
  /** Data that a page has before its first script runs. */
  startRecord: unknown;
};

export type Name<Functions> = keyof Functions & string;

export type Arguments<Function> = Function extends (...args: infer Args) => unknown ? Args : never;

/** The type of a function's result. If that is a promise, the type to which it resolves. */
export type Answer<Function> = Function extends (...args: never[]) => infer Result
  ? Awaited<Result>
  : never;

/** The result of a function that may be asynchronous. */
export type MayWait<Result> = Result | Promise<Result>;
