/** Short notices for the user, which any room may send. */

export enum VessaToastType {
  Info = 'info',
  Success = 'success',
  Warning = 'warning',
  Error = 'error',
}

export interface Notice {
  /** A notice takes the place of the one with its id that is still shown. */
  id: string;
  type: VessaToastType;
  /** May hold the formatting tags of our texts, so whatever users typed is escaped in it. */
  description: string;
  onToastClick?: () => void;
  /** Where it differs from the usual. */
  displayTimeMs?: number;
}
