/*
 * Runs a payment through `payOnce` and records the order of events, to show that closing waits for
 * `onKept` but not for the payment's result.
 */
import { expect, test } from 'vitest';
import { waitForUnfinishedWork } from '../../util/unfinished_work';
import { PENDING } from './naira_result';
import { payOnce } from './running_payments';

test('closing the application waits until a new payment is stored, but not until it is completed', async () => {
  const steps: string[] = [];
  const entry = { kind: 'send', kobo: 100, counterparty: 'Bisi' } as const;
  let end = () => {};
  const payment = payOnce('Bisi 100', entry, async onKept => {
    // Without this delay, "stored" would come first even if closing did not wait.
    await new Promise(resolve => setTimeout(resolve, 20));
    steps.push('stored');
    onKept();
    await new Promise<void>(resolve => {
      end = resolve;
    });
    steps.push('paid');
    return PENDING;
  });
  await waitForUnfinishedWork();
  steps.push('closed');
  // By now `end` is the function that lets the payment continue.
  end();
  await payment;
  expect(steps).toEqual(['stored', 'closed', 'paid']);
});
