/** The types of tokens (the names of texts) and of their arguments, derived from the English texts. */
import type { devSimpleNoArgs } from './dev_strings';
import type { enPlurals, enSimpleNoArgs, enSimpleWithArgs } from './english';

export type DevToken = keyof typeof devSimpleNoArgs;
export type SimpleToken = keyof typeof enSimpleNoArgs;
export type WithArgsToken = keyof typeof enSimpleWithArgs;
export type PluralToken = keyof typeof enPlurals;
export type Token = DevToken | SimpleToken | WithArgsToken | PluralToken;

type ArgValue = string | number;
export type ArgumentRecord = Readonly<Record<string, ArgValue | undefined>>;

/** The arguments of a token. For a union of tokens, the arguments of all of them. */
export type ArgsOf<T extends Token> = {
  [Name in PlaceholderOf<(typeof enSimpleWithArgs)[T & WithArgsToken]>]: ArgValue;
} & {
  [Name in PlaceholderOf<PluralText<T & PluralToken>>]: Name extends 'count' ? number : ArgValue;
} & ([T & PluralToken] extends [never] ? unknown : { count: number });

/**
 * The type of the parameters that `tr` takes after the token. There are none if the text needs no arguments.
 */
export type ArgsParameter<T extends Token> = [T] extends [DevToken | SimpleToken]
  ? []
  : [args: ArgsOf<T>];

/** A token with its arguments. */
export type TokenRecord<T extends Token = Token> = T extends Token
  ? { token: T } & ArgsOf<T>
  : never;

type PluralText<T extends PluralToken> = (typeof enPlurals)[T]['one' | 'other'];

type PlaceholderOf<Text extends string> = Text extends `${string}{${infer Name}}${infer Rest}`
  ? Name | PlaceholderOf<Rest>
  : never;
