/*
 * Draws the step that asks for the private key on a computer that doesn't have the account. It
 * keeps no state: each edit goes out through `onChange` and comes back as `privateKey`, and Enter
 * only calls `onEnter`, so checking the words is left to the parent.
 */
import { Field, Group } from '../kit/fields';
import { Header } from '../kit/frame';
import { ErrorText, Footnote } from '../kit/texts';

interface NeedKeyStepProps {
  privateKey: string;
  error?: string;
  onChange: (privateKey: string) => void;
  onEnter: () => void;
}

export function NeedKeyStep({ privateKey, error, onChange, onEnter }: NeedKeyStepProps) {
  return (
    <>
      <Header
        icon="computer"
        title="Enter Your Private Key"
        subtitle="This computer doesn't have your account yet. Enter your 13-word private key to restore it."
      />
      <Group>
        <Field
          value={privateKey}
          onChange={onChange}
          placeholder="13 words, separated by spaces"
          isMultiline
          hasAutofocus
          onEnter={onEnter}
        />
      </Group>
      <Footnote>Your private key never leaves this computer.</Footnote>
      <ErrorText error={error} />
    </>
  );
}
