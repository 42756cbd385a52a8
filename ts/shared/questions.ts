/**
 * Callbacks into higher layers, which lower ones cannot import. For example, `data/` calls a function of
 * `messaging/`. The page sets them when it starts. Before you add one, try to move the function or to pass
 * the value as a parameter.
 */
export interface Questions {
  /**
   * Sets the timer that deletes the next expired message. Call it after saving a message that may expire
   * before the others.
   */
  checkExpiringMessages(): void;
  /** Restores the configuration objects after their worker has crashed. */
  rebuildConfigObjects(): Promise<unknown>;
}

let answers: Questions | undefined;

export function answerQuestions(newAnswers: Questions): void {
  answers = newAnswers;
}

export function ask(): Questions {
  if (!answers) throw new Error('The functions of `Questions` are not set yet');
  return answers;
}

export function areQuestionsAnswered(): boolean {
  return answers !== undefined;
}
