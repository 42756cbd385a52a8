/**
 * A row of the benchmark table: our result, and the result to compare it with. Both are from the same run.
 */
export interface Row {
  what: string;
  ours: string;
  beside: string;
  ratio?: number;
  /** The highest acceptable value of `ratio`. */
  aim?: number;
}
