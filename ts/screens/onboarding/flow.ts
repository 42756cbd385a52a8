/**
 * Where somebody is on the way to an account, and what has been typed and drawn so far. It lives as long
 * as the onboarding is on screen.
 */
import type { ClaimedLine } from '../../network/account_service/sign_up';
import { tell } from '../../shared/news';
import { BACK, STAGES, type Stage } from './stages';

export interface Win {
  title: string;
  subtitle?: string;
}

export interface FlowState {
  stage: Stage;
  /** from which side the stage has come: 1 from the right */
  direction: 1 | -1;
  /** whether something runs that the stage has begun */
  isBusy: boolean;
  error?: string;
  /** what has just worked, and is being celebrated */
  win?: Win;
  isRestoring: boolean;
  /** the account is there; nothing but the inbox comes now */
  isDone: boolean;

  username: string;
  isAvailable: boolean;
  line?: ClaimedLine;
  /** of the account service, once we have signed up */
  token?: string;
  isKeyReady: boolean;
  password: string;
  confirm: string;
  typedLine: string;
  typedKey: string;
}

const FIRST_STATE: FlowState = {
  stage: 'Welcome',
  direction: 1,
  isBusy: false,
  isRestoring: false,
  isDone: false,
  username: '',
  isAvailable: false,
  isKeyReady: false,
  password: '',
  confirm: '',
  typedLine: '',
  typedKey: '',
};

interface Action {
  stage: Stage;
  /** its answer counts for these values only */
  inputs: Partial<FlowState>;
}

export class Flow {
  state = FIRST_STATE;
  private readonly listeners = new Set<() => void>();
  private action?: Action;
  private continueAfterWin?: () => void;

  subscribe = (listener: () => void) => {
    this.listeners.add(listener);
    return () => void this.listeners.delete(listener);
  };

  set(changes: Partial<FlowState>): void {
    this.state = { ...this.state, ...changes };
    const { action } = this;
    this.state.isBusy = action?.stage === this.state.stage && this.isWanted(action);
    for (const listener of this.listeners) listener();
  }

  /** What somebody types is a new beginning. */
  type(changes: Partial<FlowState>): void {
    this.set({ ...changes, error: undefined });
  }

  go(stage: Stage): void {
    const isForward = STAGES.indexOf(stage) >= STAGES.indexOf(this.state.stage);
    this.type({ stage, direction: isForward ? 1 : -1 });
  }

  back(): void {
    this.go(BACK[this.state.stage] ?? 'Welcome');
  }

  /**
   * One thing at a time; what goes wrong is given back as a text. Whoever changes one of the `inputs`
   * meanwhile hears nothing of the answer, and may start anew at once.
   */
  async work(
    inputs: (keyof FlowState)[],
    run: (isWanted: () => boolean) => Promise<string | undefined>,
  ): Promise<void> {
    if (this.state.isBusy) return;
    const values = Object.fromEntries(inputs.map(name => [name, this.state[name]]));
    const action = { stage: this.state.stage, inputs: values };
    this.action = action;
    this.type({});
    let error: string | undefined;
    try {
      error = await run(() => this.isWanted(action));
    } finally {
      const isHeard = this.isWanted(action) && action.stage === this.state.stage;
      if (this.action === action) this.action = undefined;
      this.set(isHeard && error ? { error } : {});
    }
  }

  succeed(win: Win, next: () => void): void {
    this.continueAfterWin = next;
    this.set({ win });
  }

  finishWin(): void {
    const next = this.continueAfterWin;
    this.continueAfterWin = undefined;
    next?.();
    // the last one stays until the inbox takes its place
    if (!this.state.isDone) this.set({ win: undefined });
  }

  openInbox(): void {
    this.set({ isDone: true });
    tell('inboxToOpen');
  }

  private isWanted(action: Action): boolean {
    const values = Object.entries(action.inputs) as [keyof FlowState, unknown][];
    return this.action === action && values.every(([name, value]) => this.state[name] === value);
  }
}
