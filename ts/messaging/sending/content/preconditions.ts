import { PubKey } from '../../../shared/pub_key';
import { PreConditionFailed } from '../../../util/errors';

/** Checks for the arguments of message constructors. Each throws `PreConditionFailed`. */
export const Preconditions = {
  checkUin8tArrayOrThrow({
    context,
    data,
    expectedLength,
    varName,
  }: {
    context: string;
    data: Uint8Array | undefined;
    expectedLength: number;
    varName: string;
  }): void {
    if (data?.length && data.length === expectedLength) return;
    throw new PreConditionFailed(
      `${varName} length should be ${expectedLength} for ctx:"${context}"`,
    );
  },

  checkArrayHaveOnly05Pubkeys({
    context,
    arr,
    varName,
  }: {
    context: string;
    arr: string[];
    varName: string;
  }): void {
    if (arr.every(id => PubKey.is05Pubkey(id))) return;
    throw new PreConditionFailed(`${varName} did not contain only 05 pubkeys for ctx:"${context}"`);
  },
};
