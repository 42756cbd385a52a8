/** A row of the benchmark table: our result, and the one to compare it with, both from the same run. */
export interface Row {
  what: string;
  ours: string;
  beside: string;
  ratio?: number;
  /** The highest ratio that is still good. */
  aim?: number;
}
