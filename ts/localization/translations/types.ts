import type { PluralToken, SimpleToken, WithArgsToken } from '../tokens';

/** The texts of a locale. Missing tokens are shown in English. */
export interface Translation {
  simpleNoArgs: SimpleTexts;
  simpleWithArgs: WithArgsTexts;
  plurals: PluralTexts;
}

export type SimpleTexts = Readonly<Partial<Record<SimpleToken, string>>>;
export type WithArgsTexts = Readonly<Partial<Record<WithArgsToken, string>>>;
/**
 * The texts that depend on a number. Each has one form for each plural category of the language, such as
 * "one" and "other".
 */
export type PluralTexts = Readonly<Partial<Record<PluralToken, PluralForms>>>;
export type PluralForms = Readonly<Partial<Record<Intl.LDMLPluralRule, string>>>;
