/**
 * What lower rooms have to ask of rooms above them. The page answers all of it when it starts; an answer
 * left out does not compile. Before adding one, look for a way without: move the function up, pass the
 * value in, or let the screen tell the lower room beforehand.
 */
export interface Questions {
  /** a saved message may be the next one to disappear */
  checkExpiringMessages(): void;
  /** The configuration worker has died, and its objects with it. No object is used before its `init`. */
  rebuildConfigObjects(): Promise<unknown>;
}

let answers: Questions | undefined;

export function answerQuestions(newAnswers: Questions): void {
  answers = newAnswers;
}

export function ask(): Questions {
  if (!answers) throw new Error('Nobody can answer yet');
  return answers;
}

export function areQuestionsAnswered(): boolean {
  return answers !== undefined;
}
