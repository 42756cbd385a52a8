import type { PluralToken, SimpleToken, WithArgsToken } from '../tokens';

/** A locale's texts. Tokens that it lacks are shown in English. */
export interface Translation {
  simpleNoArgs: SimpleTexts;
  simpleWithArgs: WithArgsTexts;
  plurals: PluralTexts;
}

export type SimpleTexts = Readonly<Partial<Record<SimpleToken, string>>>;
export type WithArgsTexts = Readonly<Partial<Record<WithArgsToken, string>>>;
/** Each token holds all plural categories of its language. */
export type PluralTexts = Readonly<Partial<Record<PluralToken, PluralForms>>>;
export type PluralForms = Readonly<Partial<Record<Intl.LDMLPluralRule, string>>>;
