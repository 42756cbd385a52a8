import type { PluralToken, SimpleToken, WithArgsToken } from '../tokens';

/** The texts of a locale. Missing tokens are shown in English. */
export interface Translation {
  simpleNoArgs: SimpleTexts;
  simpleWithArgs: WithArgsTexts;
  plurals: PluralTexts;
}

export type SimpleTexts = Readonly<Partial<Record<SimpleToken, string>>>;
export type WithArgsTexts = Readonly<Partial<Record<WithArgsToken, string>>>;
/** Each token has all plural categories of the language. */
export type PluralTexts = Readonly<Partial<Record<PluralToken, PluralForms>>>;
export type PluralForms = Readonly<Partial<Record<Intl.LDMLPluralRule, string>>>;
