/** One line of the benchmark table: our figure and, from the same run, what it is measured against. */
export interface Row {
  what: string;
  ours: string;
  beside: string;
  ratio?: number;
  /** The highest ratio that is still good. */
  aim?: number;
}
