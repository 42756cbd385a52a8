/**
 * Stores the current stage of the onboarding and what the user has entered, until the onboarding is closed.
 */
import type { ClaimedLine } from '../../network/account_service/sign_up';
import { tell } from '../../shared/events';
import { createSharedState } from '../../ui/shared_state';
import { BACK, STAGES, type Stage } from './stages';

export interface Win {
  title: string;
  subtitle?: string;
}

export interface FlowState {
  stage: Stage;
  /** The side from which the stage slides in: 1 is the right, -1 the left. */
  direction: 1 | -1;
  /** True while an action of the current stage is running. */
  isBusy: boolean;
  error?: string;
  /** The success message that is being shown. */
  win?: Win;
  isRestoring: boolean;
  /** True once the account exists. The next screen is the inbox. */
  isDone: boolean;

  username: string;
  isAvailable: boolean;
  line?: ClaimedLine;
  /** The token of the account service, after signing up. */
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
  /**
   * The values that the action uses. If the user changes one of them during the action, the result is
   * ignored.
   */
  inputs: Partial<FlowState>;
}

export class Flow {
  private readonly shared = createSharedState(FIRST_STATE);
  private action?: Action;
  private continueAfterWin?: () => void;

  useValue = this.shared.useValue;

  get state(): FlowState {
    return this.shared.get();
  }

  set(changes: Partial<FlowState>): void {
    const { action } = this;
    const state = { ...this.state, ...changes };
    const isBusy = action?.stage === state.stage && this.isWanted(action, state);
    this.shared.set({ ...state, isBusy });
  }

  /** Applies the changes and clears the error. */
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
   * Runs one action at a time. If `run` resolves to an error text, shows it. If the user changes one of the
   * `inputs` meanwhile, ignores the result and allows the next action at once.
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
    // Keep the last success message on the screen until the inbox opens.
    if (!this.state.isDone) this.set({ win: undefined });
  }

  openInbox(): void {
    this.set({ isDone: true });
    tell('inboxToOpen');
  }

  private isWanted(action: Action, state = this.state): boolean {
    const values = Object.entries(action.inputs) as [keyof FlowState, unknown][];
    return this.action === action && values.every(([name, value]) => state[name] === value);
  }
}
